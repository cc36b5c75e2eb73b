import { showBox } from '@/core/screen/message-boxes';

/** Puts a number or an address on the system's clipboard and says so, such as "单据号已复制". */
export async function copyToClipboard(text: string | null | undefined, done: string): Promise<void> {
  if (!text) return;
  await navigator.clipboard.writeText(text);
  showBox({ text: done });
}
