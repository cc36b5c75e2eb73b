import { dateTimeText } from '../../clock';
import { type Db, insert } from '../../database';

/** Keeps a record that nobody at the till asks for again. */
export function fileRecord(db: Db, kind: string, recordJson: string): true {
  insert(db, 'filedRecord', { kind, recordJson, createdAt: dateTimeText() });
  return true;
}
