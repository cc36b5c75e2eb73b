/** Whoever opens the drawer proves that he is the operator logged in. */
import type { Operator } from '@/core/application';
import { formatErrorInfo, nodeAjax } from '@/core/calls/backend';
import { encrypt } from '@/services/people/password-encryption';

/** Why the password is refused; undefined when it is the operator's. */
export function passwordRefusal({ loginName }: Operator, password: string): string | undefined {
  if (!password) return '请输入密码!';
  const encrypted = encrypt(password, loginName);
  let refusal: string | undefined = '请求失败';
  nodeAjax(
    ['com.qom.pos.login.LoginControl', 'login', loginName, password, encrypted, 'checkedPassword', true],
    {
      success: ({ result, data }) => {
        if (result !== 'success' || !data) return;
        refusal = data.password === encrypted ? undefined : '密码错误!';
      },
      error: ({ info }) => {
        refusal = formatErrorInfo(info) || refusal;
      },
      unreachable: (failure) => console.error(failure),
    },
  );
  return refusal;
}
