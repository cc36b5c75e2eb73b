import dayjs from 'dayjs';

/** "2024-1-5 09:05:07 ": month and day without leading zeros. */
export const headerClock = (at: Date): string => dayjs(at).format('YYYY-M-D HH:mm:ss ');
