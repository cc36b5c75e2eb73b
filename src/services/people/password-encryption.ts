/**
 * Passwords are kept and compared in encrypted form only. The pair of settings is the chain's own: a till whose
 * pair differs from the back office's matches no stored password.
 */
import { cbc } from '@noble/ciphers/aes.js';
import { hexToBytes, utf8ToBytes } from '@noble/ciphers/utils.js';
import { sha1 } from '@noble/hashes/legacy.js';
import { pbkdf2 } from '@noble/hashes/pbkdf2.js';
import { toBase64 } from '@/core/calls/base64';
import { setting } from '@/core/settings';

function encryptionPair(): { salt: string; iv: string } {
  const [salt, iv] = [setting('cryptosSalt'), setting('cryptosIv')];
  if (![salt, iv].every((text) => /^[\da-f]{32}$/i.test(text)))
    throw new Error('cryptos.salt and cryptos.iv must each hold 32 hexadecimal characters');
  return { salt, iv };
}

/** The login name is part of the key, so equal passwords of two operators differ. */
export function passwordCipher(loginName: string) {
  const { salt, iv } = encryptionPair();
  const key = pbkdf2(sha1, utf8ToBytes(loginName), hexToBytes(salt), { c: 1000, dkLen: 16 });
  return cbc(key, hexToBytes(iv));
}

/** Records are encrypted with the texts of the settings themselves, taken as bytes. */
export function recordCipher() {
  const { salt, iv } = encryptionPair();
  return cbc(utf8ToBytes(salt), utf8ToBytes(iv.slice(0, 16)));
}

/** The form in which the back office keeps a password. */
export const encrypt = (password: string, loginName: string): string =>
  toBase64(passwordCipher(loginName).encrypt(utf8ToBytes(password)));
