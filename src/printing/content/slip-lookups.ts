/** What slips ask of the store and of the login's reference data while their texts are made. */

import type { ClassName, MethodData, MethodName } from '@/backend/contract';
import { CARDS, EXCHANGES, GOODS, MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { type BackendCall, type BackendReply, nodeAjax } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { readStoredJson } from '@/core/stored-json';
import type { SlipType } from '@/printing/content/slip-kinds';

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

/** What the store has told, or not, since the press that prints. */
interface Press {
  answers: Map<string, unknown>;
  /** A question had no answer: the cashier waits for no other. */
  isSilent: boolean;
}

/** The logo's address is asked for once in a run; everything else once for all slips and copies of a press. */
export function newSlipLookups(): SlipLookups {
  const logo = { isKnown: false, address: '' };
  let press: Press | null = null;

  function thisPress(): Press {
    if (press) return press;
    setTimeout(() => {
      press = null;
    });
    press = { answers: new Map(), isSilent: false };
    return press;
  }

  /** A paid sale gets its receipt even when the store can't tell a balance or the points. */
  function unreachable(failure: unknown): void {
    thisPress().isSilent = true;
    console.error('[Printer Debug] 小票附加信息查询失败', failure);
  }

  /** Undefined: the store doesn't say. */
  function told<C extends ClassName, M extends MethodName<C>>(
    call: BackendCall<C, M>,
  ): NonNullable<MethodData<C, M>> | undefined {
    const { answers, isSilent } = thisPress();
    const question = JSON.stringify(call);
    if (!isSilent && !answers.has(question)) {
      const success = (reply: BackendReply<MethodData<C, M> | null>) => {
        if (reply) answers.set(question, reply.data ?? undefined);
        else unreachable(question);
      };
      nodeAjax(call, { success, unreachable });
    }
    return answers.get(question) as NonNullable<MethodData<C, M>> | undefined;
  }

  function askForLogo(): void {
    nodeAjax([MEMBERS, 'getCompanyLogo'], {
      needData: true,
      success: (reply) => {
        logo.isKnown = true;
        if (!reply) showBox({ text: '返回数据失败!' });
        else if (reply.info !== 'error') logo.address = reply.data ?? '';
      },
      unreachable,
    });
  }

  return {
    memberBalances: (memberId) => told([MEMBERS, 'queryCardPayWithMbr', memberId, true]),
    usedGiftCards: (salesNo) => told([CARDS, 'getCurrentUseMsCardLog', salesNo]) ?? [],
    salePoints: (salesNo, memberId, tplType) =>
      told([GOODS, 'GetMemberCurPoints', salesNo, memberId, 'false', tplType]),
    exchangePoints: (exchangeNo, memberId, isReprint) =>
      told([EXCHANGES, 'getMemberSalesCurPoints', exchangeNo, memberId, isReprint ? 'true' : 'false']),
    currentMember: (memberNo) => {
      const member = app.msMember;
      if (!member || member.no !== memberNo) return undefined;
      return { ...member, superMemberId: app.superMemberId && member.superMemberId };
    },
    member: (memberNo) => told([MEMBERS, 'queryMsMemberByNo', memberNo]),
    levelName: (levelId) => {
      const levels = readStoredJson<Record<string, { name: string }>>(localStorage, 'base_msLevl');
      return levels![levelId!]!.name;
    },
    logoAddress: () => {
      if (!logo.isKnown && !thisPress().isSilent) askForLogo();
      return logo.address;
    },
  };
}
