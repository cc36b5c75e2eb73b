import type { JsonText } from './json-text';

/** One POS parameter. Its value is a text: switches are "true" or "false", numbers are decimal. */
export interface PosParamItem {
  itemKey: string;
  itemName: string;
  itemValue: string;
  ext1?: string;
  ext2?: string;
  ext3?: string;
  ext4?: string;
  ext5?: string;
  ext6?: string;
  ext7?: string;
  ext8?: string;
  ext9?: string;
  ext10?: string;
  ext11?: string;
  dataPattern?: string;
}

export type ParameterGroup = Record<string, PosParamItem>;

/** All parameter groups by name; a refresh adds its two flags. */
export type PosEnv = {
  [group: string]: ParameterGroup | boolean | undefined;
  netWorkCheck?: boolean;
  paramsIsChange?: boolean;
};

export interface Global {
  initGlobalCfg(nothing: null): PosEnv;
  flushGlobalCfg(): PosEnv;
  putContextMap(registration: JsonText<object>): unknown;
  stopCheck(): boolean;
}
