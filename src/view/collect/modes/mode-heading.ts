/** What the heading of the cashier screen says. */

import type { PreSalesActivity } from '@/backend/contract/pre-sales-order-utils';
import type { RefundType } from '@/backend/contract/returns';
import { minuteOf } from '@/core/dates';
import type { Operations } from '@/core/screen/operations';
import type { FunctionId } from '@/core/screen/shortcuts';
import { preSaleModel } from '@/services/goods/pre-sale-models';
import { moneyText } from '@/services/money';
import type { HandedBack } from '@/view/exchange/handed-back';
import { isOfSale, type PreSalesOrder, type ReturnedGoods, type Sale, type SellingMode } from '../sale-state';

interface Heading {
  title: string;
  details: string[];
  /** Its colour; that of the screen for a return. */
  look: 'return' | 'service' | 'card' | 'preSale';
  out: { id: FunctionId; caption: string };
  /** To the step before. */
  back?: { id: FunctionId; caption: string };
  /** Where the business has several steps, and the one that it has come to. */
  way?: { steps: string[]; at: number };
  more?: { name: keyof Operations; caption: string }[];
}

const present = (texts: (string | false | null | undefined)[]) => texts.filter((text) => text) as string[];

const scales = { PART: '部分退货', FULL: '整单退货', NOSALES: '无单退货' };

const howToCount = (scale: RefundType) =>
  scale === 'FULL' ? '全部商品已列入' : '扫描退回的商品，F2 修改数量';

/** A till that died after it had saved a return, or another till, may have taken these goods back already. */
function unitsBack({ salesGoodsList }: Sale): string {
  const units = salesGoodsList.reduce(
    (sum, { returnToltalNum = 0, ticketFlag }) => sum + (ticketFlag ? 0 : Number(returnToltalNum)),
    0,
  );
  return units > 0 ? `之前已退 ${units} 件` : '';
}

function returnHeading(sale: Sale): Heading {
  const { sale: earlier, scale = 'NOSALES' } = sale.returned ?? {};
  return {
    title: present([scales[scale], isOfSale(sale) && earlier?.salesNo]).join('　'),
    details: present([minuteOf(earlier?.salesDate), unitsBack(sale), howToCount(scale)]),
    look: 'return',
    out: { id: 'openReturnGoods', caption: '退出退货' },
  };
}

/** The cashier reads that goods wait, and for whom: else he would think that they are lost. */
function waitingGoods({ waiting }: Sale): string {
  const lines = waiting?.sale.salesGoodsList ?? [];
  const units = lines.reduce((sum, { salesNumber, ticketFlag }) => sum + (ticketFlag ? 0 : salesNumber), 0);
  if (units === 0) return '';
  const buyer = waiting?.goodsMember;
  return `商品 ${units} 件已保留${buyer ? `（${buyer.name || buyer.mobile}）` : ''}`;
}

const aside =
  (title: string, look: Heading['look']) =>
  (sale: Sale): Heading => ({
    title,
    look,
    details: present([waitingGoods(sale)]),
    out: { id: 'leaveMode', caption: '返回商品' },
  });

const preSale = (sale: Sale): Heading => {
  const {
    name = '',
    salesStartDate = '',
    salesEndDate = '',
  } = (sale.preSalesActivity ?? {}) as Partial<PreSalesActivity>;
  const issued = salesStartDate && `出单 ${salesStartDate.slice(5, 10)} 至 ${salesEndDate.slice(5, 10)}`;
  return {
    title: preSaleModel(sale.mode)?.name ?? '',
    look: 'preSale',
    details: present([name, issued]),
    more: [{ name: 'changePreSalesActivity', caption: '更换活动' }],
    out: { id: 'leaveMode', caption: '退出' },
  };
};

/** Goods that were paid for before, whole or in part. */
const releasedOrder = ({ id, payMoney, remarks, goodsPickedList = [] }: PreSalesOrder): Heading => ({
  title: '预售出单',
  look: 'preSale',
  details: [id, `已付 ${moneyText(payMoney)}`],
  more: [
    ...(remarks ? [{ name: 'showPreSalesOrderRemarks', caption: '备注' } as const] : []),
    ...(goodsPickedList.length > 0
      ? [{ name: 'showPreSalesOrderPickInfo', caption: '已提商品' } as const]
      : []),
  ],
  out: { id: 'leaveMode', caption: '取消出单' },
});

const headings: Partial<Record<SellingMode, (sale: Sale) => Heading>> = {
  return: returnHeading,
  service: aside('服务销售', 'service'),
  card: aside('礼金卡销售', 'card'),
  pre_activity: preSale,
  pre_goods: preSale,
};

const exchange = (at: number): Pick<Heading, 'title' | 'look' | 'way'> => ({
  title: '退换货',
  look: 'return',
  way: { steps: ['退回', '选购', '结算'], at },
});

const oldGoods = (sale: Sale, { sale: earlier, scale }: ReturnedGoods): Heading => ({
  ...exchange(0),
  details: present([earlier?.salesNo, unitsBack(sale) || howToCount(scale)]),
  out: { id: 'openReturnGoods', caption: '退出' },
});

/** New goods are sold for the old ones. The details say what the member has to give back with those. */
function newGoods({ takenBack, refund }: HandedBack, isPaying: boolean): Heading {
  const { rebate, points, books } = takenBack;
  const giftCards = refund.sale?.useGiftCouponsMoney ?? 0;
  return {
    ...exchange(isPaying ? 2 : 1),
    details: present([
      points > 0 && `扣回积分 ${points}`,
      rebate > 0 && `扣回返利 ${moneyText(rebate)}`,
      giftCards > 0 && `扣回礼品卡 ${moneyText(giftCards)}`,
    ]),
    more: books.length > 0 ? [{ name: 'loadOriPromotionAcctBookLabel', caption: '扣回储值' }] : [],
    back: { id: 'openReturnGoods', caption: '返回退货' },
    out: { id: 'leaveMode', caption: '退出' },
  };
}

/** Null while goods are sold. */
export function headingOf(sale: Sale, isPaying: boolean): Heading | null {
  const { returned, preSalesOrder } = sale;
  const { handedBack } = returned?.exchange ?? {};
  if (handedBack) return newGoods(handedBack, isPaying);
  if (returned?.exchange) return oldGoods(sale, returned);
  return headings[sale.mode]?.(sale) ?? (preSalesOrder && releasedOrder(preSalesOrder));
}
