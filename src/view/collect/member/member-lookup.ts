/** The member of the sale is looked for by what was typed or scanned into one of his fields. */
import { app } from '@/core/application';
import { refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { painted } from '@/core/screen/painted';
import { lateCodes, scannedCode } from '@/core/screen/scans';
import { setting } from '@/core/settings';
import { ToCDB } from '@/services/goods/codes';
import { asServed, newMemberships, provesAtLookup, setMsMember } from '@/services/people/current-member';
import {
  frozenInList,
  type MemberFound,
  type MemberSearch,
  searchMember,
} from '@/view/members/member-search';
import { offerRegistration } from '@/view/members/offer-registration';
import { lookUp, lookUpAgain } from '@/view/members/store-members';
import type { Cashier } from '../cashier';
import { isForCart } from '../goods/find-goods';
import { joinedCode } from '../goods/scanned-code';
import { type Member, type Sale, sellsGoods } from '../sale-state';
import { addPotentialMember, newMsMemberAdd } from './member-account';
import {
  mayBuyGoods,
  mayChangeMember,
  notSoldTo,
  orderOfOther,
  servedOrder,
  takeMemberOff,
} from './serve-member';

/**
 * Enter in a member field; an emptied one takes him off. True: the sale has its member by that alone. False: it hasn't, or
 * there were several to choose from. `goesOn`: something waits for him, to which all belongs that is pressed meanwhile.
 * `behind`: scanned behind what was typed. Another member's card takes its place there, anything else is for the cart.
 */
export async function queryMsMember(
  cashier: Cashier,
  typed: string,
  { goesOn = false, behind = '' } = {},
): Promise<boolean> {
  if (!behind) return find(cashier, typed, goesOn, scannedCode());
  if (isMembersCard(behind)) return find(cashier, behind, goesOn, behind);
  const isServed = await find(cashier, typed, goesOn);
  lateCodes.push(behind);
  return isServed;
}

export function isMembersCard(code: string): boolean {
  if (isForCart(code)) return false;
  const answer = lookUp(code);
  return answer.end === 'done' && [answer.data ?? []].flat().length > 0;
}

async function find(
  { sale, screen }: Cashier,
  typed: string,
  goesOn: boolean,
  scanned = '',
): Promise<boolean> {
  const text = ToCDB(joinedCode(typed.trim(), scanned));
  const { memberSearch } = screen;
  if (!text && app.msMember && sellsGoods(sale)) return takeMemberOff(sale);
  if (!text) warn('数据不能为空');
  if (!text || memberSearch.text || !(servedOrder(sale) || (await mayChangeMember(sale)))) return false;
  Object.assign(memberSearch, { text, at: performance.now() });
  // The store may have to ask the back office first, and the page stands still meanwhile.
  if (!goesOn) await painted();
  const answered = () => {
    memberSearch.text = '';
  };
  const found = await searchMember(searchFor(sale, answered), text);
  // Goods that were scanned into the member field: whoever is served stays.
  if (found.end === 'nobody' && scanned && isForCart(scanned)) {
    lateCodes.push(scanned);
    return true;
  }
  serve(sale, found, text);
  return found.end === 'found' && !found.isChosen;
}

/** The customer of the last sale, who was known a moment ago: nobody asks him for a proof. */
export async function serveAgain({ sale }: Cashier, mobile: string): Promise<void> {
  serve(sale, await searchMember({ ...searchFor(sale), needsProof: undefined }, mobile), mobile);
}

/**
 * The member has bought a paid membership on another screen: it counts as soon as he is found and has proved himself,
 * where the shop wants that. Until then he is served as before, and asked for at each return to his goods.
 */
export async function takeNewMembership(sale: Sale): Promise<void> {
  const { msMember: served, isCheckedByQryMode: wasProved } = app;
  if (!served || !newMemberships.has(served.id)) newMemberships.clear();
  else if (!sale.stage) {
    const answer = lookUp(served.id);
    if (answer.end !== 'done' || !answer.data) {
      const reason = refusalIn(answer) ?? '没有查找到数据';
      warn(`${reason}：新购的付费会员还未生效，商品仍按原来的价格。下次回到收银台时再次核对。`, {
        kind: 'error',
      });
      return;
    }
    const search = {
      ...searchFor(sale),
      ask: () => answer,
      needsProof: (member: Member) => !wasProved && provesAtLookup(member),
    };
    const { member, proof } = await searchMember(search, served.id);
    if (!member || app.msMember?.id !== member.id) return;
    newMemberships.clear();
    const proved = wasProved || proof === 'proved';
    // What was agreed on for a fetched order may be less than what the membership asks.
    setMsMember(asServed(member, proved), { proved, keepsPrices: servedOrder(sale) !== null });
  }
}

function serve(sale: Sale, found: MemberFound, text: string): void {
  if (!servedOrder(sale)) {
    if (found.member) newMemberships.clear();
    setMsMember(found.member, { proved: found.proof === 'proved' });
  }
  if (found.end === 'nobody') registerCustomer(sale, text, found);
}

const searchFor = (sale: Sale, answered = () => {}): MemberSearch => ({
  ask(text) {
    const answer = lookUp(text);
    answered();
    return answer;
  },
  askAgain: lookUpAgain,
  refusal: (member, isChosen) =>
    frozenInList(member, isChosen) ?? (mayBuyGoods(sale, member) ? orderOfOther(sale, member) : notSoldTo),
  needsProof: (member) => !servedOrder(sale) && provesAtLookup(member),
});

function registerCustomer(sale: Sale, text: string, { isNoneListed }: MemberFound): void {
  const mayBePotential = sale.mode === 'service' && setting('potentialMember') && !isNoneListed;
  if (mayBePotential && /^\d{11}$/.test(text)) addPotentialMember(text);
  else offerRegistration(text, '未找到该会员信息！', () => newMsMemberAdd(sale, text));
}
