/*
 * Tests the bag through the messages that fill it: `put` sends an encoded and decoded item to
 * `updateItem`, and the tests read the result through the getters. The bag is a single shared
 * instance, so it is emptied before each test, while the small item table decides how each id is
 * stored and listed.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import { encode, decode } from '../proto/codec';
import { BagData } from './BagData';

/**
 * `BagData` compares a row's type with the constants of `GameDataConfig`, so these numbers must
 * agree with them, or items land in the wrong store or tab.
 */
const ITEM = { ITEM: 2, HERO: 7, MOUNT: 9, GEM: 6, EQUIP: 5 };

beforeEach(() => {
  TemplateReader.useTables({
    Item: {
      key: ['id', 'name', 'type', 'funid', 'quality', 'data', 'level'],
      data: [
        [1, 'a', ITEM.ITEM, 0, 1, '', 0],
        [2, 'merge', ITEM.ITEM, 108, 1, '5,3:9:1', 0],
        [3, 'hero', ITEM.HERO, 0, 2, '', 0],
        [4, 'mount', ITEM.MOUNT, 0, 5, '', 0],
        [5, 'gem', ITEM.GEM, 1, 1, '', 3],
        [6, 'sword', ITEM.EQUIP, 2, 3, '', 0],
      ],
    },
  });
  BagData.clearData();
});

/**
 * The round trip through the codec fills in fields that a test omits, such as `propStr`, which
 * `rollsOf` splits even for plain items.
 */
const wire = (fields: object) => decode('ProtoItem.ItemInfo', encode('ProtoItem.ItemInfo', fields));
const put = (itemId: number, num: number, more = {}) => BagData.inst.updateItem(wire({ itemId, num, ...more }));

it('counts owned items, removes used-up ones and ignores unknown ones', () => {
  put(1, 7);
  put(6, 1, { equipUid: 50, tab: 1 });
  put(6, 1, { equipUid: 51 });
  put(99, 1);
  const bag = BagData.inst;
  // Id 6 counts as 1 despite two pieces, because equipment only reports whether there is any. Id
  // 99 has no row and is never stored.
  expect([bag.getItemNum(1), bag.getItemNum('1'), bag.getItemNum(6), bag.getItemNum(99), bag.getEquipCount()]).toEqual([
    7, 7, 1, 0, 2,
  ]);
  // Piece 50 is worn because its `tab` is 1, so both results rest on piece 51 alone.
  expect([bag.getEquipCanSet(6), bag.getEquipArrayByPos(2).length]).toEqual([true, 1]);
  put(1, 0);
  expect(bag.getItemNum(1)).toBe(0);
});

it('sorts the items of each tab', () => {
  for (const [id, count] of [
    [1, 1],
    [2, 5],
    [3, 1],
    [4, 1],
  ])
    put(id, count);
  const ids = (tab: number) => BagData.inst.getItemArrayByBagType(tab).map((item) => item.itemID);
  // Item 1 was stored first, so its place after item 2 comes from sorting, not from the map's
  // insertion order.
  expect([ids(BagData.BAG_TYPE_CONSUME), ids(BagData.BAG_TYPE_FRAGMENT)]).toEqual([
    [2, 1],
    [3, 4],
  ]);
});

it('reads and merges reward texts', () => {
  expect(BagData.ItemTemplateDataToArray('3:1001:5,3:1002:1:1')).toEqual([
    { itemType: '3', itemID: '1001', itemNum: 5 },
    { itemType: '3', itemID: '1002', itemNum: 1, owned: '1' },
  ]);
  expect([BagData.ItemTemplateDataToArray(''), BagData.ItemTemplateDataToArray(5)]).toEqual([[], []]);
  // The counts for item 20 add up to 1 + 4 = 5. Of the text with a comma, only the first entry
  // counts.
  expect(BagData.ClearUpItemArray(['3:20:1', '3:10:2', '3:20:4,3:30:9'])).toEqual(['3:10:2', '3:20:5']);
});

it('reads random attributes and whether they have their highest value, from the bag and from a suit', () => {
  put(6, 1, { equipUid: 7, propStr: 'atk_0_5_1_1,def_0_3_1' });
  expect(BagData.inst.getItemInfo(7)?.randProp).toEqual([
    { prop: 'atk_0_5_1', isMax: true },
    { prop: 'def_0_3_1', isMax: false },
  ]);
  const piece = decode(
    'ProtoSmithy.Equipment',
    encode('ProtoSmithy.Equipment', {
      itemId: 6,
      equipUid: 8,
      tab: 1,
      prop: [{ prop: 'atk_5_0', isMax: 1 }, { prop: 'def_0_3_1_1' }, { prop: 'hit_0_3_1' }],
    }),
  );
  // The highest value is recognised from `isMax` for "atk" and from the fifth field for "def",
  // which is then cut off.
  expect(BagData.changeItemData(null, piece)).toMatchObject({
    uid: 8,
    itemNum: 1,
    isWear: 1,
    randProp: [
      { prop: 'atk_5_0', isMax: true },
      { prop: 'def_0_3_1', isMax: true },
      { prop: 'hit_0_3_1', isMax: false },
    ],
  });
});

it('replaces the items by those of a reply, but keeps the equipment', () => {
  put(5, 2);
  put(2, 2);
  put(6, 1, { equipUid: 50 });
  const listener = vi.fn();
  GameEventManager.on(GameEventType.BAG_UPDATE_GEM, listener, listener);
  BagData.inst.init({ itemInfoResp: [wire({ itemId: 1, num: 3 }), wire({ itemId: 5, num: 1 })] });
  const bag = BagData.inst;
  expect([bag.getItemNum(1), bag.getItemNum(5), bag.getItemNum(2), bag.getEquipCount()]).toEqual([3, 1, 0, 1]);
  expect(bag.m_mapDiamonds.get(1)?.size).toBe(1);
  put(5, 0);
  // Two calls: one from the gem in `init`, one from its removal. The first `put` came before the
  // listener. The emptied kind keeps its map, hence size 0.
  expect([bag.m_mapDiamonds.get(1)?.size, listener.mock.calls.length]).toEqual([0, 2]);
  GameEventManager.offAllCaller(listener);
});
