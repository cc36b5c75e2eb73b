import { reactive } from 'vue';

/** The button that sends a verification code by SMS: locked for a minute after each code. */
interface CodeSending {
  readonly hasSendVerCode: boolean;
  readonly sendVerCodeText: string;
  /** A code was sent. */
  start(): void;
}

/** For each dialog that opens: nothing has been sent for it yet. */
export function newCodeSending(): CodeSending {
  function count(seconds: number) {
    sending.hasSendVerCode = seconds > 0;
    sending.sendVerCodeText = seconds > 0 ? `${seconds}秒后重新发送` : '重新发送短信验证码';
    if (seconds > 0) setTimeout(count, 1000, seconds - 1);
  }

  const sending = reactive({
    hasSendVerCode: false,
    sendVerCodeText: '发送短信验证码',
    start: () => count(60),
  });
  return sending;
}
