/** What the lists of the member form offer: the shop's dictionaries, or the least that serves without them. */
import { app } from '@/core/application';

export interface Choice {
  id: string;
  name: string;
}

const choices = (labels: Record<string, string>): Choice[] =>
  Object.entries(labels).map(([id, name]) => ({ id, name }));

const listOf = (type: string, without: Choice[]): Choice[] => {
  const labels = app.mapDict[type];
  return labels ? choices(labels) : without;
};

/** The two that nearly everybody chooses stand first. */
export function sexList(): Choice[] {
  const common = [
    { id: '2', name: '女' },
    { id: '1', name: '男' },
  ];
  const all = listOf('sex', [{ id: '3', name: '未知' }]);
  return [...common, ...all.filter(({ id }) => common.every((each) => each.id !== id))];
}

export const babySexList = (): Choice[] =>
  listOf('babySex', [
    { id: '1', name: '男' },
    { id: '2', name: '女' },
    { id: '3', name: '双胞胎' },
    { id: '4', name: '未知' },
  ]);

export const feedingMethodList = (): Choice[] => listOf('feeding_method', []);
export const professionalList = (): Choice[] => listOf('ms_professional', [{ id: '07', name: '其它' }]);
