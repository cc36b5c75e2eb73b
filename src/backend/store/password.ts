import { createCipheriv, createDecipheriv, pbkdf2Sync } from 'node:crypto';

/** The settings of password encryption, texts of 32 hexadecimal characters. */
export interface PasswordSettings {
  salt: string;
  iv: string;
}

const METHOD = 'aes-128-cbc';

const keyOf = (loginName: string, { salt }: PasswordSettings) =>
  pbkdf2Sync(loginName, Buffer.from(salt, 'hex'), 1000, 16, 'sha1');

/** The form in which the back office stores a password. The login name is part of the key. */
export function storedPassword(password: string, loginName: string, settings: PasswordSettings): string {
  const cipher = createCipheriv(METHOD, keyOf(loginName, settings), Buffer.from(settings.iv, 'hex'));
  return cipher.update(password, 'utf8', 'base64') + cipher.final('base64');
}

/** The same password for another login name. An empty one stays empty. */
export function movedPassword(stored: string, from: string, to: string, settings: PasswordSettings): string {
  if (!stored || from === to) return stored;
  const decipher = createDecipheriv(METHOD, keyOf(from, settings), Buffer.from(settings.iv, 'hex'));
  return storedPassword(decipher.update(stored, 'base64', 'utf8') + decipher.final('utf8'), to, settings);
}
