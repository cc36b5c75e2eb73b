/** Vouchers of other platforms are redeemed, once each: what their customers got, and how they lose it again. */
import type {
  GroupVerifyCondition,
  GroupVerifyDetail,
  GroupVerifyFailure,
  GroupVerifyRecord,
  GroupVerifyRequest,
  GroupVerifyResult,
} from '@/backend/contract/third-platform-group-utils';
import { Refusal, Reply } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first, insert } from '../../database';
import { TICKET_TERMS } from '../../example-shop/tickets';
import { holds } from '../../search';
import { depositLines, takeOffDeposit } from '../deposits/deposit-lines';
import { leaveInShop } from '../deposits/deposits';
import { takeFromShelf } from '../goods/catalogue';
import { codesOf, useUpCodes, verdictOn } from '../goods/security-codes';
import { addTicket, memberById } from '../members/members';
import { insertSale } from '../sales/settlement';
import { makeCards } from '../services/service-cards';
import { findServices } from '../services/services';
import { personById } from '../shop/operators';
import type { Shop } from '../shop/shop';
import { ticketsByNo } from './member-tickets';
import { certificatesLeft, type RedeemedGoods, redeemedGoods, voucherOf } from './platform-vouchers';

/** States of a verification. For the last one the till shows the name that the record brings. */
const [OPEN, VERIFIED, CANCELLED, FAILED, RETURNED] = ['1', '2', '4', '5', '6'];

interface Row {
  id: string;
  code: string;
  verifyDate: string;
  memberId: string;
  guideId: string;
  status: string;
  /**
   * How often the platform has been asked so far; `askPlatform` compares it with `staysOpen`.
   */
  asked: number;
  /**
   * The whole request as it was sent. Retries, lists and the count of free certificates all read
   * from it, so its shape must stay readable for old rows.
   */
  requestJson: string;
  /**
   * A `Given` as JSON. It is what `takeBack` relies on to undo a redemption.
   */
  givenJson: string;
}

/** What a member got. */
interface Given {
  /**
   * Numbers of the member's tickets.
   */
  tickets?: string[];
  /** The document behind the member's service cards. */
  salesNo?: string;
  goods?: RedeemedGoods[];
}

function rowOf(db: Db, id: string): Row {
  const row = first<Row>(db, 'select * from groupVerify where id = ?', id);
  if (!row) throw new Refusal('核销记录不存在');
  return row;
}

const requestOf = ({ requestJson }: Row): GroupVerifyRequest => JSON.parse(requestJson);
const givenOf = ({ givenJson }: Row): Given => JSON.parse(givenJson);

/**
 * Everything that can be refused from the request is tested before the first write. Then the
 * record is stored and the platform asked in one transaction, and the outcome is read back from
 * the record.
 */
export function redeemVoucher(shop: Shop, request: GroupVerifyRequest): GroupVerifyResult | Reply<'WEAK'> {
  const { db } = shop;
  const { memberId, guiderId = '', isVerifyBottonCodeFlag } = request;
  const { verifyToken: code, verifyCount, certificates } = request.verifyItems[0]!;
  const left = certificatesLeft(db, code);
  const wanted = certificates.slice(0, verifyCount) as string[];
  // The slice is shorter than the count when too few certificates were sent: 2 for a count of 3
  // are refused. Fractions, 0 and negative counts fail as well.
  if (!(Number.isInteger(verifyCount) && verifyCount > 0 && wanted.length === verifyCount))
    throw new Refusal('核销券数量不正确');
  if (!wanted.every((certificate) => left.includes(certificate))) throw new Refusal('该团购券已核销');

  // Worked out here for its checks and codes; `give` does it again from the stored request. For
  // vouchers of tickets or a service the list is empty.
  const goods = redeemedGoods(db, voucherOf(code), request.verifyItems[0]!);
  const verdicts = codesOf(Object.fromEntries(goods.map(({ codes }, place) => [place, codes]))).map((each) =>
    verdictOn(db, each.goodsId, each.code, true),
  );
  // All verdicts are gathered first, so a refusal of any code comes before a doubt about another.
  const refusal = verdicts.find((verdict) => verdict.refusal)?.refusal;
  if (refusal) throw new Refusal(refusal);
  const doubt = verdicts.find((verdict) => verdict.doubt)?.doubt;
  // A doubt only stops the request while the flag is set, and nothing has been stored by then. The
  // same request without the flag goes on.
  if (doubt && isVerifyBottonCodeFlag) return new Reply('WEAK', { info: doubt });

  const verifyDate = dateTimeText();
  const id = nextId(db, verifyDate);
  // `askPlatform` returns its message instead of throwing, so that an open or failed record is
  // kept. Whatever does throw inside, such as a refusal of the member, undoes the new record
  // together with all that was given.
  const told = db
    .transaction(() => {
      insert(db, 'groupVerify', {
        id,
        code,
        verifyDate,
        guideId: guiderId,
        status: OPEN,
        memberId: memberById(db, memberId).id,
        requestJson: JSON.stringify(request),
      });
      return askPlatform(shop, id);
    })
    .immediate();
  // Comes after the transaction, because it throws for open and failed records, and a throw inside
  // would roll them back.
  return resultOrRefusal(db, id, told);
}

