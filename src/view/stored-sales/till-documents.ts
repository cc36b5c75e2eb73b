import { GOODS } from '@/backend/contract/classes';
import { ownShopId } from '@/core/application';
import { MOST_RECORDS } from '@/view/records/record-list';

/** Asks for all that this till has sold and taken back between two days or moments: what is finished, or still open. */
export const tillDocuments = (begin: string, end: string, finished = true) =>
  [
    GOODS,
    'queryGoodsSalesInfoList',
    true,
    ownShopId(),
    '',
    '',
    '',
    begin,
    end,
    0,
    MOST_RECORDS,
    '',
    true,
    finished ? 'true' : 'false',
  ] as const;
