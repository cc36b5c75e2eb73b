/**
 * The customer of a screen is found the same way everywhere: typed or scanned, chosen among several, proved where the
 * shop wants that. A screen says what happens when he changes; `ServedMember.vue` is his field.
 */
import { onMounted, ref, shallowReactive } from 'vue';
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { atRest } from '@/core/screen/at-rest';
import { isFigure, isMarked, markSearched } from '@/core/screen/focus';
import type { KeyName } from '@/core/screen/key-names';
import { listenToKeys } from '@/core/screen/keys';
import { warn } from '@/core/screen/message-boxes';
import { keepForCart, scannedCode, untypeScan } from '@/core/screen/scans';
import { takeStruck } from '@/core/screen/typed-ahead';
import { isCovered } from '@/core/screen/uncovered';
import { msMemberCreditRemind } from '@/global/credit-reminder';
import { ToCDB } from '@/services/goods/codes';
import { queryMsMemberById, renewMsMember, setMsMember } from '@/services/people/current-member';
import type { RecordFilter, RecordList } from '@/view/records/record-list';
import { frozenInList, type MemberSearch, searchMember } from './member-search';

/**
 * By default the store is asked for the member without the back office, and he needn't prove himself. Without an
 * answer, or when he isn't taken, the customer before him stays.
 */
interface MemberService extends Partial<MemberSearch> {
  /** Another customer is served now, or nobody. */
  changed(member: Member | null): unknown;
  /** The key that leads to his field, where it isn't F4. */
  key?: KeyName;
  /** That key also takes the present customer off. */
  keyTakesOff?: true;
  /** He is the till's member, whom other screens serve too. Without it the screen has one of its own. */
  isTills?: true;
  /** What is told when nothing was typed. */
  missing?: string;
  /** The records that the screen lists. A code scanned into their filter names one of them, or the next customer. */
  records?(): Listed | null;
  /**
   * Nobody was found: returns what the cashier is told, and nobody is served any more. Null where the screen has seen
   * to it itself.
   */
  nobody?(text: string, how: NobodyFound): string | null;
}

export type Listed = Pick<RecordList<object, unknown, RecordFilter>, 'holds' | 'find'>;

interface NobodyFound {
  /** The store has answered with an empty list. */
  isNoneListed: boolean;
  /** The code was scanned beside his field, and may be something else. */
  isBeside: boolean;
}

/** What `ServedMember.vue` lends. */
interface Field {
  select(): void;
  find(): Promise<void>;
  findTyped(): Promise<void> | null;
  typeOn(text: string): Promise<void>;
  has(target: EventTarget | null): boolean;
  /** The field holds something other than the member who is shown. */
  holdsOther(): boolean;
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

  /** Takes over a newer record of the member, or a member who came with another answer. `changed` isn't called. */
  function renew(record: Member | null): void {
    if (!isTills) holder.msMember = record;
    else if (record) renewMsMember(record);
    else setMsMember(null);
  }