/** The day and a running number behind these letters. */
function nextId(db: Db, verifyDate: string): string {
  const day = `HX${verifyDate.slice(2, 10).replaceAll('-', '')}`;
  // The greatest id is the latest one, because the number is padded to five digits and text order
  // then equals number order. After 00012 comes 00013; the first of a day finds null and becomes
  // 00001.
  const { last } = first<{ last: string | null }>(
    db,
    'select max(id) as last from groupVerify where instr(id, ?) = 1',
    day,
  )!;
  return day + String(Number(last?.slice(day.length) ?? 0) + 1).padStart(5, '0');
}

/** Why the voucher isn't redeemed; null when it is, and the member has got everything. */
function askPlatform(shop: Shop, id: string): string | null {
  const { db } = shop;
  const row = rowOf(db, id);
  // A record that is already decided is left alone, so a retry can't give anything twice.
  if (row.status !== OPEN) return null;
  const { staysOpen = 0, refusal } = voucherOf(row.code);
  // `asked` is the count before this call. With `staysOpen` at 2, the first two calls leave the
  // record open and the third decides it.
  const isOpen = row.asked < staysOpen;
  const status = isOpen ? OPEN : refusal ? FAILED : VERIFIED;
  // Giving and the change of status must share the caller's transaction: if `give` refuses
  // halfway, the record stays as it was and nothing has been handed out.
  const given = status === VERIFIED ? give(shop, row) : {};
  change(
    db,
    'update groupVerify set asked = asked + 1, status = ?, givenJson = ? where id = ?',
    status,
    JSON.stringify(given),
    id,
  );
  if (status === VERIFIED) return null;
  return isOpen ? '平台尚未返回核销结果' : refusal!;
}

function resultOrRefusal(db: Db, id: string, unifiedMessage: string | null): GroupVerifyResult {
  const row = rowOf(db, id);
  // Null alone isn't enough: `askPlatform` also returns it for records that were decided earlier.
  // Verified ones show their result again, the others are refused as not open to a retry.
  if (unifiedMessage === null && row.status === VERIFIED) return resultOf(db, row);
  const code = row.status === OPEN ? 'PENDING' : 'REFUSED';
  const text = unifiedMessage ?? '该记录不能重试';
  // The failure names the record, so that the caller has the id that `retryVerify` takes.
  const failure: GroupVerifyFailure = {
    status: row.status,
    exchangeIdJoin: id,
    errorMsg: { code, unifiedMessage: text },
  };
  throw new Refusal(text, failure);
}

/**
 * Follows the kind of the voucher and returns only what `takeBack` and `resultOf` need later. It
 * works from the stored request, so a late retry gives just what was asked for at first.
 */
