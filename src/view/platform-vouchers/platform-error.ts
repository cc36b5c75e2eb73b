import type { PlatformErrorInfo } from '@/backend/contract/third-platform-group-utils';
import { showBox } from '@/core/screen/message-boxes';
import { frameDialog } from '@/global/frame-dialog';

interface Told {
  platform: string;
  error: PlatformErrorInfo;
}

const dialog = frameDialog<Told, void>(undefined);
export const { asked: platformError, end: closePlatformError } = dialog;

/** What the platform itself has said, or else the store. Resolves when the cashier has read it. */
export async function errorMessage(
  platform: string,
  error: PlatformErrorInfo | null | undefined,
  text: string,
): Promise<void> {
  if (error?.unifiedMessage) await dialog.ask({ platform, error });
  else await showBox({ text, kind: 'error' }).answer;
}
