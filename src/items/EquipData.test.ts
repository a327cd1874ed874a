/*
 * Checks the sums, set bonuses, hints and colours that `EquipData` derives from worn pieces, with
 * small tables made for the tests. Suits go in through `init` in the form of the server's reply,
 * and the results are read through the public functions. The group for hints also needs the bag,
 * the player's data and more open suits, which it prepares itself.
 */
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { FunctionManage } from '../core/FunctionManage';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { ItemId } from '../core/testing/ids';
import { setReporter } from '../engine/report';
import { startHeadless } from '../engine/testing/headless';
import { decode, encode } from '../proto/codec';
import { BagData } from './BagData';
import { EQUIP_RED_TYPE } from './EQUIP_RED_TYPE';
import { EquipData } from './EquipData';
import '../player/testing/player';

/**
 * A new instance for each test would not separate the tests: suits, sums and seen pieces are kept
 * in modules, and `clearData` empties them there.
 */
const equips = new EquipData();
/**
 * Item ids of equipment end with two digits for the set and one for the place where it is worn, such as 2 for a helmet.
 */
const piece = (place: number, quality: number, prop: { prop: string; isMax: number }[] = []) => ({
  equipUid: place,
  itemId: 40000 + quality * 1000 + 10 + place,
  lv: 1,
  starLv: 0,
  part: place,
  prop,
  tab: 1,
});
/**
 * Puts the qualities on places 1, 2 and so on: `suit([5, 4])` wears items 45011 and 44012. Fields
 * in `more` replace the default ones whole.
 */
const suit = (qualities: number[], more: object = {}) => ({
  suitId: 1,
  resonaceLevel: 0,
  partInfo: {},
  stoneIds: {},
  equips: Object.fromEntries(qualities.map((quality, i) => [i + 1, piece(i + 1, quality)])),
  ...more,
});

beforeEach(() => {
  const items = [3, 4, 5, 6].flatMap((quality) =>
    [1, 2, 3, 4, 5, 6, 7, 8].map((place) => [
      40000 + quality * 1000 + 10 + place,
      quality,
      place,
      'atk_500_100;7,7',
      5,
    ]),
  );
  // `key` names the columns, and each row lists its values in that order. An attribute text such
  // as `atk_500_100` holds a rate in ten-thousandths and a fixed amount, here 5% and 100.
  TemplateReader.useTables({
    Item: { key: ['id', 'quality', 'funid', 'data', 'type'], data: items },
    Property: {
      key: ['id', 'prop', 'name'],
      data: [
        [1, 'atk', 'Attack'],
        [2, 'def', 'Defence'],
      ],
    },
    EquipPosition: {
      key: ['id', 'cost', 'prop1', 'prop2'],
      data: [
        [10001, '', '', ''],
        [10003, `3:${ItemId.SILVER}:50`, 'def_0_30', 'def_0_50'],
        [10004, `3:${ItemId.SILVER}:500`, '', ''],
      ],
    },
    EquipSuit: { key: ['sid', 'prop'], data: [[1, '5-2-atk_500_0,def_-5_0;5-2-def_0_7;']] },
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [930060, '100'],
        [100405, '1,2'],
      ],
    },
    EquipRelation: { key: ['id', 'lv', 'prop'], data: [[1001, 1, 'def_0_7']] },
    RateProp: {
      key: ['id', 'gp', 'property', 'percent', 'range'],
      data: [
        [1, 7, 'atk', '100:1000', 0],
        [2, 7, '-1', '0:0', 0],
      ],
    },
  });
  // Opens a single suit. This also undoes the `mockReturnValue(true)` of an earlier test, which
  // could otherwise stay in force.
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => id === equips.m_suitArr[0]);
  equips.clearData();
});

// A bonus for n pieces has the n-th highest quality. For 5, 5, 4, 3 the second is 5 and the fourth
// is 3; 6 and 8 pieces are not reached.
test.each([
  [
    [5, 5, 4, 3],
    [
      [2, 5],
      [4, 3],
    ],
    [6, 8],
  ],
  [[3, 6], [[2, 3]], [4, 6, 8]],
  [[6], [], [2, 4, 6, 8]],
])('pieces of the qualities %j give the bonuses %j; those for %j pieces are missing', (qualities, bonuses, missing) => {
  equips.init({ quickEquip: [suit(qualities)] });
  expect(equips.getPropforSuit(1).map(({ num, quality }) => [num, quality])).toEqual(bonuses);
  expect(equips.getMissingPropforSuit(1).map(({ num }) => num)).toEqual(missing);
});

test('adds up the attributes of pieces, levels and resonance; only a complete suit has resonance', () => {
  equips.init({ quickEquip: [suit([5, 5], { partInfo: { 1: 2, 3: 2 } })] });
  // Two pieces of `atk_500_100` give a base of 2 * 100 and a rate of 2 * 500 / 10000 = 0.1, thus
  // 200 * 1.1 = 220. The set bonus `atk_500_0` is not included, or the rate would be 0.15.
  expect(equips.getEquipProp('atk')).toMatchObject({ Per: 0.1, base: 200 });
  expect(equips.getPropforProp(0)).toMatchObject([{ name: 'atk', value: 220 }]);
  expect(equips.getIntensifyPropforSuit(0).map((one) => one.value)).toEqual([30]);
  expect(equips.getResonancePropforSuit()).toEqual([]);
  equips.init({ quickEquip: [suit([5, 5, 5, 5, 5, 5, 5, 5])] });
  expect(equips.getResonancePropforSuit().map((one) => [one.name, one.value])).toEqual([['def', 7]]);
});

