/** Whoever opens the drawer proves that he is the operator logged in. */
import { LOGIN } from '@/backend/contract/classes';
import type { Operator } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { encrypt } from '@/services/people/password-encryption';

/** Why the password is refused; undefined when it is the operator's. */
export function passwordRefusal({ loginName }: Operator, password: string): string | undefined {
  if (!password) return '请输入密码!';
  const encrypted = encrypt(password, loginName);
  const answer = answerTo([LOGIN, 'login', loginName, password, encrypted, 'checkedPassword', true]);
  if (answer.end !== 'done') return refusalIn(answer);
  if (!answer.data) return '请求失败';
  return answer.data.password === encrypted ? undefined : '密码错误!';
}
