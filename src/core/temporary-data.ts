/**
 * The cashier's unfinished sale while another screen is shown; null without one. It lives as long as the program
 * runs, and only the cashier screen knows what is in it.
 */
export const TemporaryData: { unfinishedSale: object | null } = { unfinishedSale: null };
