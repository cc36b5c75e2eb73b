/*
 * Searches for poster rows and prints them, ticked or all, through the store. Searches go to one
 * class whatever the settings are, while both ways of printing pick their class at the moment of
 * the call by whether the shop has its own layout. The same setting decides whether a chosen
 * orientation is passed on, so class and orientation agree.
 */
import { POSTER_PRINTING, POSTERS } from '@/backend/contract/classes';
import type { PosterRow } from '@/backend/contract/pop-data-print-utils';
import { asItCame } from '@/core/calls/as-it-came';
import { answerLater } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { Conditions, PrintChoice, PrintKind, PrintRow } from './print-kind';
import { parsed } from './printers';

/** The shop's own layout knows portrait; the ordinary one is always landscape. */
const turns = () => setting('popCustFlag');
const layout = () => (turns() ? POSTER_PRINTING : POSTERS);

/** Conditions and choice in the order in which the store takes them. */
const textsOf = ({ texts: { importNo = '', goodsName = '', nameOrNo = '' } }: Conditions) =>
  [importNo, goodsName, nameOrNo] as const;
/**
 * The orientation keeps its place in the call even where it can't be chosen: 1 is sent as 0
 * without a layout of the shop's own.
 */
const choiceOf = ({ printerName, copies, paper, orientation }: PrintChoice) =>
  [printerName, copies, paper, turns() ? orientation : 0] as const;

export const posters: PrintKind = {
  title: '海报打印',
  rowName: 'POP活动',
  columns: () => [
    { field: 'popName', title: '活动', width: 3, isEditable: true },
    { field: 'goodsName', title: '商品', width: 4.8, isEditable: true },
    { field: 'barCode', title: '条码', width: 3 },
    { field: 'spec', title: '规格', width: 2, isEditable: true },
    { field: 'salesPrice', title: '原价', width: 2, isMoney: true, isEditable: true },
    { field: 'popPrice', title: '活动价', width: 2, isMoney: true, isEditable: true },
    { field: 'beginDate', title: '开始', width: 2.1, isEditable: true },
    { field: 'endDate', title: '结束', width: 2.1, isEditable: true },
    { field: 'importNo', title: '导入编号', width: 2 },
  ],
  texts: { nameOrNo: '名称或编号', goodsName: '商品名称', importNo: '导入编号' },
  listsAll: true,
  firstPage: 1,
  async query(conditions, page, size) {
    const answer = await answerLater([POSTERS, 'queryPopDataInfoList', ...textsOf(conditions), page, size]);
    if (answer.end !== 'done') return answer;
    const told = parsed(answer.data) as { packageBody?: { list?: PrintRow[] } } | null;
    // Text that can't be parsed comes back as null and must not pass for an empty list:
    // {"packageBody":{"li ends as unknown, while {"packageBody":null} is done with no rows. No
    // data at all counts as no rows too.
    if (answer.data && !told) return { end: 'unknown' };
    return { ...answer, data: told?.packageBody?.list ?? [] };
  },

  noneTicked: '请选择需要打印的POP活动',
  paper: { title: '尺寸类型', lacking: '请选择尺寸类型', list: 'presetMakeups' },
  turns,
  busy: '请稍候,正在打印海报...',
  printersOf: POSTERS,
  printTicked: (rows, choice) =>
    answerLater([layout(), 'printPopData', asItCame(rows as unknown as PosterRow[]), ...choiceOf(choice)]),
  printAll: (conditions, choice) =>
    answerLater([layout(), 'printAllPopData', ...textsOf(conditions), ...choiceOf(choice)]),
};
