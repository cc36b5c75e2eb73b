/** How a key is named in tables, in files and on buttons. */

/** A key by its name, modifiers first: "f5", "ctrl+f8", "enter", "arrowup", "space", "a". */
export type KeyName = string;

const modifiers = ['ctrl', 'alt', 'shift'];

export function keyName(event: KeyboardEvent): KeyName {
  const key = event.key === ' ' ? 'space' : event.key.toLowerCase();
  // The shift of a typed character is in the character already.
  const held = [event.ctrlKey, event.altKey, event.shiftKey && key.length > 1];
  return [...modifiers.filter((_, place) => held[place]), key].join('+');
}

const shortNames: Record<string, KeyName> = {
  up: 'arrowup',
  down: 'arrowdown',
  left: 'arrowleft',
  right: 'arrowright',
  esc: 'escape',
  del: 'delete',
  ins: 'insert',
};

/** The key that a person or a file names: "CTRL+DEL", "alt+ctrl+s", "F5". */
export function keyFromText(text: string): KeyName {
  const parts = text.toLowerCase().split('+');
  const key = parts.pop() ?? '';
  return [...modifiers.filter((modifier) => parts.includes(modifier)), shortNames[key] ?? key].join('+');
}

const writtenNames = Object.fromEntries(Object.entries(shortNames).map(([short, name]) => [name, short]));

/** The key as files and buttons write it: "CTRL+DOWN", "F5". Empty for a modifier alone. */
export function keyCapOfPress(event: KeyboardEvent): string {
  if (/^(Control|Alt|AltGraph|Shift|Meta|CapsLock)$/.test(event.key)) return '';
  const parts = keyName(event).split('+');
  const key = parts.pop()!;
  return [...(event.metaKey ? ['win'] : []), ...parts, writtenNames[key] ?? key].join('+').toUpperCase();
}
