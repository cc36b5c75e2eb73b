import { createCipheriv, pbkdf2Sync } from 'node:crypto';

/** The settings of password encryption, texts of 32 hexadecimal characters. */
export interface PasswordSettings {
  salt: string;
  iv: string;
}

/** The form in which the back office stores a password. The login name is part of the key. */
export function storedPassword(password: string, loginName: string, { salt, iv }: PasswordSettings): string {
  const key = pbkdf2Sync(loginName, Buffer.from(salt, 'hex'), 1000, 16, 'sha1');
  const cipher = createCipheriv('aes-128-cbc', key, Buffer.from(iv, 'hex'));
  return cipher.update(password, 'utf8', 'base64') + cipher.final('base64');
}
