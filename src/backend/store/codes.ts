/**
 * No messages leave the example shop. The code that a member or operator would read on his phone is the end of his
 * mobile number.
 */
export const codeFor = (mobile: string): string => mobile.slice(-6);
