/** Provinces, cities and districts for addresses: asked for once in a session, and read by every screen that names them. */
import { GLOBAL } from '@/backend/contract/classes';
import type { Area } from '@/backend/contract/global';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { saveData } from '@/core/stored-records';

type City = Area & { arealist: Record<string, Area> };
type Province = Area & { citylist: Record<string, City> };

/** By code, from the province down to the district. */
type AreaTree = Record<string, Province>;

/** The codes of an address. */
export interface ChosenArea {
  provinceNo: string;
  cityNo: string;
  district: string;
}

const treeName = 'base_area_data';

/** Empty while the store can't be asked; the next address asks again. */
export function areaTree(): AreaTree {
  const stored = sessionStorage.getItem(treeName);
  if (stored) return JSON.parse(stored);
  const areas = ask([GLOBAL, 'getAreaInfo'], {
    alert: true,
    unreachable: (failure) => console.error('getAreaInfo', failure),
  });
  if (!areas) return {};
  const data = treeOf(areas);
  saveData({ name: treeName, data });
  return data;
}

/** Each parent has to stand before its children; an area without its parent is left out. */
export function treeOf(areas: readonly Area[]): AreaTree {
  const tree: AreaTree = {};
  for (const area of areas) {
    if (area.type === '2') tree[area.id] = { ...area, citylist: {} };
    if (area.type === '3') {
      const province = tree[area.parentId];
      if (province) province.citylist[area.id] = { ...area, arealist: {} };
    }
    if (area.type === '4') {
      const city = tree[provinceKey(tree, area.id)]?.citylist[area.parentId];
      if (city) city.arealist[area.id] = area;
    }
  }
  return tree;
}

/** A province's code has two digits, or six that end in zeros. */
function provinceKey(tree: AreaTree, code: string): string {
  const short = code.slice(0, 2);
  return short in tree ? short : `${short}0000`;
}

/** The whole address of a district, such as the one in which the shop stands. */
export function areaOf(tree: AreaTree, district: string): ChosenArea {
  const provinceNo = provinceKey(tree, district);
  const city = district.slice(0, 4);
  const isShort = city in (tree[provinceNo]?.citylist ?? {});
  return { provinceNo, cityNo: isShort ? city : `${city}00`, district };
}

/** Most members live where the shop stands. */
export function shopArea(): Partial<ChosenArea> {
  const tree = areaTree();
  const areaId = app.currentUser?.areaId;
  return areaId && Object.keys(tree).length > 0 ? areaOf(tree, areaId) : {};
}
