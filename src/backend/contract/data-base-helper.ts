export interface LibraryVersion {
  /** Dotted: major, minor, further parts. Without one the till doesn't start. */
  posLibVersion?: string;
  /** "true" when the library reports itself as modified. */
  posLibIsModified: string;
  /** Only the example shop says this of itself. */
  isExampleShop?: boolean;
}

export interface DataBaseHelper {
  /** Opens the store's database; asked at start and again at each login. */
  init(programFolder: string): LibraryVersion;
}
