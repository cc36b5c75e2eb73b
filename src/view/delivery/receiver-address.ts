/** Who gets the goods: the checks of a typed address, and the address as one text. */
import type { Member } from '@/backend/contract/member';
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type { Receiver, SendAddress } from '@/backend/contract/send-home';
import { areaTree } from '@/services/places/areas';
import { testInput } from '@/services/validation-rules';

/** An address as it is typed. */
export interface AddressForm {
  /** The entry of the address book that is changed; empty for a new one. */
  sendAddressId: string;
  linkPerson: string;
  linkTele: string;
  provinceNo: string;
  cityNo: string;
  district: string;
  detailSendAddress: string;
}

export const newAddressForm = (): AddressForm => ({
  sendAddressId: '',
  linkPerson: '',
  linkTele: '',
  provinceNo: '',
  cityNo: '',
  district: '',
  detailSendAddress: '',
});

export const formOf = (entry: SendAddress): AddressForm => ({
  sendAddressId: entry.id,
  linkPerson: entry.linkPerson,
  linkTele: entry.linkTele,
  provinceNo: entry.province,
  cityNo: entry.city,
  district: entry.area,
  detailSendAddress: entry.detailAddress,
});

const longestStreet = 200;

export const wrongMobile = '联系人电话格式错误';

/** The first thing that is missing or wrong; a street that is too long can be used, but not saved. */
export function addressRefusal(form: AddressForm, saves: boolean): string | null {
  const { linkPerson, linkTele, district, detailSendAddress } = form;
  if (!linkPerson.trim()) return '请先填写联系人';
  if (!linkTele.trim()) return '请先填写联系人电话';
  if (testInput(linkTele, ['mobile']).$error) return wrongMobile;
  if (!district) return '收货地址需要选择省市区';
  if (!detailSendAddress.trim()) return '请填写详细收货地址';
  return saves && detailSendAddress.length > longestStreet ? '详细收货地址信息过长' : null;
}

type Place = Pick<Receiver, 'province' | 'city' | 'district' | 'detailAddress'>;

/** The names of the areas and the street without anything between; below an unknown area nothing has a name. */
function wholeAddress({ province, city, district, detailAddress }: Place): string {
  const inProvince = areaTree()[province];
  const inCity = inProvince?.citylist[city];
  const names = [inProvince, inCity, inCity?.arealist[district]].map((area) => area?.name ?? '');
  return names.join('') + detailAddress;
}

const withWhole = (receiver: Omit<Receiver, 'wholeAdress'>): Receiver => ({
  ...receiver,
  wholeAdress: wholeAddress(receiver),
});

export const receiverOfForm = (form: AddressForm): Receiver =>
  withWhole({
    linkPerson: form.linkPerson,
    linkTele: form.linkTele,
    province: form.provinceNo,
    city: form.cityNo,
    district: form.district,
    detailAddress: form.detailSendAddress,
  });

export const receiverOfEntry = ({ id, area, ...entry }: SendAddress): Receiver => ({
  ...entry,
  district: area,
});

/** To whom a stored delivery goes. */
export const receiverOfBill = (bill: Omit<SendGoodsOrder, 'id'>): Receiver => ({
  linkPerson: bill.receivePersonName ?? '',
  linkTele: bill.receivePersonMoblie ?? '',
  province: bill.province ?? '',
  city: bill.city ?? '',
  district: bill.area ?? '',
  detailAddress: bill.detailAddress ?? '',
  wholeAdress: bill.wholeAdress ?? '',
});

/** The member himself; without all parts of his address there is none. */
export function receiverOfMember(member: Member | null): Receiver {
  const { provinceNo: province, cityNo: city, district, address: detailAddress } = member ?? {};
  const person = { linkPerson: member?.name ?? '', linkTele: member?.mobile ?? '' };
  if (province && city && district && detailAddress)
    return withWhole({ ...person, province, city, district, detailAddress });
  return { ...person, province: '', city: '', district: '', detailAddress: '', wholeAdress: '' };
}
