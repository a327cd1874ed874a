import { beforeEach, expect, test } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { EquipData } from './EquipData';

const equips = new EquipData();
/** The two digits before the last are the set, the last is the place. */
const piece = (place: number, quality: number, prop: { prop: string; isMax: number }[] = []) =>
  ({ equipUid: place, itemId: 40000 + quality * 1000 + 10 + place, lv: 1, starLv: 0, part: place, prop, tab: 1 });
const suit = (qualities: number[], more: object = {}) => ({
  suitId: 1, resonaceLevel: 0, partInfo: {}, stoneIds: {}, equips: Object.fromEntries(qualities.map((quality, i) => [i + 1, piece(i + 1, quality)])), ...more,
});

beforeEach(() => {
  const items = [3, 4, 5, 6].flatMap((quality) => [1, 2, 3, 4, 5, 6, 7, 8].map((place) => [40000 + quality * 1000 + 10 + place, quality, place, 'atk_500_100;7,7']));
  TemplateReader.useTables({
    Item: { key: ['id', 'quality', 'funid', 'data'], data: items },
    Property: { key: ['id', 'prop', 'name'], data: [[1, 'atk', 'Attack'], [2, 'def', 'Defence']] },
    EquipPosition: { key: ['id', 'prop1', 'prop2'], data: [[10001, '', ''], [10003, 'def_0_30', 'def_0_50']] },
    EquipRelation: { key: ['id', 'lv', 'prop'], data: [[1001, 1, 'def_0_7']] },
    RateProp: { key: ['id', 'gp', 'property', 'percent', 'range'], data: [[1, 7, 'atk', '100:1000', 0], [2, 7, '-1', '0:0', 0]] },
  });
  Object.assign(ManageBasis, { FunctionManage: { IsOpen: (id: number) => id === equips.m_suitArr[0] } });
  equips.clearData();
});

test.each([
  [[5, 5, 4, 3], [[2, 5], [4, 3]]],
  [[3, 6], [[2, 3]]],
  [[6], []],
])('pieces of the qualities %j give the bonuses %j', (qualities, bonuses) => {
  equips.init({ quickEquip: [suit(qualities)] as never });
  expect(equips.getPropforSuit(1).map(({ num, quality }) => [num, quality])).toEqual(bonuses);
});

test('what pieces, levels and resonance add; a suit resonates when it is whole', () => {
  equips.init({ quickEquip: [suit([5, 5], { partInfo: { 1: 2, 3: 2 } })] as never });
  expect(equips.getEquipProp('atk')).toMatchObject({ Per: 0.1, base: 200, value: 220 });
  expect(equips.getIntensifyPropforSuit(0).map((one) => one.value)).toEqual([30]);
  expect(equips.getResonancePropforSuit()).toEqual([]);
  equips.init({ quickEquip: [suit([5, 5, 5, 5, 5, 5, 5, 5])] as never });
  expect(equips.getResonancePropforSuit().map((one) => [one.name, one.value])).toEqual([['def', 7]]);
});

test('a roll is coloured by how near it comes to its most', () => {
  const colors = ['atk_100_0_0', 'atk_900_0_0', 'hit_900_0_0'].map((text) => equips.getRandPropColor(43011, text));
  expect(colors[0]).toBe(colors[2]);
  expect(colors[1]).not.toBe(colors[0]);
});
