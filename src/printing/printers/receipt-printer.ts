/** One way to paper. The slips of one printer come out whole, in the order in which they were asked for. */
export interface ReceiptPrinter {
  /** Its slips pass through the system's printers. */
  readonly withDriver: boolean;
  /** What the log says of a slip that fails. */
  readonly failureText: string;
  /** Raises when there is no printer to write to. */
  find(): void;
  /** Raises when the printer doesn't take all of it. */
  send(blocks: Uint8Array[]): Promise<void>;
  readonly inTurn: (job: () => Promise<void>) => Promise<void>;
}
