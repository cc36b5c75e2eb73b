/** "2024-1-5 09:05:07 ": month and day without leading zeros. */
export function headerClock(at: Date): string {
  const [hour, minute, second] = [at.getHours(), at.getMinutes(), at.getSeconds()].map((part) =>
    String(part).padStart(2, '0'),
  );
  return `${at.getFullYear()}-${at.getMonth() + 1}-${at.getDate()} ${hour}:${minute}:${second} `;
}
