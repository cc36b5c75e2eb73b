import type { JsonBack, JsonText } from './json-text';

export interface GoodsShiftCycle {
  /** "NoApplyCylce" while an earlier shift's takings have not been handed over; `info` tells more. */
  id: string;
  machineId?: string;
  beginTime?: string;
  cashierId?: string;
}

/** The slip with which the takings of one shift are handed over. Stores give more fields, which travel back as they came. */
export interface TakingsSlip {
  id: string;
  /** "0" not handed over, "1" to be checked, "2" and "4" passed, "3" and "5" failed. */
  status: string | number;
  /** The till on which the shift ran. */
  machineId: string;
  cashierId: string;
  cashier: string;
  beginTime: string;
  endTime?: string;
  payTime?: string;
  bankId?: string;
  /** Addresses of the stored pictures; each has its name behind "pos/img/". */
  imgInfoList?: string[];
}

/** A card terminal with what it took: money units. */
export interface TerminalAmount {
  mposCode: string;
  payMoney?: number;
}

/** One amount of a slip, in money units. */
export interface TakingsDetail {
  /** A pay way, another type of hand-over, or "pocketMoney". */
  payType: string;
  payName: string;
  payMoney: number;
  /** What the system reckons, in yuan. */
  autoPayMoney?: number | string | null;
  remarks?: string | null;
  preActivitySales?: string;
  able?: string | boolean;
  ext5?: string;
  onlineType?: string;
  other?: boolean;
  isDefault?: boolean;
  /** False on an amount that neither screen nor paper shows. */
  demandMoneyShowFlag?: boolean;
  /** As stored. */
  childPayDetailList?: { payobjectCode: string; payMoney: number }[] | null;
  /** As the screens send it. */
  childPayList?: TerminalAmount[];
  childPayShow?: boolean;
  posm?: boolean;
  realFee11?: null;
}

/** What a shift took by one way of paying, in money units. */
export interface TakenAmount {
  payWay: string;
  payAmount: number;
}

/** A picture that is added to a slip, by its path on the till, or taken away, by its name in the store. */
export interface PictureChange {
  cycleId: string;
  name: string;
  type: 'add' | 'del';
  path: string;
}

type Pictures = JsonText<PictureChange[]> | '';

export interface GoodsShiftCycleUtils {
  initCurrentGoodsShiftCycle(): GoodsShiftCycle;
  /** The shop's slips of a period, in one state or all; the flag is set for a search and after a correction. */
  queryOfficeGoodsShiftCycle(status: string, begin: string, end: string, again: boolean): TakingsSlip[];
  /** An empty list for a slip without stored amounts. */
  queryGoodsShiftCycleDetail(
    slipId: string,
  ): { demandDetail?: TakingsDetail[]; payAmountList?: TakenAmount[] } | [];
  /** Without arguments: of the shift that is running. */
  queryGoodsShiftCyclePayAmount(slipId?: string, cashierId?: string): TakenAmount[];
  /** Money units by the type of hand-over. */
  getOtherDefaultDemand(): Record<string, number>;
  getPosMachine(): { mposCode: string }[];
  collectCycleChargesRefundsNum(slipId: string): {
    paymentsCount: number;
    paymentsSum: number;
    refundsCount: number;
    refundsSum: number;
  };
  /** Hands the takings over, once. The answer is the time from which the cashier's next shift may begin. */
  submitShiftCycleSettle(
    slip: JsonBack<Partial<TakingsSlip>>,
    rows: JsonBack<TakingsDetail[]>,
    pictures: Pictures,
  ): { beginTime?: string };
  updateGoodsShiftCycle(
    slip: JsonBack<TakingsSlip>,
    rows: JsonBack<TakingsDetail[]>,
    pictures: Pictures,
  ): boolean;
}
