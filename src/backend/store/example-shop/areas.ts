/*
 * A flat list of areas that forms a tree: each city and district names its parent's id, and the
 * type tells the level. Shanghai stands twice, as province 310000 and as its city 310100, so that
 * its districts hang from a city as they do elsewhere.
 */
import type { Area } from '@/backend/contract/global';

const PROVINCE = '2';
const CITY = '3';
const DISTRICT = '4';

/** Provinces, cities and districts for addresses; each parent stands before its children. */
export const AREAS: Area[] = [
  { id: '330000', parentId: '', name: '浙江省', type: PROVINCE },
  { id: '330100', parentId: '330000', name: '杭州市', type: CITY },
  { id: '330102', parentId: '330100', name: '上城区', type: DISTRICT },
  { id: '330105', parentId: '330100', name: '拱墅区', type: DISTRICT },
  { id: '330106', parentId: '330100', name: '西湖区', type: DISTRICT },
  { id: '330200', parentId: '330000', name: '宁波市', type: CITY },
  { id: '330203', parentId: '330200', name: '海曙区', type: DISTRICT },
  { id: '310000', parentId: '', name: '上海市', type: PROVINCE },
  { id: '310100', parentId: '310000', name: '上海市', type: CITY },
  { id: '310101', parentId: '310100', name: '黄浦区', type: DISTRICT },
  { id: '310115', parentId: '310100', name: '浦东新区', type: DISTRICT },
];
