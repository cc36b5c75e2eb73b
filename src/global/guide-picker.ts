/** A guide is named or chosen for any screen, and gives his password where the shop wants it. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { showBox, warn } from '@/core/screen/message-boxes';
import {
  type GuideQuery,
  type GuideRange,
  type GuideRecord,
  type GuideType,
  getGuide,
  needsGuidePassword,
} from '@/services/people/guides';
import { frameDialog } from './frame-dialog';

export interface WantedGuide {
  type: GuideType;
  /** The goods that he is to be credited with. */
  lines?: Pick<SalesGoodsLine, 'goodsId' | 'barCode'>[];
  /** His number, or a part of his name. Without it all are offered. */
  text?: string;
  /** He is only looked for, and credited with nothing: nobody asks for his password. */
  isLookedUp?: boolean;
  /** For a return the shop may want his password where a sale does without. */
  returns?: boolean;
  /** The cashier may choose that nobody is credited. */
  isOptional?: boolean;
  /**
   * He is lacking where the cashier wanted something else, and the list opens by itself: an Enter that was meant for that
   * credits nobody.
   */
  isMissing?: boolean;
  /** Guides of other shops can be taken too: the dialog begins with this shop's, and leads to them all. */
  ofAllShops?: boolean;
  /** Asks the store for the people to choose from, where they aren't the usual guides. */
  ask?(range: GuideRange): GuideRecord[] | undefined;
  /** The dialog's name and title, where he is wanted for something else than selling. */
  dialog?: { name: string; title: string };
  /** Why a guide can't be taken; an empty text leaves him out without a word. Null: he can. */
  refuses?(guide: GuideRecord): string | null;
}

export interface GuideQuestion {
  wanted: WantedGuide;
  /** The guide who is credited so far; he can be taken off. */
  chosen: GuideRecord | null;
  guides: GuideRecord[];
  range: GuideRange;
}

export const {
  asked: askedGuide,
  ask,
  end: endGuideQuestion,
} = frameDialog<GuideQuestion, GuideRecord | null | undefined>(undefined);

/**
 * A single match is taken at once, but for a recommending guide. A guide who was chosen before stays until another
 * takes his place, or he is taken off. Null: nobody is chosen.
 */
export async function pickGuide(
  wanted: WantedGuide,
  chosen: GuideRecord | null = null,
): Promise<GuideRecord | null> {
  // A guide who is named may be of any shop.
  const range = wanted.ofAllShops && wanted.text ? 'all' : 'shop';
  const question = { wanted, chosen, range, guides: findGuides(wanted, wanted.text, range) } as const;
  const only = onlyMatch(question);
  if (question.guides.length === 0 || (only && !needsPassword(wanted))) return only ?? chosen;
  const answer = await ask(question);
  return answer === undefined ? chosen : answer;
}

/** Undefined: the cashier has closed the dialog, and gives up what he wanted a guide for. Null: nobody is credited. */
export function pickGuideOrNone(chosen: GuideRecord | null): Promise<GuideRecord | null | undefined> {
  const wanted = { type: 'shop', isOptional: true, isMissing: true } as const;
  const guides = findGuides(wanted);
  return guides.length > 0 ? ask({ wanted, chosen, guides, range: 'shop' }) : Promise.resolve(null);
}

/** The only guide found, unless the cashier may look further or take off the one who was chosen before. */
export function onlyMatch({ wanted, chosen, guides, range }: GuideQuestion): GuideRecord | null {
  const isLeftToChoose =
    chosen || wanted.isOptional || wanted.type === 'recommended' || (wanted.ofAllShops && range === 'shop');
  return (guides.length === 1 && !isLeftToChoose && guides[0]) || null;
}

export const needsPassword = ({ returns = false, isLookedUp }: WantedGuide): boolean =>
  !isLookedUp && needsGuidePassword(returns);

/** The guides who may be taken. When there is none, the cashier has been told why. */
export function findGuides(wanted: WantedGuide, text?: string, range: GuideRange = 'shop'): GuideRecord[] {
  const { lines = [], isLookedUp, refuses } = wanted;
  const goods = unique(lines, ({ goodsId }) => goodsId);
  /** The call itself tells the cashier when nobody may sell these goods. */
  const alert = text === undefined && goods.length > 0;
  const found = askFor(wanted, { type: wanted.type, goodsInfoList: goods, guideNo: text, alert }, range);
  if (found === null) showBox({ text: '没有找到营业员' });
  if (!found) return [];
  const guides = unique(found, ({ id }) => id).filter((guide) => (refuses?.(guide) ?? null) === null);
  const refusal = guides.length === 0 && found.map((guide) => refuses?.(guide)).find(Boolean);
  if (refusal) showBox({ text: refusal });
  else if (guides.length === 0 && !alert) {
    const unknown = isLookedUp ? '没有查找到数据' : '未查询到导购信息';
    warn(text ? unknown : '该门店没有配置导购员,请配置');
  }
  return guides;
}

/** Where the store sends all guides of a shop, or of all shops, the typed text is looked for among them here. */
function askFor(
  { ask, ofAllShops }: WantedGuide,
  query: GuideQuery,
  range: GuideRange,
): GuideRecord[] | null | undefined {
  const failed = (reason: string) => warn(reason, { kind: 'error' });
  if (!ask && !ofAllShops) return getGuide({ ...query, failed });
  const { guideNo: text = '' } = query;
  const all = ask ? ask(range) : getGuide({ ...query, failed, guiderType: range });
  return all?.filter(({ no, name }) => no === text || name.includes(text));
}

/** The first record of each key. */
const unique = <T>(records: readonly T[], key: (record: T) => unknown): T[] =>
  records.filter((record, place) => records.findIndex((other) => key(other) === key(record)) === place);
