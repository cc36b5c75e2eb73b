import { GOODS } from '@/backend/contract/classes';
import { ownShopId } from '@/core/application';
import { MOST_RECORDS } from '@/view/records/record-list';

/**
 * Asks for all that this till has sold and taken back between two days or moments: what is finished, or still open. With a
 * number it is only that document.
 */
export const tillDocuments = (begin: string, end: string, finished = true, no = '') =>
  [
    GOODS,
    'queryGoodsSalesInfoList',
    true,
    ownShopId(),
    no,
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
