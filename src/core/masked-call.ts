/** Backend calls as a log may show them: without passwords, payment codes and verification codes. */
import type { BackendArgument } from './bridge';

const mask = '***';

/** Methods that take a secret as a plain text, with its places among their arguments. */
const secretPlaces: Record<string, readonly number[]> = {
  login: [1, 2],
  loginQom: [1, 2],
  posRegister: [1],
  authReCheck: [1],
  PosCheckSmsCode: [1],
  checkMemberDynamicCode: [1],
  loadCenterData: [1, 2],
};

const secretField =
  /("[^"]*(?:password|pwd|secret|token|captch?a|captach|authcode|vercode)[^"]*"\s*:\s*)("(?:[^"\\]|\\.)*"|[\d.]+)/gi;

/** JSON text with the values of its secret fields masked. */
export const maskedText = (json: string): string => json.replace(secretField, `$1"${mask}"`);

export function maskedCall(call: readonly [string, string, ...BackendArgument[]]): BackendArgument[] {
  const [className, methodName, ...args] = call;
  const places = secretPlaces[methodName] ?? [];
  const masked = args.map((argument, place) => {
    if (places.includes(place)) return mask;
    return typeof argument === 'string' ? maskedText(argument) : argument;
  });
  return [className, methodName, ...masked];
}
