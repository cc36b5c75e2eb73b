/** Backend calls as a log may show them: without passwords, payment codes and verification codes. */
import type { BackendArgument } from './bridge';

const mask = '***';

/** Methods that take a secret as a plain text, with its places among their arguments. */
const secretPlaces: Record<string, readonly number[]> = {
  login: [1, 2],
  posRegister: [1],
  changePos: [1],
  PosCheckSmsCode: [1],
  checkMemberDynamicCode: [1],
  loadCenterData: [1, 2],
};

/** A field whose name tells of a secret; also inside a JSON text that is itself a value, with its quotes escaped. */
const secretField =
  /((\\*")[^"\\]*(?:password|pwd|secret|token|captch?a|captach|authcode|vercode|membercode)[^"\\]*\2\s*:\s*)(\2.*?(?<!\\)\2|[\d.]+)/gis;

/** JSON text with the values of its secret fields masked. */
export const maskedText = (json: string): string => json.replace(secretField, `$1$2${mask}$2`);

export function maskedCall(call: readonly [string, string, ...BackendArgument[]]): BackendArgument[] {
  const [className, methodName, ...args] = call;
  const places = secretPlaces[methodName] ?? [];
  const masked = args.map((argument, place) => {
    if (places.includes(place)) return mask;
    return typeof argument === 'string' ? maskedText(argument) : argument;
  });
  return [className, methodName, ...masked];
}

/** What is said of a call that failed, without the secrets that it took: some libraries quote their arguments. */
export function maskedFailure(methodName: string, args: readonly unknown[], said: string): string {
  const secrets = args.flatMap((argument, place) => {
    if (typeof argument !== 'string') return [];
    if (secretPlaces[methodName]?.includes(place)) return [argument];
    return [...argument.matchAll(secretField)].map(([, , , value = '']) =>
      value.replace(/^[\\"]+|[\\"]+$/g, ''),
    );
  });
  return secrets.filter(Boolean).reduce((text, secret) => text.replaceAll(secret, mask), said);
}
