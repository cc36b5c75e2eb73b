export interface GoodsExchangeUtils {
  /** The day of the earliest sale that may be exchanged, "yyyy-MM-dd"; empty where nothing limits it. */
  getNowMinTime(): { minTime: string };
}
