const two = (figure: number) => String(figure).padStart(2, '0');

/** "2024-01-05 星期五 09:05:07" */
export function displayClock(at: Date): string {
  const date = [at.getFullYear(), two(at.getMonth() + 1), two(at.getDate())].join('-');
  const time = [at.getHours(), at.getMinutes(), at.getSeconds()].map(two).join(':');
  return `${date} 星期${'日一二三四五六'[at.getDay()]} ${time}`;
}
