/** A remark as it is saved: without emoji. */
export const filterEmoji = (text: string | null | undefined): string =>
  (text ?? '').replace(/[\u{1f300}-\u{1f3ff}\u{1f400}-\u{1f64f}\u{1f680}-\u{1f6ff}]/gu, '');
