/** One of the ways on which the host reaches the store backend. */
export interface StoreConnection {
  /** The method's answer text, or null when it gives none; a failure of the backend raises. */
  call(className: string, methodName: string, args: readonly unknown[]): Promise<string | null>;
  /** Heap in use of the backend's JVM in MB; null where no JVM runs. */
  jvmHeapInUse(): number | null;
  close(): void;
}
