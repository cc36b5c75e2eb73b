/** What slips ask of the store and of the login's reference data while their texts are made. */

import type { MethodData } from '@/backend/contract';
import { CARDS, EXCHANGES, GOODS, MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { ask, nodeAjax } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import type { SlipType } from '@/printing/content/slip-kinds';
import { readStoredJson } from './stored-json';

export type MemberBalances = MethodData<typeof MEMBERS, 'queryCardPayWithMbr'>;
type UsedGiftCards = MethodData<typeof CARDS, 'getCurrentUseMsCardLog'>;
export type Points = MethodData<typeof GOODS, 'GetMemberCurPoints'>;

export interface SlipLookups {
  memberBalances(memberId: string): MemberBalances | undefined;
  usedGiftCards(salesNo: string): UsedGiftCards;
  salePoints(salesNo: string, memberId: string, tplType: SlipType): Points | undefined;
  exchangePoints(exchangeNo: string, memberId: string, isReprint: boolean): Points | undefined;
  /** The member of the cashier screen, when it is this one; his paid membership only while it counts. */
  currentMember(memberNo: string): Member | undefined;
  member(memberNo: string): Member | undefined;
  /** Raises for a level that the login's data doesn't know. */
  levelName(levelId: string | undefined): string;
  /** Address of the company logo; empty without one. */
  logoAddress(): string;
}

/** The logo's address is asked for once in a run; everything else for each slip. */
export function newSlipLookups(): SlipLookups {
  const logo = { isKnown: false, address: '' };

  function askForLogo(): void {
    nodeAjax([MEMBERS, 'getCompanyLogo'], {
      needData: true,
      success: (reply) => {
        logo.isKnown = true;
        if (!reply) showBox({ text: '返回数据失败!' });
        else if (reply.info !== 'error') logo.address = reply.data ?? '';
      },
    });
  }

  return {
    memberBalances: (memberId) => ifKnown(() => ask([MEMBERS, 'queryCardPayWithMbr', memberId, true])),
    usedGiftCards: (salesNo) => ifKnown(() => ask([CARDS, 'getCurrentUseMsCardLog', salesNo])) ?? [],
    salePoints: (salesNo, memberId, tplType) =>
      ifKnown(() => ask([GOODS, 'GetMemberCurPoints', salesNo, memberId, 'false', tplType])),
    exchangePoints: (exchangeNo, memberId, isReprint) =>
      ifKnown(() =>
        ask([EXCHANGES, 'getMemberSalesCurPoints', exchangeNo, memberId, isReprint ? 'true' : 'false']),
      ),
    currentMember: (memberNo) => {
      const member = app.msMember;
      if (!member || member.no !== memberNo) return undefined;
      return { ...member, superMemberId: app.superMemberId && member.superMemberId };
    },
    member: (memberNo) => ifKnown(() => ask([MEMBERS, 'queryMsMemberByNo', memberNo])) ?? undefined,
    levelName: (levelId) => {
      const levels = readStoredJson<Record<string, { name: string }>>(localStorage, 'base_msLevl');
      return levels![levelId!]!.name;
    },
    logoAddress: () => {
      if (!logo.isKnown) ifKnown(askForLogo);
      return logo.address;
    },
  };
}

/** A paid sale gets its receipt even when the store can't tell a balance or the points. */
function ifKnown<T>(question: () => T): T | undefined {
  try {
    return question();
  } catch (failure) {
    console.error('[Printer Debug] 小票附加信息查询失败', failure);
    return undefined;
  }
}
