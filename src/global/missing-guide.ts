/** Something is wanted that a guide has to be credited with, and there is none yet. */
import { runOperation } from '@/core/screen/operations';

declare module '@/core/screen/operations' {
  interface Operations {
    /** Opens the list of guides. False: nobody was chosen. */
    chooseMissingGuide(): Promise<boolean>;
  }
}

/** Once he is chosen, `action` runs again with all its checks. What was scanned over the list of guides comes first. */
export async function goOnWithGuide(action: () => unknown): Promise<void> {
  if (await runOperation('chooseMissingGuide')) setTimeout(action);
}
