/*
 * Serves the shift handover of a till: the running shift, earlier slips with their amounts, the
 * handover itself and later corrections. Reading handlers pass on to the shift-cycle records,
 * while default amounts and terminals are fixed example data. Past shifts are added before the
 * slips are listed, and for one particular operator also before the current shift is read.
 * Handover and correction take the same slip, rows and pictures as JSON text, where missing
 * pictures become an empty list.
 */
import type { GoodsShiftCycleUtils } from '@/backend/contract/goods-shift-cycle-utils';
import { fromJson } from '@/backend/contract/json-text';
import { type Answering, Reply } from '../answer';
import { addPastShifts, FORGETFUL } from '../example-shop/past-shifts';
import { DEFAULT_AMOUNTS, TERMINALS } from '../example-shop/takings';
import {
  amountsOfSlip,
  correct,
  currentShift,
  handOver,
  salesAndReturns,
  slips,
  takingsOfRunningShift,
  takingsOfSlip,
} from '../records/shop/shift-cycles';
import type { Shop } from '../records/shop/shop';

export const goodsShiftCycleUtils = (shop: Shop): Answering<GoodsShiftCycleUtils> => {
  const { db } = shop;
  return {
    initCurrentGoodsShiftCycle: () => {
      // Only this operator meets past shifts on opening the current one; it has to happen before
      // currentShift reads the database.
      if (shop.operatorId === FORGETFUL) addPastShifts(db, shop.tillCode);
      return currentShift(shop);
    },
    queryOfficeGoodsShiftCycle: (status, begin, end) => {
      addPastShifts(db, shop.tillCode);
      return slips(shop, status, begin, end);
    },
    queryGoodsShiftCycleDetail: (slipId) => amountsOfSlip(db, slipId),
    // No slip id means the shift that is still running, whose takings are worked out from the shop
    // and not from a slip.
    queryGoodsShiftCyclePayAmount: (slipId) =>
      slipId ? takingsOfSlip(db, slipId) : takingsOfRunningShift(shop),
    getOtherDefaultDemand: () => DEFAULT_AMOUNTS,
    getPosMachine: () => TERMINALS,
    collectCycleChargesRefundsNum: (slipId) => salesAndReturns(db, slipId),
    // The handover is one immediate transaction: the write lock is taken at the start, and a throw
    // inside rolls everything back. What handOver returns becomes beginTime.
    submitShiftCycleSettle: (slip, rows, pictures) => ({
      beginTime: db
        .transaction(() =>
          handOver(db, {
            slip: fromJson(slip),
            rows: fromJson(rows),
            pictures: pictures ? fromJson(pictures) : [],
          }),
        )
        .immediate(),
    }),
    updateGoodsShiftCycle: (slip, rows, pictures) => {
      correct(db, {
        slip: fromJson(slip),
        rows: fromJson(rows),
        pictures: pictures ? fromJson(pictures) : [],
      });
      return new Reply(true, { info: '缴款单更新成功，等待审核' });
    },
  };
};
