import type { CourierKind } from '@/backend/contract/send-home';
import { change, type Db, insert } from '../database';
import { units } from '../money';

/** Where the shop stands, and the one district to which nobody delivers. */
const OWN_DISTRICT = '330102';
export const UNREACHED_DISTRICT = '330203';

/** By the beginning of the district's code, the nearest first. */
export const FREIGHTS: { area: string; price: number; reason: string }[] = [
  { area: OWN_DISTRICT, price: 0, reason: '本区免运费' },
  { area: '3301', price: units(6), reason: '同城配送' },
  { area: '33', price: units(10), reason: '省内配送' },
  { area: '', price: units(15), reason: '省外配送' },
];

/** So many units or kilograms are one parcel; each further one costs more. */
export const PARCEL_UNITS = 10;
export const PARCEL_WEIGHT = 20;
export const FURTHER_PARCEL = units(2);

/** Couriers who come within the hour stay in the city, and cost twice as much. */
export const HOURLY_AREA = '3301';

export const COURIERS: { kind: CourierKind; code: string; name: string; dockingWay: string }[] = [
  { kind: '1', code: 'anjie', name: '安捷快递', dockingWay: 'hand' },
  { kind: '1', code: 'tongcheng', name: '同城直送', dockingWay: 'system' },
  { kind: '2', code: 'feiteng', name: '飞腾小时达', dockingWay: 'system' },
  { kind: '2', code: 'jisu', name: '极速小时达', dockingWay: 'hand' },
];

/** Hours in which the shop brings goods. Gold members choose among them; others get theirs with the next round. */
export const DELIVERY_HOURS = ['09:00-12:00', '14:00-17:00', '18:00-21:00'];
export const LEVELS_WITH_HOURS = ['2', '3'];

/** The least that a customer must buy to have it delivered. */
export const LEAST_AMOUNT = units(20);

/** A member who has sent back three deliveries. */
export const NOT_DELIVERED_TO = 'm80000003';

const profiles: Record<string, object> = {
  m80000002: {
    provinceNo: '330000',
    cityNo: '330100',
    district: '330105',
    address: '湖墅南路60号5幢1201室',
  },
  // The district and the street are missing.
  m80000001: { provinceNo: '330000', cityNo: '330100' },
};

/** Member, name, mobile, province, city, district, street. */
const addresses: [string, string, string, string, string, string, string][] = [
  ['m80000001', '陈静', '13900000001', '330000', '330100', '330102', '中山中路88号2单元302室'],
  ['m80000002', '刘洋', '13900000002', '330000', '330100', '330106', '文二路391号写字楼B座8层'],
  ['m80000002', '刘建国', '13700000021', '310000', '310100', '310115', '张杨路500弄6号101室'],
  ['m80000002', '周敏', '13700000022', '330000', '330200', UNREACHED_DISTRICT, '中山西路11号'],
  ['m80000011', '林国强', '13700000012', '330000', '330100', '330105', '丰潭路380号3幢602室'],
];

export function addDeliveries(db: Db): void {
  for (const [memberId, profile] of Object.entries(profiles))
    change(db, 'update member set profileJson = ? where id = ?', JSON.stringify(profile), memberId);
  addresses.forEach(([memberId, linkPerson, linkTele, province, city, area, detailAddress], place) => {
    insert(db, 'sendAddress', {
      id: `address-${place + 1}`,
      memberId,
      linkPerson,
      linkTele,
      province,
      city,
      area,
      detailAddress,
    });
  });
}
