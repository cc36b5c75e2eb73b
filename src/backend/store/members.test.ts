/*
 * Checks how the store keeps members: registering, editing, finding them, binding cards, refunding
 * top-ups and ending an activity for new customers. The tests send forms as a till would and read
 * the result back through other queries. Passwords are encrypted together with the mobile number,
 * so several expectations work out the encrypted text anew for the number that is valid at that
 * point.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { toJson } from '@/backend/contract';
import type { MsMemberRecharge } from '@/backend/contract/account-changes';
import { GLOBAL, JOINT_ACTIVITIES, MEMBERS } from '@/backend/contract/classes';
import type { MemberForm, SentBaby } from '@/backend/contract/ms-member-utils';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { encrypt } from '@/services/people/password-encryption';
import { goodsOf, refusal, sell, useStore } from './testing/own-store';

useStore();

describe('members', () => {
  const MOBILE = '15800000001';
  // Refers to contact, which is declared further down. That works because the form is built only
  // when a test calls this, after the constants are set. Changes come last and replace whole
  // fields, lists included.
  const form = (changes: Partial<MemberForm> = {}): MemberForm => ({
    name: '苏晴',
    alias: '',
    mobile: MOBILE,
    birthday: '1992-02-29',
    exField15: 'gregorian',
    birthdayCalendar: '',
    sex: '2',
    address: '',
    remarks: '',
    webchat: '',
    qq: '',
    email: '',
    provinceNo: '330000',
    cityNo: '330100',
    district: '330102',
    professional: '1',
    hearfrom: '朋友介绍',
    introducer: 'm80000001',
    salesmanId: 'op-2001',
    exField11: '0',
    password: encrypt('2468', MOBILE),
    moreRelation: [contact],
    imgInfoList: ['data:image/png;base64,AA=='],
    ...changes,
  });
  const contact = { checked: true, relation: '1', name: '方俊', mobile: '15800000002', birthday: '' };
  const baby = (seq: string, more: Partial<SentBaby> = {}): SentBaby => ({
    checked: true,
    seq,
    babyName: `宝宝${seq}`,
    babyBirth: '2024-01-01',
    feedingMethod: null,
    babyBirthCalendar: '十一月二十',
    ...more,
  });
  // The gift for registering is asked from the store first and sent back with the form, so each
  // call makes two requests. Defaults are built anew for each call.
  const register = (member = form(), babies = [baby('1')]) => {
    const { reward } = ask([MEMBERS, 'initAddMemberInfo', 'L1'])!;
    return [MEMBERS, 'addNewMsMember', toJson(member), toJson(babies), toJson(reward)] as const;
  };
  // The answer may be nothing, one member or a list. Wrapping and flattening gives a list in each
  // case; nothing becomes an empty one.
  const found = (condition: string) =>
    [ask([MEMBERS, 'queryMsMemberByCondition', condition, false]) ?? []].flat();
  const details = (id: string) => ask([MEMBERS, 'showMsMember', '', id, ''])!;

  // The application object is shared by the tests in this file, so its settings are read again
  // from the store before each of them.
  beforeEach(() => {
    app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
  });

  test('a registration is one member, however often it is sent, with his gifts, contacts and babies', () => {
    // Reads the stock at each call; the count after both registrations must be one lower, not two.
    const bags = () => goodsOf('6999090100018')[0]!.quantity;
    const before = bags();
    const { id } = ask(register())!;
    // The second sending is told apart by its mobile number and refused, so points, ticket and bag
    // are given once.
    expect(refusal(register())).toBe('该手机号码已是会员，请勿重复注册');
    expect(found(MOBILE)).toMatchObject([
      { id, name: '苏晴', password: encrypt('2468', MOBILE), remainPointAmount: 100, ticketCount: 1 },
    ]);
    expect(bags()).toBe(before - 1);
    const { msMember, introducer, msMbmberBaby } = details(id);
    expect(msMember).toMatchObject({ ...form(), salesmanName: '孙丽' });
    expect(introducer?.name).toBe('陈静');
    expect(msMbmberBaby).toMatchObject([{ seq: '1', babyName: '宝宝1' }]);
  });

  test('a registration that fails half way leaves nobody behind', () => {
    // Two babies with the same seq make the form invalid as a whole. The empty search below proves
    // that the member isn't kept without them.
    expect(refusal(register(form(), [baby('1'), baby('1')]))).toBe('宝宝胎次重复');
    expect(found(MOBILE)).toEqual([]);
  });

  test('an edit keeps the old password for a new mobile, or takes a new one as it was typed', () => {
    const { id, no = '' } = ask(register())!;
    // An empty password in the form means that the old one stays. Changes are spread last, so a
    // test can put a newly typed one in its place.
    const edit = (changes: Partial<MemberForm>, babies: SentBaby[] = []) => {
      const member = form({ password: '', needEncryptPwd: true, ...changes });
      expect(ask([MEMBERS, 'updateMsMember', id, no, toJson(member), toJson(babies)])).toEqual({ id });
    };
    const [known] = details(id).msMbmberBaby;
    const [stored] = ask([MEMBERS, 'getMsMemberRelation', id])!;
    const mobile = '15800000009';
    // The stored contact is sent back with a new number, which changes it and adds no second one.
    // The known baby is sent unchecked, which removes it.
    edit({ mobile, moreRelation: [{ ...stored!, mobile: '15800000003' }] }, [
      baby('1', { ...known, checked: false }),
      baby('2'),
    ]);
    expect(found(MOBILE)).toEqual([]);
    // The number is part of the encryption, so keeping the password still means storing it anew
    // for the new number; the old text would no longer fit.
    expect(found(mobile)[0]!.password).toBe(encrypt('2468', mobile));
    expect(ask([MEMBERS, 'getMsMemberLinkman', mobile])).toEqual([
      { id: '15800000003', name: '(配偶)方俊-15800000003' },
    ]);

    edit({ mobile, password: '1357' }, [baby('2')]);
    // Baby 2 was sent again without its stored fields and is still there once.
    expect(details(id).msMbmberBaby.map(({ seq }) => seq)).toEqual(['2']);
    expect(found(mobile)[0]!.password).toBe(encrypt('1357', mobile));
    // Changing only the number re-encrypts the password as well, here the newer 1357.
    const moved = ask([MEMBERS, 'updateMsMobile', id, no, MOBILE])!;
    expect(moved.password).toBe(encrypt('1357', MOBILE));
  });

  // A name may belong to several members, and all of them come back. The percent sign is searched
  // for as a plain character; as a wildcard it would find everybody.
  test.each<[string, string[]]>([
    ['80000002', ['80000002']],
    ['张伟', ['80000003', '80000004']],
    ['345678', ['80000012']],
    ['%', []],
  ])('the text %o finds %o', (condition, numbers) => {
    expect(found(condition).map(({ no }) => no)).toEqual(numbers);
  });

  test('only a dynamic code proves who has it', () => {
    expect(found('345678')[0]!.dtmMember).toBe(true);
    // Found by a mobile number, the flag is absent, not false.
    expect(found('13912345678')[0]!.dtmMember).toBeUndefined();
  });

  test('a card pays from the book to which its member binds it', () => {
    const read = (memberId: string) => [MEMBERS, 'readMemberRfCard', memberId, '0012345678'] as const;
    // Reading an unbound card gives the cardSeq that binding asks for, so the read has to come
    // first.
    const { needBindCard, cardSeq } = ask(read('m80000010'))!;
    expect(needBindCard).toBe('1');
    const bind = (typedNo: string) => [MEMBERS, 'bindMemberRfCard', 'm80000010', typedNo, cardSeq] as const;
    // A wrong number is refused and leaves the card unbound, so the right one still works on the
    // next line.
    expect(refusal(bind('1'))).toBe('卡号与实体卡不符');
    const bound = ask(bind('60000001'))!;
    expect(ask(read('m80000010'))).toMatchObject({ needBindCard: '0', ...bound });
    // Once bound, the card can't be read for another member.
    expect(refusal(read('m80000001'))).toBe('该实体卡已绑定其他会员');
  });

  test('a top-up goes back over several ways, which take what goes out below 0', () => {
    const held = () => ask([MEMBERS, 'queryMsMemberById', 'm80000007'])!.balance;
    const before = held()!;
    // The amount is negative and equals the sum of its ways: -1000000 in cash and -500000 by bank
    // card make -1500000.
    const refund: Partial<MsMemberRecharge> = {
      memberId: 'm80000007',
      id: '',
      rechargeAmount: -1500000,
      payType: toJson({ cash: '-1000000', bankcard: '-500000' }),
    };
    ask([MEMBERS, 'refundForMember', 'refund-1', toJson(refund as MsMemberRecharge)]);
    expect(held()).toBe(before - 1500000);
  });

  test('an activity for new customers ends with their first purchase', () => {
    const [goods] = goodsOf('6999030100030');
    const lines = [{ ...goods!, salesNumber: 1, dealPrice: 348000, totalPrice: 348000 }];
    // A function, so that the same question can be asked before and after the purchase.
    const activity = () => ask([JOINT_ACTIVITIES, 'checkGoodsMemberJoint', 'm80000001', toJson(lines[0]!)]);
    expect(Object.keys(ask([JOINT_ACTIVITIES, 'pullStoreMemberJointData'])!)).toEqual([goods!.barCode]);
    expect(activity()?.goodsName).toBe(goods!.goodsName);
    sell({ info: { memberId: 'm80000001', realPay: 348000 }, lines });
    // The activity was offered to this member before the sale; one purchase is enough to end it
    // for him.
    expect(activity()).toBeUndefined();
  });
});
