/*
 * Builds the orders that reach the shop from outside: a few by phone and one from the mall for
 * each state. Every line is priced by pastLine, then handed to the same record functions that keep
 * orders and deposits. A mall order with the status '2' goes further: its goods are left in the
 * shop as a deposit, and what was already fetched is written as picks against the lines of that
 * deposit. The goods must therefore be in the catalogue first.
 */
import type { PickStatus } from '@/backend/contract/outside-orders';
import { type Db, insert } from '../database';
import { sum } from '../money';
import { leaveInShop } from '../records/deposits/deposits';
import { addOrder, type OrderInfo } from '../records/orders/outside-orders';
import { addPhoneOrder } from '../records/orders/phone-orders';
import { pastDate, pastLine } from './past-document';

const ROLLS = '云朵卷纸10卷';
const CRISPS = '禾田海苔脆片32g';
const RICE = '禾田五常大米5kg';
const MILK = '晨溪纯牛奶250ml';
const TISSUES = '云朵抽纸3层100抽';
const OIL = '禾田压榨花生油5L';

interface MallOrder {
  memberId: string;
  /** Name, units, and how many of them came back or were fetched. */
  goods: [string, number, { back?: number; fetched?: number }?][];
  /**
   * Left out, it is '0'. The value '2' also makes a deposit of the goods.
   */
  salesStatus?: PickStatus;
  daysAgo?: number;
  courier?: 'chosen' | 'numbered';
  /**
   * Laid over the defaults in addOutsideOrders, so an entry gives just what differs, such as
   * isShopDeliver 'Y'.
   */
  info?: OrderInfo;
}

/**
 * The extra text is appended as it is and has to bring its own leading comma.
 */
const to = (person: string, phone: string, address: string, more = '') =>
  `收货人:${person},电话:${phone},收货地址:${address}${more}`;

/** Each in another state, and with another way to its customer. Their pick-up numbers go on from 90010001. */
const mallOrders: MallOrder[] = [
  {
    memberId: 'm80000009',
    salesStatus: '2',
    goods: [
      [ROLLS, 2],
      [CRISPS, 2],
    ],
  },
  {
    memberId: 'm80000001',
    goods: [
      [RICE, 1],
      [MILK, 6],
      [TISSUES, 2],
    ],
    info: { logisticsInfo: '备注:下班后来取', remarks: '老顾客' },
  },
  {
    memberId: 'm80000002',
    courier: 'chosen',
    goods: [
      [OIL, 1],
      [ROLLS, 1],
    ],
    info: {
      isShopDeliver: 'Y',
      logisticsInfo: to('刘洋', '13900000002', '浙江省杭州市上城区人民路66号2单元302室', ',备注:放在门卫处'),
    },
  },
  {
    memberId: 'm80000011',
    courier: 'numbered',
    goods: [[TISSUES, 3]],
    info: {
      isShopDeliver: 'Y',
      logisticsType: 'anjie',
      logisticsNo: 'AJ7700412',
      logisticsInfo: to(
        '林芳',
        '13900000011',
        '浙江省杭州市西湖区文一路12号',
        ',快递编号:AJ7700412,快递公司:anjie',
      ),
    },
  },
  { memberId: 'm80000007', salesStatus: '2', goods: [[MILK, 12]], info: { exField7: 'Inv' } },
  { memberId: 'm80000004', goods: [[CRISPS, 4]], info: { salesSource: 'mobileO2O' } },
  {
    memberId: 'm80000010',
    daysAgo: 2,
    salesStatus: '1',
    goods: [
      [RICE, 3, { back: 1 }],
      [CRISPS, 1],
    ],
    info: { refundStatus: '1', guideNo: '2001', guideName: '孙丽', remarks: '有一袋米破损，申请退款' },
  },
  {
    memberId: 'm80000012',
    daysAgo: 1,
    salesStatus: '2',
    goods: [
      [MILK, 8, { fetched: 3 }],
      [TISSUES, 1],
    ],
  },
];

interface PhoneOrder {
  memberId?: string;
  goods: [string, number][];
  /**
   * Put on every line of the order, so an order holds either the goods of one package or none of a
   * package.
   */
  packageId?: string;
  remarks?: string;
}

/** Of a member who has money on his card, of somebody who isn't known, and one that earns coupons. */
const phoneOrders: PhoneOrder[] = [
  {
    memberId: 'm80000002',
    remarks: '傍晚来取',
    goods: [
      [ROLLS, 1],
      [MILK, 4],
    ],
  },
  { goods: [[RICE, 1]] },
  {
    memberId: 'm80000001',
    packageId: 'PAK0001',
    goods: [
      ['暖阳贝贝纸尿裤M码44片', 1],
      ['暖阳贝贝婴儿柔湿巾80抽', 2],
    ],
  },
];

function addPhoneOrders(db: Db): void {
  for (const { memberId = '', goods, packageId, remarks } of phoneOrders) {
    const lines = goods.map(([name, units]) => ({ ...pastLine(db, name, units), goodsPackageId: packageId }));
    // The order is paid at the sum of its line totals, with no further money off.
    const realPay = sum(lines.map(({ totalPrice }) => totalPrice));
    const info = { memberId, guideId: 'op-2001', remarks, realPay };
    addPhoneOrder(db, { info, lines }, undefined, pastDate(0));
  }
}

export function addOutsideOrders(db: Db): void {
  addPhoneOrders(db);
  mallOrders.forEach((order, place) => {
    const { goods, daysAgo = 0, info, memberId, salesStatus = '0', courier = '' } = order;
    const number = String(place + 1).padStart(4, '0');
    const salesNo = `WS${number}`;
    const salesDate = pastDate(daysAgo, '07:30:00');
    // The inner default covers a missing count and the outer one a missing object, so [ROLLS, 2]
    // has 0 back. Line ids start at 1, as in WS0001-1.
    const lines = goods.map(([name, units, { back = 0 } = {}], at) => ({
      ...pastLine(db, name, units),
      id: `${salesNo}-${at + 1}`,
      returnToltalNum: back,
    }));
    addOrder(db, {
      salesNo,
      origin: 'mall',
      externalSaleNo: `9001${number}`,
      memberId,
      salesDate,
      salesStatus,
      courier,
      lines,
      info: { salesSource: '商城', isShopDeliver: 'N', ...info },
    });
    // Orders in any other state end here, without a deposit.
    if (salesStatus !== '2') return;
    // The full number of units is deposited, even where some were fetched; the picks below account
    // for those.
    const waiting = lines.map(({ goodsId, salesNumber, dealPrice }) => ({
      goodsId,
      units: salesNumber,
      dealPrice,
    }));
    const depositNo = leaveInShop(db, {
      documentNo: salesNo,
      memberId,
      goods: waiting,
      depositDate: salesDate,
    });
    // Relies on the deposit having its lines in the order of the goods, numbered from 1. For
    // WS0008, 3 of 8 milks were fetched: one pick, QWS0008, on the line that ends in -1. The
    // tissues have 0 fetched and get no row.
    goods.forEach(([, , { fetched = 0 } = {}], at) => {
      const pick = {
        pickNo: `Q${salesNo}`,
        pickDate: salesDate,
        lineId: `${depositNo}-${at + 1}`,
        units: fetched,
      };
      if (fetched > 0) insert(db, 'depositPick', pick);
    });
  });
}
