import { agreesTo } from '@/core/screen/message-boxes';

/** Before a slip of a member's books or points comes out once more. */
export const agreesToPrint = (): Promise<boolean> =>
  agreesTo({ title: '打印', text: '是否确定打印？', kind: 'warning', confirm: '打印', cancel: '取消' });
