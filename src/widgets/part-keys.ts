/** What stands in a dialog or on a screen may bring keys of its own, which work as long as it is there. */
import { type InjectionKey, inject, onBeforeUnmount, provide, shallowReactive } from 'vue';
import type { KeyName } from '@/core/screen/key-names';
import { type KeyHandler, listenToKeys } from '@/core/screen/keys';

type Keys = Record<KeyName, KeyHandler>;

const key: InjectionKey<Set<Keys>> = Symbol('keys of a dialog');

/** Called by the dialog: the keys that its parts have brought. */
export function takePartKeys(): () => Keys {
  const brought: Set<Keys> = shallowReactive(new Set());
  provide(key, brought);
  return () => Object.assign({}, ...brought);
}

/** Called by the part in its setup. */
export function bringKeys(keys: Keys): void {
  const brought = inject(key, null);
  if (brought) {
    brought.add(keys);
    onBeforeUnmount(() => brought.delete(keys));
  } else listenToKeys({ place: 'part', keys });
}
