import type { JsonText } from './json-text';

/** A paper size or a kind of label: its name, or a record that has one beside the code that the store wants. */
export type PaperKind = string | { name: string; code: string };

/** The printers of the store's machine, and what they can print on. */
export interface PrinterList {
  printerNameList: string[];
  /** Of posters. */
  presetMakeups?: JsonText<PaperKind[]>;
  /** Of shelf labels. */
  presetTpls?: JsonText<PaperKind[]>;
}

/** Some stores answer with the list itself or its text, others put it beside the data. */
export interface PrinterListAnswer {
  jsonMap?: PrinterList;
}
