/** The member of the sale is looked for by what was typed or scanned into one of his fields. */
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { painted } from '@/core/screen/painted';
import { lateCodes, scannedCode } from '@/core/screen/scans';
import { functionOf } from '@/core/screen/shortcuts';
import { setting } from '@/core/settings';
import { runWithRight } from '@/global/authorisation';
import { isBarred } from '@/global/quick-keys';
import { shortened, ToCDB } from '@/services/goods/codes';
import { setMsMember } from '@/services/people/current-member';
import { type MemberSearch, searchMember } from '@/view/members/member-search';
import { lookUp, MEMBERS } from '@/view/members/store-members';
import type { Cashier } from '../cashier';
import { isForCart } from '../goods/find-goods';
import { joinedCode } from '../goods/scanned-code';
import { type Sale, sellsGoods } from '../sale-state';
import { addPotentialMember, newMsMemberAdd } from './member-account';
import { mayBuyGoods, mayChangeMember, notSoldTo, takeMemberOff } from './serve-member';

/** Enter in a member field; an emptied one takes him off. */
export async function queryMsMember({ sale, screen }: Cashier, typed: string): Promise<void> {
  const scanned = scannedCode();
  const text = ToCDB(joinedCode(typed.trim(), scanned));
  const { memberSearch } = screen;
  if (!text && app.msMember && sellsGoods(sale)) await takeMemberOff(sale);
  else if (!text) showBox({ title: '操作提示', text: '数据不能为空', kind: 'warning' });
  else if (!memberSearch.text && (await mayChangeMember(sale))) {
    Object.assign(memberSearch, { text, at: performance.now() });
    // The store may have to ask the back office first, and the page stands still meanwhile.
    await painted();
    const answered = () => {
      memberSearch.text = '';
    };
    await searchMember(searchFor(sale, scanned, answered), text);
  }
}

/** The customer of the last sale, who was known a moment ago: nobody asks him for a proof. */
export const serveAgain = ({ sale }: Cashier, mobile: string): Promise<void> =>
  searchMember({ ...searchFor(sale, '', () => {}), asksProof: false }, mobile);

function searchFor(sale: Sale, scanned: string, answered: () => void): MemberSearch {
  return {
    ask(text) {
      // What the till knows of its own member is enough to find him once more.
      const answer =
        text === app.msMember?.mobile
          ? answerTo([MEMBERS, 'queryMsMemberByCondition', text, setting('posSalesMemberCheck')])
          : lookUp(text);
      answered();
      return answer;
    },
    refusal: (member) => (mayBuyGoods(sale, member) ? null : notSoldTo),
    asksProof: true,
    nobody(text) {
      // Goods that were scanned into the member field: whoever is served stays.
      if (scanned && isForCart(scanned)) lateCodes.push(scanned);
      else {
        setMsMember(null);
        offerRegistration(sale, text);
      }
    },
    taken: (member, proof) => setMsMember(member, { proved: proof === 'proved' }),
  };
}

async function offerRegistration(sale: Sale, text: string): Promise<void> {
  if (sale.mode === 'service' && setting('potentialMember') && /^\d{11}$/.test(text)) {
    await addPotentialMember(text);
    return;
  }
  const told = { title: '操作提示', kind: 'warning' } as const;
  const sought = shortened(text, 30);
  const { entry } = functionOf('newMsMemberAdd');
  if (!app.usableTokenList.includes(entry.name) || isBarred(entry)) {
    showBox({ ...told, text: `未找到该会员信息！\n${sought}` });
    return;
  }
  const offer = { confirm: '新增会员', cancel: '取消' };
  const adds = await agreesTo({ ...told, ...offer, text: `未找到会员信息！\n${sought}` });
  if (adds) runWithRight(entry.name, () => newMsMemberAdd(sale, text));
}
