import { showBox } from '@/core/screen/message-boxes';
import { wrongMobile } from './receiver-address';

/** What speaks against an entry. A mistyped number only passes by: the cashier types on. */
export const tellRefusal = (text: string, title = ''): Promise<unknown> =>
  text === wrongMobile
    ? showBox({ title: '操作提示', text, kind: 'warning', closesAfter: 2000 }).answer
    : showBox({ title, text, kind: 'error' }).answer;
