export interface GoodsShiftCycle {
  /** "NoApplyCylce" while an earlier shift's takings have not been handed over; `info` tells more. */
  id: string;
}

export interface GoodsShiftCycleUtils {
  initCurrentGoodsShiftCycle(): GoodsShiftCycle;
}
