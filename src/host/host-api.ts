/**
 * What the page may ask of its host besides the store backend. Each call is answered before it returns.
 * A refused or failed call raises in the page with the host's reason.
 */
export interface HostApi {
  /** The text of a file in the configuration folder; null when there is none. */
  readConfigFile(name: string): string | null;
  /** Written beside its place, flushed and renamed over it. */
  writeConfigFile(name: string, text: string): void;
  deleteConfigFile(name: string): void;
  /** Moves a damaged file to a dated name beside it, which is the answer. */
  setAsideConfigFile(name: string): string | null;
  /** The folder that holds `config`, and the program's own version. */
  program(): { folder: string; version: string };
  /** Resident memory of the host in bytes, and its heap. */
  memory(): { rss: number; heapUsed: number; heapTotal: number };
  /** Heap in use of the JVM in MB, asked of its runtime object; null without a JVM. */
  jvmHeapInUse(): number | null;
  /** Starts to fetch the full installer from the till's update feed; `installerDownload` tells how far it is. */
  startInstallerDownload(): void;
  installerDownload(): InstallerDownload;
}

export interface InstallerDownload {
  received: number;
  /** 0 until the server has told it. */
  total: number;
  /** Where the installer lies, once it is whole. */
  file: { folder: string; file: string } | null;
  failure: string | null;
}

export type HostOperation = keyof HostApi;