test('an unknown piece or level is left out, and all others still count', () => {
  const reported = vi.fn();
  const before = setReporter(reported);
  const holed = suit([5, 5], { partInfo: { 1: 9, 2: 2 } });
  holed.equips[3] = { ...piece(3, 5), itemId: 1 };
  equips.init({ quickEquip: [holed] });
  // Item 1 has no row, so `readSlots` reports it and leaves place 3 without a piece. Level 9 of
  // place 1 is unknown too, which leaves the 50 of place 2.
  expect([
    equips.curEquipCount,
    equips.getPropforSuit(1).length,
    equips.getIntensifyPropforSuit().map((one) => one.value),
  ]).toEqual([2, 1, [50]]);
  expect(reported).toHaveBeenCalledTimes(2);
  setReporter(before);
});

test('of equal bonuses only that of the first suit is active, until a better one replaces it', () => {
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  const second = (quality: number) => ({ ...suit([quality, quality]), suitId: 2 });
  equips.init({ quickEquip: [suit([4, 4]), second(4)] });
  expect([1, 2, 0].map((id) => equips.getCurSuitPropIsAct(id, 1, 4, 2))).toEqual([true, false, true]);
  // `init` overwrites the suits in the reply and keeps others, so suit 1 still wears quality 4.
  // Both suits compete for the same bonus, and the total has one entry, not two.
  equips.init({ quickEquip: [second(5)] });
  expect([equips.getCurSuitPropIsAct(2, 1, 5, 2), equips.getPropforSuit(0).length]).toEqual([true, 1]);
});

test('reads the bonuses of a set by quality and number of pieces, and adds them up', () => {
  // Both entries for quality 5 and 2 pieces are joined into one list; the empty end after the last
  // `;` adds nothing.
  expect(EquipData.parseSuitProp(1)).toEqual({ 5: { 2: ['atk_500_0', 'def_-5_0', 'def_0_7'] } });
  equips.init({ quickEquip: [suit([5, 5])] });
  expect(equips.setBonusSum.map((one) => [one.name, one.base])).toEqual([
    ['atk', 0],
    ['def', 7],
  ]);
});

test('attributes are sorted in the order of their table, unknown ones last', () => {
  const before = setReporter(() => undefined);
  const record = (name: string) => ({ name, type: '' });
  expect(
    ['hit', 'def', 'atk']
      .map(record)
      .sort(EquipData.sortProp)
      .map((one) => one.name),
  ).toEqual(['atk', 'def', 'hit']);
  setReporter(before);
});

describe('hints for the equipment', () => {
  beforeAll(() => void startHeadless());

  const bag = (itemId: number, more: object) =>
    BagData.inst.updateItem(decode('ProtoItem.ItemInfo', encode('ProtoItem.ItemInfo', { itemId, num: 1, ...more })));

  // Runs after the outer `beforeEach`, so all suits are open here. The bag is emptied separately
  // because `equips.clearData` does not touch it.
  beforeEach(() => {
    BagData.clearData();
    vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
    Object.assign(ManageBasis, {
      CharData: { lv: 5, silver: 1000, time: 1e9, getResValue: () => 100, m_playerUid: 1 },
    });
  });

  test('a better piece has a red dot until the player has seen it, also after the next login', () => {
    equips.init({ quickEquip: [suit([4])] });
    bag(45011, { equipUid: 70 });
    expect([
      equips.getRedSuit(1, 1),
      equips.getRedSuit(1, 2),
      equips.getRedByRedType(EQUIP_RED_TYPE.RED_EQUIP_TAB, 1),
    ]).toEqual([true, false, true]);
    equips.setRedPIgnored(1, 1);
    expect(equips.getRedSuit(1, 1)).toBe(false);
    // Acts out a logout and a login: `clearData` drops the seen pieces from memory, and `initData`
    // loads them again. Piece 70 is still in the bag, so without the loaded data the dot would
    // return.
    equips.clearData();
    equips.initData();
    equips.init({ quickEquip: [suit([4])] });
    expect(equips.getRedSuit(1, 1)).toBe(false);
    bag(46011, { equipUid: 71 });
    expect(equips.getRedSuit(1, 1)).toBe(true);
  });

  test('proposes the last suit with an empty place for which there is a piece', () => {
    equips.init({ quickEquip: [suit([4]), { ...suit([4]), suitId: 2 }] });
    // `suitIdx` counts from 0, `posId` from 1. With an empty bag the result is the first empty
    // place of the first suit.
    expect(equips.getSetEquipParam()).toEqual({ suitIdx: 0, posId: 2, type: 0 });
    bag(45013, { equipUid: 70 });
    expect(equips.getSetEquipParam()).toEqual({ suitIdx: 1, posId: 3, type: 1 });
  });

  test('a place that can be upgraded has a red dot until the player has seen it on that day', () => {
    equips.init({ quickEquip: [suit([4, 4], { partInfo: { 1: 1, 2: 2 } })] });
    expect([1, 2, 3].map((position) => equips.isIntensityRedp(1, position))).toEqual([true, false, false]);
    // The stored time equals the current one, so the dot counts as seen today. The third argument
    // `true` disregards that.
    GameLocalStorage.setItem('BAG_RED_INTENSITY1', ManageBasis.CharData.time);
    expect([equips.isIntensityRedp(1, 1), equips.isIntensityRedp(1, 1, true)]).toEqual([false, true]);
  });
});

test('the colour of a random attribute depends on how close it is to its highest value', () => {
  // `atk` ranges from 100 to 1000 in `RateProp`, so 100 is the lowest value and 900 is near the
  // top. `hit` has no range there and gets the colour of the lowest.
  const colors = ['atk_100_0_0', 'atk_900_0_0', 'hit_900_0_0'].map((text) => equips.getRandPropColor(43011, text));
  expect(colors[0]).toBe(colors[2]);
  expect(colors[1]).not.toBe(colors[0]);
});
