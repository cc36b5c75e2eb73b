/*
 * Gives a handful of members the tickets, card books, RF cards, family data and faces that
 * ordinary members lack. The member rows and the goods must be in the database before it runs: the
 * updates change nothing when no row matches, and the formula card needs the ids of its goods.
 * Book ids come from the place in the list, and an RF card further down points at one of them, so
 * the two steps hang together.
 */
import dayjs from 'dayjs';
import { change, type Db, insert } from '../database';
import { units } from '../money';
import { goodsIdByName } from '../records/goods/catalogue';
import { addTicket } from '../records/members/members';
import { SHOP } from './address';
import { FACES } from './faces';

/**
 * Counts from the moment of the call, and a negative number goes back. A card that has run out or
 * hasn't begun therefore stays so whenever the data is built.
 */
const inYears = (years: number) => dayjs().add(years, 'year').format('YYYY-MM-DD HH:mm:ss');

/** What single members have or may not do, so that each road at the till can be walked with one of them. */
export function addMemberAccounts(db: Db): void {
  for (const ticket of ['满100减10元券', '生日礼券']) addTicket(db, 'm80000006', ticket);

  change(db, `update member set exField31 = '1' where id = 'm80000008'`);

  const formula = ['暖阳贝贝婴儿奶粉1段800g', '暖阳贝贝婴儿奶粉2段800g'].map((name) =>
    goodsIdByName(db, name),
  );
  // Spread into several books. Fields written after the spread win, which is how the service card
  // gets a limit of 200 instead of 500 and its own entityType.
  const credit = { acctType: 'credit', entityType: 'GDL', creditLimit: units(500) };
  const paying = { memberId: 'm80000013', entityType: 'GDL' };
  // An entry holds just what differs from the defaults in the insert below. The three without a
  // memberId thus fall to m80000010.
  const books: Record<string, string | number>[] = [
    { name: '通用信用卡', bookKindId: '6', memberId: 'm80000009', ...credit, usedCredit: units(128.5) },
    { name: '通用储值卡', bookKindId: '3', balance: units(200), giftBalance: units(20) },
    { name: '新春储值卡', balance: units(100), useStartTime: inYears(1) },
    { name: '周年庆储值卡', balance: units(15.5), useStartTime: inYears(-2), useEndtime: inYears(-1) },
    { ...paying, name: '通用储值卡', bookKindId: '3', balance: units(300), giftBalance: units(20) },
    { ...paying, name: '青柠家品牌卡', entityType: 'BDL', goodsList: 'b04', balance: units(80) },
    { ...paying, name: '满500元储值卡', balance: units(200), singleFullMoney: units(500) },
    {
      ...paying,
      name: '奶粉储值卡',
      entityType: 'DDL',
      goodsList: formula.join(','),
      balance: units(500),
      usePriceMode: 'origin',
    },
    { ...paying, name: '通用信用卡', bookKindId: '6', ...credit },
    { ...paying, name: '婴儿护理卡', entityType: 'SDL', serviceList: '2', balance: units(200) },
    // Cash that a return keeps back comes from here.
    { name: '返利', bookKindId: '2', memberId: 'm80000012', entityType: 'REBATE', balance: units(2) },
    // She owes for goods and for a service.
    { name: '通用信用卡', bookKindId: '6', memberId: 'm80000023', ...credit, usedCredit: units(220) },
    {
      name: '服务信用卡',
      bookKindId: '7',
      memberId: 'm80000023',
      ...credit,
      entityType: 'SDL',
      creditLimit: units(200),
      usedCredit: units(25),
    },
  ];
  // The defaults stand before the spread so that a book can replace them. Ids run from book-1 in
  // list order, so add new books at the end.
  books.forEach((book, index) => {
    insert(db, 'memberBook', {
      id: `book-${index + 1}`,
      memberId: 'm80000010',
      acctType: 'recharge',
      entityType: 'ALL',
      createDate: inYears(-2),
      openCardOfficeName: SHOP.shopName,
      ...book,
    });
  });
  insert(db, 'rfCard', { cardNo: '0012345678', cardSeq: 'rf-1', printedNo: '60000001' });
  // book-8 is the eighth entry above, the formula card of m80000013. An entry put in before it
  // would tie this card to another book.
  insert(db, 'rfCard', {
    cardNo: '0012345679',
    cardSeq: 'rf-2',
    printedNo: '60000002',
    bookId: 'book-8',
  });

  const profile = {
    birthday: '1990-08-16',
    exField15: 'gregorian',
    sex: '2',
    professional: '2',
    hearfrom: '朋友介绍',
    provinceNo: '330000',
    cityNo: '330100',
    district: '330106',
    address: '文三路18号2幢301室',
    introducer: 'm80000001',
  };
  // The profile goes in as a bound parameter, so its quotes can't disturb the SQL.
  change(
    db,
    `update member set salesmanId = 'op-2002', profileJson = ? where id = 'm80000011'`,
    JSON.stringify(profile),
  );
  const family = { memberId: 'm80000011', birthdayType: 'gregorian' };
  // The contact's id is made from the mobile, so two contacts can't share one number.
  for (const [relation, name, mobile, birthday] of [
    ['1', '方俊', '13700000011', '1988-04-12'],
    ['2', '林国强', '13700000012', '1960-11-03'],
  ])
    insert(db, 'memberContact', {
      ...family,
      id: `contact-${mobile}`,
      relation: relation!,
      name: name!,
      mobile: mobile!,
      birthday: birthday!,
    });
  const baby = { ...family, babySex: '1', feedingMethod: '1' };
  insert(db, 'memberBaby', { ...baby, id: 'baby-3', seq: '3', babyName: '方小禾', babyBirth: '2020-06-01' });
  insert(db, 'memberBaby', { ...baby, id: 'baby-5', seq: '5', babyName: '方小满', babyBirth: '2024-05-20' });

  for (const face of FACES) insert(db, 'capturedFace', face);
}
