/**
 * Rounds figures to two decimals and turns bytes into megabytes: 1572864 becomes 1.5.
 */
export const twoDecimals = (figure: number): number => Math.round(figure * 100) / 100;
export const megabytes = (bytes: number): number => twoDecimals(bytes / 1048576);