function give(shop: Shop, row: Row): Given {
  const { db } = shop;
  const { id, code, memberId, guideId } = row;
  const { desShopType, desShopValue, verifyItems } = requestOf(row);
  const { verifyCount } = verifyItems[0]!;
  const voucher = voucherOf(code);
  if (voucher.tickets) {
    // Every certificate brings the full set: tickets A and B with a count of 2 make A, B, A, B.
    const names = Array.from({ length: verifyCount }, () => voucher.tickets!).flat();
    return {
      tickets: names.map((name) => addTicket(db, memberId, name, { money: TICKET_TERMS[name]!.money })),
    };
  }
  if (voucher.service) {
    const [service] = findServices(db, voucher.service, true);
    // Spread after the service, so that its real prices become 0. One certificate gives one card,
    // hence `verifyCount` as the number.
    const free = { price: 0, discountPrice: 0, transactionPrice: 0, cardNumber: verifyCount };
    // Service cards hang on a sale, so one without money or goods is written for them. It is
    // marked as completed right below, before the cards are made from it.
    const sale = insertSale(shop, {
      kind: 'groupVerify',
      requestId: id,
      goodsOut: [],
      payWay: '',
      combinationPay: false,
      info: { realPay: 0, receivedMoney: 0, memberId, guideId },
      lines: [{ ...service, ...free }],
    });
    change(db, 'update sale set completed = 1 where salesNo = ?', sale.salesNo);
    makeCards(db, sale);
    // The number of that sale is the only link from this record to the cards; `cardsOf` finds them
    // by it.
    return { salesNo: sale.salesNo };
  }
  const goods = redeemedGoods(db, voucher, verifyItems[0]!);
  // Only units that go out now leave the shelf; those that wait are handled below. The codes are
  // used up under the id of the record, by which `takeBack` frees them again.
  for (const { goodsId, verifyNumber, codes } of goods) {
    takeFromShelf(db, goodsId, verifyNumber);
    useUpCodes(db, id, { [goodsId]: codes });
  }
  const stays = goods.filter(({ depositNumber }) => depositNumber > 0);
  // The deposit gets the id of the record as its document number, and `takeBack` looks for it
  // under that. The chosen places are joined with commas, by `key` or by `id`, depending on which
  // they have.
  if (stays.length > 0)
    leaveInShop(db, {
      documentNo: id,
      memberId,
      goods: stays.map(({ goodsId, depositNumber: units }) => ({ goodsId, units, dealPrice: 0 })),
      pickUp: {
        pickType: '0',
        desShopType,
        desShopValue: (desShopValue ?? []).map((place) => ('key' in place ? place.key : place.id)).join(','),
      },
    });
  return { goods };
}

/**
 * Cards that were taken back carry a `refundedBy` and no longer appear.
 */
const cardsOf = (db: Db, salesNo: string) =>
  all<{ id: string; serviceId: string; cardName: string; bought: number; balance: number }>(
    db,
    `select id, serviceId, cardName, bought, balance from serviceCard where salesNo = ? and refundedBy = ''`,
    salesNo,
  );

/**
 * Tickets and cards are read as they are now, not as they were given. A record that gave neither
 * yields two empty lists.
 */
function resultOf(db: Db, row: Row): GroupVerifyResult {
  const { tickets = [], salesNo = '' } = givenOf(row);
  const { mobile = '' } = memberById(db, row.memberId);
  return {
    entityType: entityOf(row).entityType,
    exchangeIdJoin: row.id,
    sendTicketList: ticketsByNo(db, tickets),
    serviceCardList: cardsOf(db, salesNo).map(({ serviceId, cardName }) => ({
      cardName,
      memberCardTypeId: serviceId,
      msMobile: mobile,
      serviceSalesNo: salesNo,
    })),
  };
}

export function retryVerify(shop: Shop, ids: string): GroupVerifyResult {
  const { db } = shop;
  // Only the first id of the list is retried, unlike `giveUpVerify`, which goes through all of
  // them.
  const [id = ''] = ids.split(',');
  return resultOrRefusal(db, id, db.transaction(() => askPlatform(shop, id)).immediate());
}

/**
 * Writes the status and nothing else. Callers test the old status first, and `cancelVerify` takes
 * back the goods.
 */
const setStatus = (db: Db, id: string, status: string): void => {
  change(db, 'update groupVerify set status = ? where id = ?', status, id);
};

/** What nobody has confirmed is given up. */
export function giveUpVerify(db: Db, ids: string): Reply<GroupVerifyResult | null> {
  for (const id of ids.split(',')) {
    if (rowOf(db, id).status !== OPEN) throw new Refusal('该核销记录不是待确认状态，请重新查询');
    // A cancelled record no longer holds its certificates, so `certificatesLeft` offers them
    // again. Nothing has to be taken back, since an open record hasn't given anything.
    setStatus(db, id, CANCELLED);
  }
  return new Reply<null>(null, { info: '待确认记录已取消' });
}

export function deleteVerify(db: Db, id: string): void {
  // A failed record gave nothing and holds no certificates, so no other table depends on it.
  if (rowOf(db, id).status !== FAILED) throw new Refusal('只能删除核销失败的记录');
  change(db, 'delete from groupVerify where id = ?', id);
}

/** The member loses what he got, unless he has used it. The voucher comes back only when the platform gets it back. */
export const cancelVerify = (db: Db, id: string, isReturn: boolean): void =>
  db
    .transaction(() => {
      // Read inside the transaction, so the status can't change between the test and the update.
      // If `takeBack` refuses partway, its earlier deletions are undone too.
      const row = rowOf(db, id);
      if (row.status !== VERIFIED) throw new Refusal('该核销记录不能撤销或退回，请重新查询');
      takeBack(db, row);
      // The status decides what becomes of the certificates: a cancelled record frees them, a
      // returned one keeps them taken.
      setStatus(db, id, isReturn ? RETURNED : CANCELLED);
    })
    .immediate();

