import type { UpdateKind } from '@/main/updates';

/**
 * What the page may ask of its host besides the store backend. Each call is answered before it returns.
 * A refused or failed call raises in the page with the host's reason.
 */
export interface HostApi {
  /** The text of a file in the configuration folder; null when there is none. */
  readConfigFile(name: string): string | null;
  /** Written beside its place, flushed and renamed over it. */
  writeConfigFile(name: string, text: string): void;
  /** Writes a line into the program's log. */
  note(line: string): void;
  /** Moves a damaged file to a dated name beside it, which is the answer. */
  setAsideConfigFile(name: string): string | null;
  /** The damaged files of the configuration folder, and those that the program is shipped with and that are missing. */
  unreadableConfigFiles(): string[];
  /** The folder that holds `config`, and the program's own version. */
  program(): { folder: string; version: string };
  /** Resident memory of the host in bytes, and its heap. */
  memory(): { rss: number; heapUsed: number; heapTotal: number };
  /** Writes into the log what the program takes, and how much of that the page does. Ask it in the background. */
  reportMemory(page: PageHeap | null): void;
  /** False when the host can't collect garbage on demand. */
  startSmartGc(config: SmartGcConfig): boolean;
  /** Cleans up when the heap has grown and the last time is long enough ago. Ask it in the background. */
  collectGarbage(reason: string, config: SmartGcConfig): void;
  /** Heap in use of the JVM in MB, asked of its runtime object; null without a JVM. */
  jvmHeapInUse(): number | null;
  /** A secret from the protected store of the machine's user account; null when there is none. */
  readCredential(name: string): string | null;
  /** Raises when the host doesn't answer. Takes seconds: ask it in the background. */
  ping(host: string): void;
  /** Moves a file, or a folder with all that it holds, into a folder; false when that fails. */
  moveFileOrDir(source: string, targetFolder: string): boolean;
  /**
   * Writes a picture (Base64 text) into a folder of the till's data and gives its full path, which the store backend
   * reads. Ask it in the background.
   */
  keepPicture(name: string, bytes: string): string;
  /** Starts to fetch the full installer from the till's update feed; `installerDownload` tells how far it is. */
  startInstallerDownload(): void;
  installerDownload(): InstallerDownload;
  /** Opens the file manager where the installer of that address lies. Ask it in the background. */
  showInstaller(address: string): void;
  /** Takes what the service centre offers afresh. Ask it in the background. */
  fetchUpdateConfig(): void;
  /** The version that is offered, when the till should have it. */
  dueUpdate(kind: UpdateKind): string | null;
  /** Fetches, checks and unpacks the offered version, apart from the program. Ask it in the background. */
  fetchUpdate(kind: UpdateKind): void;
  /** How far the file is that is being fetched, in bytes; a total of 0 is unknown. */
  updateProgress(): { received: number; total: number };
  /**
   * Puts in place what was fetched; where the running program would be in the way, the next start does so. Says what is
   * now new: all of it, none of it, or only a part. Ask it in the background.
   */
  installUpdate(kind: UpdateKind): 'all' | 'nothing' | 'part';
  /** The printers on the USB ports that can be written to without a system driver. */
  usbPrinters(): UsbDevice[];
  /** Answers when the device has taken all blocks of bytes (Base64 texts), one after the other. Ask it in the background. */
  writeToUsbPrinter(path: string, blocks: string[]): PrintResult;
  /**
   * One job of bytes (Base64 text) as they are, to the system's printer of that name, or to its default one where it has
   * none such. Ask it in the background.
   */
  printRaw(bytes: string, name: string): RawPrintResult;
}

/** In bytes. */
export interface PageHeap {
  heapUsed: number;
  heapTotal: number;
  heapLimit: number;
}

export interface SmartGcConfig {
  /** A fixed size; null where the share of the heap's limit counts. */
  heapThresholdMB: number | null;
  heapThresholdRatio: number;
}

export interface UsbDevice {
  /** "usbprint" for a printer. */
  serviceName: string;
  friendlyName: string;
  /** The port; it stays the same from day to day. */
  locationText: string;
  path: string;
}

export interface PrintResult {
  success: boolean;
  err?: string;
}

export interface RawPrintResult extends PrintResult {
  /** It went to the default printer. */
  isDefault: boolean;
}

export interface InstallerDownload {
  received: number;
  /** 0 until the server has told it. */
  total: number;
  /** Where it comes from; empty until the feed has been read. */
  address: string;
  /** Where the installer lies, once it is whole. */
  file: { folder: string; file: string } | null;
  failure: string | null;
}

export type HostOperation = keyof HostApi;

/** The same operations as the host does them: some take their time. */
export type HostOperations = {
  [O in HostOperation]: (
    ...args: Parameters<HostApi[O]>
  ) => ReturnType<HostApi[O]> | Promise<ReturnType<HostApi[O]>>;
};
