/*
 * Sends one large, fixed sale through the whole path of a receipt: settings, then variables, then
 * the filled template, then its layout. Each step needs the result of the one before. The bytes
 * are dropped, so a run shows only that the path completes and how long it takes.
 */
import { slipTime } from '@/core/dates';
import type { PrintData } from '../content/print-data';
import { tplOption } from '../content/print-variables';
import { printContent } from '../content/receipt-layout';
import { varTpl } from '../content/receipt-template';
import { readSlipSettings } from '../content/slip-settings';
import { noLookups, salesTemplate, user } from './slip-shop';

/**
 * The sums agree: 2 × 499000 is 998000 a line, and 100 lines make 99800000.
 */
const data: PrintData = {
  title: '春熙路店',
  salesNo: '20240105000123',
  goodsList: Array.from({ length: 100 }, (_, place) => ({
    goodsCode: `69012345${String(place).padStart(5, '0')}`,
    goodsName: `高钙低脂纯牛奶 250ml*${place}`,
    salesNumber: 2,
    salesPrice: 599000,
    dealPrice: 499000,
    totalPrice: 998000,
  })),
  totalPrice: 99800000,
  receivedPrice: 99800000,
  paytype: 'cash',
  shopPayWays: [{ type: 'cash', name: '现金' }],
};

/** A receipt of 100 lines, from print data to bytes. */
export function printHundredLines(): void {
  const settings = readSlipSettings();
  const variables = tplOption(data, 'sales', { user, settings, lookups: noLookups, now: slipTime() });
  const template = varTpl(salesTemplate, variables, false);
  printContent({ template, pictures: new Map(), paper: settings, opensDrawer: true }, false);
}
