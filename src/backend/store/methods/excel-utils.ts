import type { ExcelUtils } from '@/backend/contract/excel-utils';
import { type Answering, Refusal, Reply } from '../answer';

/** In each line the first cell that is a number of at least so many digits. */
const BARCODE = /(?:^|[,;\t])"?(\d{4,})"?(?=[,;\t]|\s*$)/;

export const excelUtils = (): Answering<ExcelUtils> => ({
  readExcelData: (fileName, content) => {
    if (!/\.csv$/i.test(fileName))
      throw new Refusal('示例门店只能读取 CSV 文件，请把表格另存为 CSV 后再导入');
    // It leaves out the mark that Excel writes before the first cell.
    const lines = new TextDecoder().decode(Buffer.from(content, 'base64')).split(/\r?\n/);
    const barCodes = [...new Set(lines.flatMap((line) => BARCODE.exec(line)?.[1] ?? []))];
    if (barCodes.length === 0) throw new Refusal('文件中没有条码');
    return new Reply(barCodes, { info: `共读取 ${barCodes.length} 个条码` });
  },
});
