export interface DataSynForPos {
  /** Starts the backend's background loop, which keeps the till's data current. */
  synCommandProcess(): boolean;
  /** Checks the database's structure and synchronises its tables; `info` tells the outcome. */
  synPosAndTableData(): boolean;
}
