/*
 * Files the group it is sent, unchanged, as a record of the kind 'grant' and answers with
 * fileRecord's result.
 */
import type { SalesRecordUtils } from '@/backend/contract/sales-record-utils';
import type { Answering } from '../answer';
import { fileRecord } from '../records/shop/filed-records';
import type { Shop } from '../records/shop/shop';

export const salesRecordUtils = ({ db }: Shop): Answering<SalesRecordUtils> => ({
  addSalesGrantPermissionsRecord: (group) => fileRecord(db, 'grant', group),
});
