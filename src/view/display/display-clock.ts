import dayjs from 'dayjs';

/** "2024-01-05 星期五 09:05:07" */
export const displayClock = (at: Date): string =>
  dayjs(at).format(`YYYY-MM-DD 星期${'日一二三四五六'[at.getDay()]} HH:mm:ss`);