  /**
   * False: no member is served, or the store didn't answer, and what was typed can be mended. `orElse` gets a text that
   * is no member's, and the customer before stays.
   */
  async function search(
    typed: string,
    isBeside = false,
    orElse?: (text: string) => unknown,
  ): Promise<boolean> {
    const text = ToCDB(typed).trim();
    if (!text) warn(service.missing ?? '请输入会员信息');
    if (!text || isSearching.value) return false;
    const before = holder.msMember;
    isSearching.value = true;
    try {
      const found = await searchMember({ ask: lookUpHere, refusal: frozenInList, ...service }, text);
      const { end, member, proof, isNoneListed = false } = found;
      if (member) serve(member, proof === 'proved');
      else if (end === 'nobody' && orElse) {
        if (before && !holder.msMember) serve(before);
        orElse(text);
      } else if (end === 'nobody') tellNobody(text, { isNoneListed, isBeside });
      return end !== 'failed' && holder.msMember !== null;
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

  /** A card that was scanned behind what was typed takes its place. What is no member's waits, or the cashier hears of it. */
  async function searchBoth(typed: string, behind: string): Promise<boolean> {
    let isCard = true;
    const found = await search(behind, true, () => {
      isCard = false;
    });
    if (isCard) return found;
    const isFound = await search(typed);
    keepForCart(behind);
    return isFound;
  }

  /** True: another member is typed than the one who is served. He is looked for, and nothing else is done. */
  function findOther(): boolean {
    const isOther = field?.holdsOther() === true;
    if (isOther) field?.find();
    return isOther;
  }

  /**
   * For a screen that has looked up something else: the customer may have been typed meanwhile, and is meant instead of
   * the one before. False: he wasn't.
   */
  async function findStruck(): Promise<boolean> {
    const typed = takeStruck(key, !holder.msMember);
    if (!typed) return false;
    await field?.typeOn(typed.text);
    if (typed.isEntered) await field?.find();
    return true;
  }

  const select = () => field?.select();
  // A screen that begins elsewhere moves the cursor after that.
  onMounted(select);
  function pressKey(): void {
    if (service.keyTakesOff) serve(null);
    select();
  }
  listenToKeys({
    place: 'part',
    keys: { [key]: pressKey },
    scan(code, { target }) {
      const isBusy = isSearching.value;
      const isTyped = isForTexts(target) && !isBusy;
      const records = isTyped ? service.records?.() : null;
      if (isTyped && field?.has(target)) field.find();
      // Other fields, such as those for guides, read a scanned code themselves.
      else if (isTyped && !records) return false;
      // An open question or search is about the present customer: the code waits, or the cashier hears of it.
      else if (isCovered.value || isBusy) keepForCart(code);
      else {
        untypeScan();
        const findRecord = (text: string) => {
          records!.find(text);
          markSearched();
        };
        if (records?.holds(code)) findRecord(code);
        else search(code, true, records ? findRecord : undefined);
      }
      return true;
    },
  });

  return {
    get member() {
      return holder.msMember;
    },
    keyCap: key.toUpperCase(),
    serve,
    search: (text: string, behind = '') => (behind ? searchBoth(text, behind) : search(text)),
    /** A code that was scanned elsewhere may be his, or something else. */
    searchOr: (code: string, orElse: (code: string) => unknown) => search(code, true, orElse),
    select,
    pressKey,
    pressKeyCap: () => field?.findTyped() ?? pressKey(),
    findOther,
    findStruck,
    renew,
    /** Reads the member's record anew; without an answer he stays as he was. */
    readAnew(): void {
      const record = holder.msMember && queryMsMemberById(holder.msMember.id);
      if (record) renew(record);
    },
    /** Takes over the cashier screen's customer; where the store doesn't answer, with his record from there. */
    takeFromTill(): void {
      if (app.msMember) serve(queryMsMemberById(app.msMember.id) ?? app.msMember);
    },
    /** Reminds the cashier of what the member owes, once nobody types, and if member and screen are still there. */
    async remindOfCredit(goesOn?: string): Promise<void> {
      const member = holder.msMember;
      await atRest();
      if (member && field && holder.msMember?.id === member.id) await msMemberCreditRemind(member, goesOn);
    },
    /** For Enter and other keys that run `act` for the member: one typed but not found yet is looked for first. */
    orFind:
      (act: () => unknown) =>
      (event?: Event): boolean => {
        if ((event?.target as Element | undefined)?.tagName === 'BUTTON') return false;
        // What was scanned into another field confirms nothing.
        if (event && scannedCode()) return true;
        // His own number typed once more only finds him again.
        const isTyped = event && field?.has(event.target) && !isMarked(event.target as HTMLInputElement);
        if (!holder.msMember || isTyped) field?.find();
        else if (!findOther()) act();
        return true;
      },
    lend(lent: Field | null): void {
      field = lent;
    },
  };
}

/** A tick box or a choice has no caret, and no code is a quantity, an amount or a day. */
const isForTexts = (target: EventTarget | null): boolean =>
  target instanceof HTMLInputElement && target.selectionStart !== null && !isFigure(target);

const lookUpHere: MemberSearch['ask'] = (text) =>
  answerTo([MEMBERS, 'queryMsMemberByCondition', text, false]);
