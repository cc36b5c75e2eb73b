import { reactive } from 'vue';

/** The button that sends a verification code by SMS: locked for a minute after each code. */
export interface CodeSending {
  readonly hasSendVerCode: boolean;
  readonly sendVerCodeText: string;
  /** A code was sent. */
  start(): void;
  /** A dialog opens anew: nothing has been sent for it. */
  reset(): void;
}

export function newCodeSending(): CodeSending {
  const first = '发送短信验证码';
  let timer: ReturnType<typeof setTimeout> | undefined;

  function count(seconds: number) {
    sending.hasSendVerCode = seconds > 0;
    sending.sendVerCodeText = seconds > 0 ? `${seconds}秒后重新发送` : '重新发送短信验证码';
    if (seconds > 0) timer = setTimeout(count, 1000, seconds - 1);
  }

  const sending = reactive({
    hasSendVerCode: false,
    sendVerCodeText: first,
    start() {
      clearTimeout(timer);
      count(60);
    },
    reset() {
      clearTimeout(timer);
      sending.hasSendVerCode = false;
      sending.sendVerCodeText = first;
    },
  });
  return sending;
}

/** Authorisation and member verification share one button's state. */
export const memberCodeSending = newCodeSending();
