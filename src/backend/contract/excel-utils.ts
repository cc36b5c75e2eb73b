export interface ExcelUtils {
  /** The barcodes in a list, whose content is Base64 text. */
  readExcelData(fileName: string, content: string): string[];
}
