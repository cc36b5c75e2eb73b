/** Units of a document's lines, by who brings them, and when they leave. */
import type { DeliveredLine, DeliveryInfo, SentUnits } from '@/backend/contract/send-home';
import { dateTimeText } from '../../clock';
import { sum } from '../../money';
import type { DocumentInfo } from '../sales/settlement';

const counted = (units: number | null | undefined) => Math.max(0, units ?? 0);

/** A sender's column. Both warehouses share one. */
export function columnOf(sender = ''): keyof SentUnits {
  if (sender === 'logistics') return 'logisticsSendNum';
  return sender === 'wms' || sender === 'lwms' ? 'wmsSendNum' : 'shopSendNum';
}

/** A line that takes money off isn't goods. */
export const isGoodsLine = ({ ticketId, dealPrice }: DeliveredLine): boolean => !ticketId && dealPrice >= 0;

/** One sender brings all units of a line, several those that were given to them. */
export function unitsOf(info: DocumentInfo, line: DeliveredLine): number {
  if (!isGoodsLine(line)) return 0;
  if (!info.coordinationSalesSendFlag) return counted(line.salesNumber);
  return counted(line.shopSendNum) + counted(line.logisticsSendNum) + counted(line.wmsSendNum);
}

export const unitsSent = (info: DocumentInfo, lines: object[]): number =>
  sum((lines as DeliveredLine[]).map((line) => unitsOf(info, line)));

/** What one sender brings of a line. */
export const unitsBy = (info: DocumentInfo, line: DeliveredLine, sender: string): number =>
  info.coordinationSalesSendFlag ? counted(line[columnOf(sender)]) : unitsOf(info, line);

interface Sent {
  salesDate: string;
  infoJson: string;
}

/** Goods leave when they are sold, or when their sale is sent home afterwards. */
export const sentDateOf = ({ salesDate, infoJson }: Sent): string =>
  (JSON.parse(infoJson) as DocumentInfo).sentDate ?? salesDate;

/** The day on which the goods leave, or a later one. */
export function timeText(sentDate: string, { isTaday, expectationSendTime }: Partial<DeliveryInfo>): string {
  if (!expectationSendTime) return '';
  return `${isTaday === '1' ? '次日起' : sentDate.slice(0, 10)} ${expectationSendTime}`;
}

/** What left the shop on an earlier day has arrived. */
export const hasArrived = (sent: Sent): boolean =>
  sentDateOf(sent).slice(0, 10) < dateTimeText().slice(0, 10);
