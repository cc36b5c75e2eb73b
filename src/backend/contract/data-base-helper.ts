export interface DataBaseHelper {
  /** Opens the store's database; asked at start and again at each login. */
  init(programFolder: string): { posLibVersion: string; posLibIsModified: string };
}
