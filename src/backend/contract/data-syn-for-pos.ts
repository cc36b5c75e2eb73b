export interface DataSynForPos {
  /** Starts the backend's background loop, which keeps the till's data current. */
  synCommandProcess(): boolean;
  /** Checks the database's structure and synchronises its tables; `info` tells the outcome. */
  synPosAndTableData(): boolean;
  /** Whether a script package is being downloaded. */
  getRestartPosDownloadValue(): boolean;
  /** The download has failed. */
  setRestartPosDownloadValueFalse(): null;
  /** Whether the till waits for a restart after an update of this kind; the answer is what to tell the cashier. */
  setRestartPosTypeValueFalse(kind: 'ASAR', waits: 'true' | 'false'): string | null;
}
