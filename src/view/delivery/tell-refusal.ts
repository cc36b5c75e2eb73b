import { showBox } from '@/core/screen/message-boxes';

/** What speaks against a delivery, or against an entry in it. */
export const tellRefusal = (text: string, title = ''): Promise<unknown> =>
  showBox({ title, text, kind: 'error' }).answer;
