/**
 * The customer of a screen is found the same way everywhere: typed or scanned, chosen among several, proved where the
 * shop wants that. A screen says what happens when he changes; `ServedMember.vue` is his field.
 */
import { onBeforeUnmount, ref, shallowReactive } from 'vue';
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { isField } from '@/core/screen/focus';
import { type KeyName, listenToKeys } from '@/core/screen/keys';
import { takeLateCodes } from '@/core/screen/late-codes';
import { warn } from '@/core/screen/message-boxes';
import { untypeScan } from '@/core/screen/scans';
import { ToCDB } from '@/services/goods/codes';
import { queryMsMemberById, renewMsMember, setMsMember } from '@/services/people/current-member';
import { frozenInList, type MemberSearch, searchMember } from './member-search';

/** Where it says nothing of the search, the store is asked for him without the back office, and nobody proves himself. */
export interface MemberService extends Partial<MemberSearch> {
  /** Another one is served now, or nobody. */
  changed(member: Member | null): unknown;
  /** The key that leads to his field, where it isn't F4. */
  key?: KeyName;
  /** He is the till's member, whom other screens serve too. Without it the screen has one of its own. */
  isTills?: true;
  /** What is told when nothing was typed. */
  missing?: string;
  /**
   * Nobody answers to the text: what is told then, and nobody is served any more. Null where the screen has seen to it
   * itself.
   */
  nobody?(text: string, how: NobodyFound): string | null;
  /** Without an answer nobody is served. Else whoever was there stays. */
  forgetsUnanswered?: true;
}

interface NobodyFound {
  /** The store has said so by an empty list. */
  isNoneListed: boolean;
  /** The code was scanned beside his field, and may be something else. */
  isBeside: boolean;
}

/** What `ServedMember.vue` lends. */
interface Field {
  select(): void;
  find(): Promise<void>;
  /** Something stands there that nobody has looked for yet. */
  isUnsought(): boolean;
}

export type ServedMember = ReturnType<typeof serveMember>;

export function serveMember(service: MemberService) {
  const { key = 'f4', isTills } = service;
  const holder = isTills ? app : shallowReactive<{ msMember: Member | null }>({ msMember: null });
  const isSearching = ref(false);
  let field: Field | null = null;

  function serve(member: Member | null, proved = false): void {
    if (isTills) setMsMember(member, { proved });
    else holder.msMember = member;
    service.changed(member);
  }

  /** False: he wasn't found, and what was typed can be mended. */
  async function search(typed: string, isBeside = false): Promise<boolean> {
    const text = ToCDB(typed).trim();
    if (!text) warn(service.missing ?? '请输入会员信息');
    if (!text || isSearching.value) return false;
    isSearching.value = true;
    try {
      const found = await searchMember({ ask: lookUpHere, refusal: frozenInList, ...service }, text);
      if (found.member) serve(found.member, found.proof === 'proved');
      else if (found.end === 'nobody')
        tellNobody(text, { isNoneListed: found.isNoneListed === true, isBeside });
      else if (found.end === 'failed' && service.forgetsUnanswered) serve(null);
      return found.member !== null;
    } finally {
      isSearching.value = false;
    }
  }

  function tellNobody(text: string, how: NobodyFound): void {
    const told = service.nobody ? service.nobody(text, how) : '没有查找到会员信息';
    if (told === null) return;
    serve(null);
    warn(told);
  }

  /** A card that is scanned over a dialog, or while another is looked for, follows in its turn. */
  const takeCard = takeLateCodes(
    (code) => search(code, true),
    () => isSearching.value,
  );

  const select = () => field?.select();
  onBeforeUnmount(
    listenToKeys({
      place: 'global',
      keys: { [key]: select },
      scan(code, { target }) {
        // Each field reads what stands in it whole.
        if (isField(target as Element) && !isSearching.value) return false;
        untypeScan();
        takeCard(code);
        return true;
      },
    }),
  );

  return {
    get member() {
      return holder.msMember;
    },
    keyCap: key.toUpperCase(),
    serve,
    search: (text: string) => search(text),
    select,
    /** A newer record of the same member. */
    renew(record: Member): void {
      if (isTills) renewMsMember(record);
      else holder.msMember = record;
    },
    /** The cashier screen's customer comes along, and stays who he is there while the store doesn't tell more. */
    takeFromTill(): void {
      if (app.msMember) serve(queryMsMemberById(app.msMember.id) ?? app.msMember);
    },
    /** For the screen's Enter: whoever is typed is looked for first, and once he is there `act` goes on with him. */
    orFind:
      (act: () => unknown) =>
      ({ target }: Event): boolean => {
        if ((target as Element).tagName === 'BUTTON') return false;
        if (!holder.msMember || field?.isUnsought()) field?.find();
        else act();
        return true;
      },
    lend(lent: Field | null): void {
      field = lent;
    },
  };
}

const lookUpHere: MemberSearch['ask'] = (text) =>
  answerTo([MEMBERS, 'queryMsMemberByCondition', text, false]);
