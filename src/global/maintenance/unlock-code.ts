import { app } from '@/core/application';
import { toBase64 } from '@/core/calls/base64';
import { setting } from '@/core/settings';

/** What the service line dictates to unlock the till's database. It changes at midnight, and with each release. */
export function fixPassword(now = new Date()): string {
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('');
  return toBase64(new TextEncoder().encode(`${day}${setting('fixPasswordLetter')}${app.basePos.version}`));
}
