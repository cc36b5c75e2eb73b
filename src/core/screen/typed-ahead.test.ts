// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { newTypedAhead } from './typed-ahead';

const [byHand, byScanner] = [120, 5];

test.each<[string, string[], number, string]>([
  ['takes the place of what is marked', ['1', '2'], byHand, '12'],
  ['up to its Enter, with which another begins', ['1', '2', 'Enter', '7'], byHand, '12'],
  ['but for what a scanner types', ['6', '9', '0', '1', 'Enter'], byScanner, 'unknown'],
])('text that was typed before a box came over its field %s', (_, keys, pause, stands) => {
  const field = document.body.appendChild(document.createElement('input'));
  field.value = 'unknown';
  field.select();
  const ahead = newTypedAhead();
  for (const [place, key] of keys.entries()) {
    const event = new KeyboardEvent('keydown', { key });
    Object.defineProperty(event, 'timeStamp', { value: place * pause });
    ahead.follow(event);
  }
  ahead.typeInto(field);
  expect(field.value).toBe(stands);
  field.remove();
});
