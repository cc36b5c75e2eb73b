import type { DataSynForPos } from '@/backend/contract/data-syn-for-pos';
import { type Answering, Reply } from '../answer';

/** The store is its own back office: there is nothing to fetch from anywhere. */
export const dataSynForPos = (): Answering<DataSynForPos> => ({
  synCommandProcess: () => new Reply(true, { info: '数据已是最新' }),
  synPosAndTableData: () => new Reply(true, { info: '数据已是最新' }),
  getRestartPosDownloadValue: () => false,
  setRestartPosDownloadValueFalse: () => null,
  setRestartPosTypeValueFalse: () => null,
});
