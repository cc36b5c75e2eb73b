/** The screens on which takings are handed over. They do the same; what differs stands here. */
export interface TakingsScreen {
  title: string;
  /** Slips to choose from. Without them: the running shift alone, sent without a question and never printed. */
  lists: boolean;
  /** Rows of a slip that has none yet: the ways in use, also those that took money without being in use, or all. */
  ways: 'inUse' | 'taken' | 'all';
  /** Change that went to member cards. "always": its present sum, also on a slip that is closed or hides it. */
  pocketMoney: 'always' | 'whileOpen' | 'never';
  /** Other types of hand-over count in the total. */
  countsOthers: boolean;
  /** Other types that every slip has, with their usual amounts. */
  hasDefaults: boolean;
  /** Beside each amount stands what the system reckons. */
  reckons: boolean;
  /** Bank cards are counted by terminal. */
  splitsBankCards: boolean;
  /** Pictures of the bank's receipts go along. */
  hasPictures: boolean;
  /** What to say in a shop without a bank. */
  withoutBank: string;
}

const list: TakingsScreen = {
  title: '缴款交接',
  lists: true,
  ways: 'taken',
  pocketMoney: 'whileOpen',
  countsOthers: true,
  hasDefaults: false,
  reckons: false,
  splitsBankCards: false,
  hasPictures: true,
  withoutBank: '未查询到银行数据，请到系统后台检查门店是否配置对应的缴款银行',
};

const accountList: TakingsScreen = {
  title: '缴款交接',
  lists: true,
  ways: 'inUse',
  pocketMoney: 'always',
  countsOthers: false,
  hasDefaults: true,
  reckons: true,
  splitsBankCards: true,
  hasPictures: false,
  withoutBank: '',
};

const runningShift: TakingsScreen = {
  title: '当前班次缴款',
  lists: false,
  ways: 'all',
  pocketMoney: 'never',
  countsOthers: false,
  hasDefaults: false,
  reckons: false,
  splitsBankCards: false,
  hasPictures: false,
  withoutBank: '',
};

export const takingsScreens = { list, accountList, runningShift };
