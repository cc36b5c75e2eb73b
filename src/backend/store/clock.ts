import dayjs from 'dayjs';

/** The present moment as the store writes it, in local time. */
export const dateTimeText = (): string => dayjs().format('YYYY-MM-DD HH:mm:ss');