function takeBack(db: Db, row: Row): void {
  const { tickets = [], salesNo = '', goods = [] } = givenOf(row);
  // The delete is its own test: it matches only an unused ticket, so 0 changed rows mean that the
  // ticket is used or gone.
  for (const no of tickets)
    if (change(db, `delete from memberTicket where no = ? and used = 0 and usedBy = ''`, no) === 0)
      throw new Refusal('兑换的优惠券已使用');
  for (const { id, bought, balance } of cardsOf(db, salesNo)) {
    // One use is enough to refuse: a card bought with 10 and now at 9 can't be taken back.
    if (balance !== bought) throw new Refusal('兑换的服务卡已使用');
    change(db, 'update serviceCard set refundedBy = ? where id = ?', row.id, id);
  }
  // Tested before any goods move. One picked unit on any line of the deposit refuses the whole
  // return.
  if (depositLines(db, { documentNo: row.id }).some(({ picked }) => picked > 0))
    throw new Refusal('寄存的商品已提取');
  // A negative number puts units back on the shelf. Of 6 units with 4 taken along and 2 waiting,
  // the shelf gets 4 and the deposit loses 2.
  for (const { goodsId, verifyNumber, depositNumber } of goods) {
    takeFromShelf(db, goodsId, -verifyNumber);
    takeOffDeposit(db, row.id, goodsId, depositNumber);
  }
  // Frees the security codes that `give` used up; they were stored with the id of this record in
  // place of a sale number.
  change(db, 'delete from soldCode where salesNo = ?', row.id);
}

/**
 * Names the types without reading any goods, by the same order and the same counts as `contentOf`.
 */
const entityOf = (row: Row) => {
  const { tickets, service, groups, goods = {} } = voucherOf(row.code);
  if (tickets) return { entityType: 'T', entitySubType: tickets.length > 1 ? 'TP' : 'T' };
  if (service) return { entityType: 'S', entitySubType: 'S' };
  return { entityType: 'G', entitySubType: groups ? 'GC' : Object.keys(goods).length > 1 ? 'GP' : 'G' };
};

/**
 * Name and types come from the voucher behind the code, while platform and count come from the
 * stored request.
 */
function described(db: Db, row: Row): GroupVerifyRecord {
  const { name: memberName, mobile: memberMobile } = memberById(db, row.memberId);
  return {
    id: row.id,
    status: row.status,
    verifyDate: row.verifyDate,
    memberName,
    memberMobile,
    ...(row.status === RETURNED && { statusName: '已退回' }),
    ...entityOf(row),
    platformType: requestOf(row).platformType,
    entityName: voucherOf(row.code).name,
    certificateId: row.code,
    verifyCount: requestOf(row).verifyItems[0]!.verifyCount,
  };
}

/** The newest first. What is empty doesn't narrow the list. */
export function verifyRecords(db: Db, asked: GroupVerifyCondition): GroupVerifyRecord[] {
  const { verifyDateStart, verifyDateEnd, platformType, verifyStatus, exchangeSubType } = asked;
  // Only the dates, both bounds included, are narrowed in the query. Platform, types and names sit
  // in JSON, the voucher or the member, so the other filters run on the finished records.
  return all<Row>(
    db,
    'select * from groupVerify where verifyDate between ? and ? order by verifyDate desc, rowid desc',
    verifyDateStart,
    verifyDateEnd,
  )
    .map((row) => described(db, row))
    .filter((row) => !platformType || row.platformType === platformType)
    .filter((row) => !verifyStatus || row.status === verifyStatus)
    .filter((row) => !exchangeSubType || row.entitySubType === exchangeSubType)
    .filter(({ memberName, memberMobile }) => holds(asked.memberCond, memberName, memberMobile))
    .filter(({ entityName }) => holds(asked.entityDefCond, entityName))
    .filter(({ certificateId }) => holds(asked.certificateId, certificateId));
}

export function verifyDetail(db: Db, id: string): GroupVerifyDetail {
  const row = rowOf(db, id);
  // Goods are listed as recorded when they were given. Records of tickets or services, and those
  // that gave nothing, have an empty list.
  const { goods = [] } = givenOf(row);
  return {
    ...described(db, row),
    ...resultOf(db, row),
    guideName: personById(db, row.guideId)?.name,
    goodsList: goods.map(({ goodsName, verifyNumber, depositNumber }) => ({
      goodsName,
      verifyNumber,
      depositNumber,
    })),
  };
}
