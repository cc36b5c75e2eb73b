/** What is checked before a use is sent, or taken back. Records in, the first refusal out. */
import type { MovedBoxGoods } from '@/backend/contract/service-cards';
import { fen } from '@/services/money';
import { isPeriodCard } from './fitting-cards';
import { balanceOf, isMoneyCard, oneUse, priceOfUse, type WriteOff } from './write-off-amounts';

export interface WriteOffRules {
  /** Half a use counts. */
  halves: boolean;
  /** What a use of a money card costs is fixed: nobody types another amount. */
  fixedPrice: boolean;
  /** Yuan or uses taken today in this shop, where no more may come back; else null. */
  usedToday: number | null;
}

type Check = (writeOff: WriteOff, rules: WriteOffRules) => string | false | null;

const quantityTyped: Check = ({ quantity }) => quantity === 0 && '请输入数量/金额';

const wholeUsesOfBox: Check = ({ box, quantity }) =>
  box !== null && quantity % oneUse !== 0 && '核销/撤销次数请输入正整数';

const usesFit: Check = (writeOff, { halves }) =>
  writeOff.quantity % (isMoneyCard(writeOff) ? fen : halves ? oneUse / 2 : oneUse) !== 0 && '请输入数量/金额';

const moneyForUse: Check = (writeOff, { fixedPrice }) => {
  const { uses, revokes } = writeOff;
  if (!isMoneyCard(writeOff)) return null;
  if (uses === null) return '消费次数不能为空';
  if (uses === 0) return '消费次数不能为0';
  if (!fixedPrice || revokes) return null;
  const price = priceOfUse(writeOff);
  if (price <= 0) return '请联系管理员先配置服务小类单次消费金额，再核销';
  const most = Math.ceil(balanceOf(writeOff) / price);
  return uses > most && `可用余额不足，最多只能核销${most}次`;
};

const noMoreThanToday: Check = ({ revokes, quantity }, { usedToday }) =>
  revokes &&
  usedToday !== null &&
  quantity > Math.round(usedToday * oneUse) &&
  '撤销金额/次数不能大于当前门店当天的消费额';

const technicianChosen: Check = ({ technician }) => technician === null && '请选择服务技师';

/** Units of goods that a use takes out of the box by itself. */
export const unitsOfUse = ({ onceAmount }: MovedBoxGoods, { quantity }: Pick<WriteOff, 'quantity'>): number =>
  (onceAmount ?? 0) * (quantity / oneUse);

const notEnough = '当前套盒剩余商品不足';

/** Why so many units of goods can't leave the box, or come back. */
export function unitsRefusal(
  { currAmount = 0, totalBalance = 0, totalAmount }: MovedBoxGoods,
  revokes: boolean,
) {
  const out = totalAmount - totalBalance;
  if (revokes) return currAmount > out ? `当前商品可回退数量最多为${out}` : null;
  return currAmount > totalBalance ? notEnough : null;
}

/** Why the goods can't leave the box, or come back. A quantity typed for one direction may not fit the other. */
export const boxRefusal = (writeOff: WriteOff): string | null => {
  const { box, revokes } = writeOff;
  const isShort = (goods: MovedBoxGoods) => unitsOfUse(goods, writeOff) > (goods.totalBalance ?? 0);
  if (!revokes && box?.requireList.some(isShort)) return notEnough;
  return box?.optionList.map((goods) => unitsRefusal(goods, revokes)).find(Boolean) ?? null;
};

const chosenOf = ({ box }: WriteOff): MovedBoxGoods[] =>
  (box?.multipleList ?? []).filter(({ checked }) => checked);

const chosenHasLeft: Check = (writeOff) =>
  writeOff.revokes &&
  chosenOf(writeOff).some(({ outAmount = 0 }) => outAmount < 1) &&
  '此次撤销的多选一商品未被使用过！';

interface Group {
  name: string;
  chosen: number;
  mustUse: number;
}

/** The groups of a box from which the customer chooses some of the goods. */
function groupsOf(writeOff: WriteOff): Group[] {
  const { groupMap = {}, multipleList = [] } = writeOff.box ?? {};
  return Object.entries(groupMap ?? {}).map(([id, group]) => {
    const goods = multipleList.filter(({ groupId }) => groupId === id);
    return {
      name: typeof group === 'string' ? group : group.goodsGroupName,
      chosen: goods.filter(({ checked }) => checked).length,
      mustUse: goods[0]?.mustUse ?? 0,
    };
  });
}

const names = (groups: Group[]): string => groups.map(({ name }) => name).join();

const neededChosen: Check = (writeOff) => {
  const short = groupsOf(writeOff).filter(({ chosen, mustUse }) => chosen < mustUse);
  return (
    !writeOff.revokes &&
    short.length > 0 &&
    `单次核销多选一商品要求必选商品的分组未必选，请选择！必选分组如下：${names(short)}`
  );
};

/** The first refusal, in this order. A card for a period has no quantity to check. */
export function writeOffRefusal(writeOff: WriteOff, rules: WriteOffRules): string | null {
  const ofQuantity = [quantityTyped, wholeUsesOfBox, usesFit, moneyForUse, noMoreThanToday];
  const checks = [
    ...(isPeriodCard(writeOff.card) ? [] : ofQuantity),
    technicianChosen,
    boxRefusal,
    chosenHasLeft,
    neededChosen,
  ];
  for (const check of checks) {
    const refusal = check(writeOff, rules);
    if (refusal) return refusal;
  }
  return null;
}

/** The groups from which the customer takes nothing, though she may: the cashier is asked. Empty: there are none. */
export const groupsLeftOut = (writeOff: WriteOff): string =>
  names(groupsOf(writeOff).filter(({ chosen }) => chosen === 0));
