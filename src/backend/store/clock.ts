const two = (figure: number) => String(figure).padStart(2, '0');

/** A moment as the store writes it: "yyyy-MM-dd HH:mm:ss", local time. */
export const dateTimeText = (moment = new Date()): string =>
  `${moment.getFullYear()}-${two(moment.getMonth() + 1)}-${two(moment.getDate())} ` +
  `${two(moment.getHours())}:${two(moment.getMinutes())}:${two(moment.getSeconds())}`;
