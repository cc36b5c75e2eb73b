/*
 * Holds passwords and records against fixed encrypted texts in both directions, under one salt and
 * iv that are set before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { app } from '@/core/application';
import { decrypt, decrypted, encrypted } from '@/offered/offered';
import { encrypt } from './password-encryption';

const parameter = (itemKey: string, itemValue: string) => ({ itemKey, itemName: '', itemValue });

beforeEach(() => {
  app.settingGroups = {
    'qom-pos.properties': {
      'cryptos.salt': parameter('cryptos.salt', '00112233445566778899aabbccddeeff'),
      'cryptos.iv': parameter('cryptos.iv', '0f1e2d3c4b5a69788796a5b4c3d2e1f0'),
    },
  };
});

// The texts were made with openssl (kdf and enc).
test.each([
  ['1001', '123456', 'h+PRA5o1jE7S13b4+eC7Iw=='],
  ['9001', '123456', 's8ubnMYTz0WuaDBTaSFweg=='],
  ['张三', '密码-0123456789abcdef', 'tburBXhuTaGd/Pkh6dzhiA4AnxLT6n28tZYfUksHRcs='],
])('the password of %s', (loginName, password, stored) => {
  // A round trip alone would still pass if the key were derived differently; the fixed text
  // wouldn't match.
  expect(encrypt(password, loginName)).toBe(stored);
  expect(decrypt(stored, loginName)).toBe(password);
});

test('a record', () => {
  const text = 'gbJ9QLsTX64KoCyRXu9civV9oIwptgYERR1hJY+H8sE=';
  expect(encrypted({ id: 1, name: '收银' })).toBe(text);
  // What comes back is the JSON text, not the object.
  expect(decrypted(text)).toBe('{"id":1,"name":"收银"}');
});

test('without the chain’s settings nothing is encrypted', () => {
  app.settingGroups = {};
  // The text only has to occur in the message, which names both settings.
  expect(() => encrypt('123456', '1001')).toThrow('cryptos.salt');
});
