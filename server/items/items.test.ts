/*
 * Sends requests for items, equipment, gems and materials to a test world and checks the replies,
 * the bag and the player's attributes. The imports without names matter: loading those modules
 * registers the handlers that `ask` reaches. Before each test, `player`, `context` and `server`
 * are made anew, so tests share no state, while the steps within one test build on each other.
 * `Math.random` returns 0 throughout, which makes random rewards and attributes predictable.
 * Rewards are written as "type:id:count", where type 3 is an item and 4 a hero.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { RequestName } from '../../src/proto/Proto';
import { HeroId, ItemId } from '../../src/core/testing/ids';
import { Text } from '../../src/core/texts';
import { attributesOf, GOLD, LEVEL, SILVER, FOOD } from '../player/attributes';
import { Context } from '../core/Context';
import { equipmentOf } from './equipment';
import './bag';
import './equipmentRequests';
import './gemRequests';
import '../heroes/heroRequests';
import './itemUse';
import './smithy';
import '../troops/troopRequests';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { bagOf, give } from '../player/rewards';
import { heroAttributes } from '../heroes/heroAttributes';
import { newPlayer } from '../testing/newPlayer';
import { replyTo } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';

/**
 * Also the start of a range of ids: the tests add a place from 1 to 8 to `LEGIONARY_SWORD - 1` to
 * get the piece for that place.
 */
const LEGIONARY_SWORD = ItemId.LEGIONARY_SWORD_3;
/**
 * The next higher gems of the same kind follow directly, so `RUBY + 1` and `RUBY + 2` are one and
 * two grades above.
 */
const RUBY = 110101;

let player: Player;
/**
 * Collects the pushes of the requests made with it. A test that wants only the pushes of its next
 * request assigns a new one.
 */
let context: Context;
let server: TestServer;

beforeEach(() => {
  player = newPlayer(7);
  server = worldOf(() => [player], { now: 1_000_000 });
  context = new Context(server, player);
  // With 0, a random choice takes the first element of its list, and equipment gets the same
  // attributes each time.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  // Level and money are high enough that only tests which lower them run into those limits.
  Object.assign(attributesOf(player), { [LEVEL]: 40, [SILVER]: 1e6, [GOLD]: 1000 });
});

/**
 * Reads `context` at the time of the call, so a context that a test has replaced takes effect at
 * once.
 */
const ask = (name: string, body: object = {}): any => replyTo(`Proto${name}Req` as RequestName, body, context);
/**
 * Uses one kind of item and joins the entries of the reward window into one string, in the order
 * of the reply. `more` overrides the fields for buying, which by default buy nothing.
 */
const use = (itemId: number, num = 1, itemDefStr = '', more: object = {}) =>
  ask('Item_ItemUseItem', { itemInfo: [{ itemId, num: BigInt(num), buyNum: 0, shopId: 0, ...more }], itemDefStr })
    .itemInfo.map(
      (one: { itemType: number; itemId: number; num: number }) => `${one.itemType}:${one.itemId}:${one.num}`,
    )
    .join(',');

// These cases go through the whole request: check the items, compute the outcomes, pay, start
// effects, then give rewards.
describe('using items', () => {
  // Both draws from the random box yield the same first reward. Equal rewards share an entry, so
  // two chests show one entry of 10000 silver, not two of 5000.
  it.each([
    ['a random box', ItemId.SOLDIERS_CHEST, 2, '', `3:${SILVER}:10000`],
    [
      'a box with fixed rewards',
      ItemId.SUPPLY_WAGON,
      1,
      '',
      `3:${SILVER}:10000,3:${FOOD}:10000,3:${ItemId.FIELD_MANUAL}:1`,
    ],
    ['any number of silver packs', ItemId.BAG_OF_SILVER, 150, '', `3:${SILVER}:750000`],
    [
      'a box with a choice',
      ItemId.RECRUITERS_LETTER,
      2,
      `3:${ItemId.SOUL_OF_ALDRIC}:10`,
      `3:${ItemId.SOUL_OF_ALDRIC}:20`,
    ],
    [
      'a box with a choice from each of two',
      ItemId.COMMANDERS_CHEST,
      1,
      `3:${ItemId.WAR_CHRONICLE}:2,3:${ItemId.SOUL_OF_KENJI}:10`,
      `3:${SILVER}:20000,3:${ItemId.WAR_CHRONICLE}:2,3:${ItemId.SOUL_OF_KENJI}:10`,
    ],
    ['an item that copies a hero', ItemId.MIRROR_OF_HEROES, 1, `4:${HeroId.LEANDROS}:1`, `4:${HeroId.LEANDROS}:1`],
    ['pieces that are merged', ItemId.TORN_TREASURE_MAP, 20, '', `3:${ItemId.COMMANDERS_CHEST}:2`],
  ])('gives the rewards of %s', (_name, itemId, count, choice, reward) => {
    bagOf(player)[itemId] = count;
    expect(use(itemId, count, choice)).toBe(reward);
    // An item that is used up leaves no entry with 0 in the bag; its key disappears.
    expect(bagOf(player)[itemId]).toBeUndefined();
  });

  // In each row the player has two of the item, so only the first row fails for lack of items.
  it.each([
    ['more than the player has', ItemId.SOLDIERS_CHEST, 3, ''],
    ['a choice that is not in the box', ItemId.RECRUITERS_LETTER, 1, `3:${GOLD}:99999`],
    ['a missing choice', ItemId.COMMANDERS_CHEST, 1, `3:${ItemId.WAR_CHRONICLE}:2`],
    ['a copy of a hero that the player does not have', ItemId.MIRROR_OF_HEROES, 1, `4:${HeroId.GAVRO}:1`],
    ['a copy of a hero of another quality', ItemId.MIRROR_OF_HEROES, 1, `4:${HeroId.ALDRIC}:1`],
    ['too few pieces to merge', ItemId.TORN_TREASURE_MAP, 2, ''],
    ['an item that cannot be used', ItemId.BREATH_OF_LIFE, 1, ''],
    ['a legion buff without a legion', ItemId.HYMN_OF_THE_LEGION, 1, ''],
  ])('refuses %s, and takes nothing', (_name, itemId, count, choice) => {
    bagOf(player)[itemId] = 2;
    expect(() => use(itemId, count, choice)).toThrow('refused');
    // Rules run before `pay`, so a refusal by a rule must leave the bag as it was.
    expect(bagOf(player)[itemId]).toBe(2);
  });

  it('exchanges souls for others of the same quality', () => {
    // Six souls are enough for one exchange of five, but not for two.
    Object.assign(bagOf(player), { [ItemId.TRADER_OF_SOULS]: 2, [ItemId.SOUL_OF_LEANDROS]: 6 });
    // Differs from the accepted exchange below only in the received soul, so the refusal comes
    // from the quality and not from the amount.
    expect(() =>
      use(ItemId.TRADER_OF_SOULS, 1, `3:${ItemId.SOUL_OF_LEANDROS}:5,3:${ItemId.SOUL_OF_BRANNOC}:5`),
    ).toThrow('refused');
    expect(use(ItemId.TRADER_OF_SOULS, 1, `3:${ItemId.SOUL_OF_LEANDROS}:5,3:${ItemId.SOUL_OF_GAVRO}:5`)).toBe(
      `3:${ItemId.SOUL_OF_GAVRO}:5`,
    );
    expect(bagOf(player)).toMatchObject({
      [ItemId.TRADER_OF_SOULS]: 1,
      [ItemId.SOUL_OF_LEANDROS]: 1,
      [ItemId.SOUL_OF_GAVRO]: 5,
    });
    // The rule accepts this exchange, but only one of the five souls is left, so the payment
    // fails.
    expect(() => use(ItemId.TRADER_OF_SOULS, 1, `3:${ItemId.SOUL_OF_LEANDROS}:5,3:${ItemId.SOUL_OF_GAVRO}:5`)).toThrow(
      'refused',
    );
    // The item and the souls are paid in one call. Although the item comes first in the cost, it
    // must not be taken when the souls are missing.
    expect(bagOf(player)[ItemId.TRADER_OF_SOULS]).toBe(1);
  });

  it('buys missing items at the price of the shop', () => {
    bagOf(player)[ItemId.SEALED_CRATE_OF_STEEL_INGOT] = 1;
    // One crate comes from the bag and two are bought, so three crates give 2 ingots each. The two
    // bought ones cost 120 of the 1000 gold.
    expect(use(ItemId.SEALED_CRATE_OF_STEEL_INGOT, 1, '', { buyNum: 2, shopId: 28002 })).toBe(
      `3:${ItemId.STEEL_INGOT_3}:6`,
    );
    expect([bagOf(player)[ItemId.SEALED_CRATE_OF_STEEL_INGOT], attributesOf(player)[GOLD]]).toEqual([undefined, 880]);
    expect(() => use(ItemId.SEALED_CRATE_OF_STEEL_INGOT, 0, '', { buyNum: 1, shopId: 28001 })).toThrow('refused');
    // The shop sells each player only ten of these items a day.
    expect(() => use(ItemId.BAG_OF_SILVER, 0, '', { buyNum: 11, shopId: 16105 })).toThrow('refused');
  });

  it('starts a buff that the same item prolongs and only a stronger one replaces', () => {
    Object.assign(bagOf(player), { [ItemId.BATTLE_HYMN]: 4, [ItemId.GREAT_BATTLE_HYMN]: 1 });
    // Two hymns of 3600 seconds, started at 1,000,000, end at 1,007,200 seconds. The reply has
    // milliseconds.
    use(ItemId.BATTLE_HYMN, 2);
    use(ItemId.BATTLE_HYMN);
    // The stronger buff 12 runs for 3600 seconds from now. Buff 11 is prolonged by the same 3600
    // seconds, from 1,010,800 to 1,014,400, but the push contains only buff 12.
    use(ItemId.GREAT_BATTLE_HYMN);
    expect(() => use(ItemId.BATTLE_HYMN)).toThrow('refused');
    // Starting a buff also sends the changed attributes of heroes; the filter leaves those pushes
    // out.
    expect(context.pushes.filter((one) => one.name.includes('Buff')).map((one) => one.body)).toEqual([
      { itemBuffs: { 11: 1_007_200_000n } },
      { itemBuffs: { 11: 1_010_800_000n } },
      { itemBuffs: { 12: 1_003_600_000n } },
    ]);
    // The weaker buff continues after the stronger one.
    server.now += 3601;
    expect(ask('Buff_BuffGetItemBuffs')).toEqual({ itemBuffs: { 11: 1_014_400_000n } });
  });
});

it('sells items at the price of the table, and refuses those without a price', () => {
  bagOf(player)[ItemId.DRILL_NOTES] = 5;
  // Starting from 0, the balance is exactly the proceeds: three items at 50 silver make 150.
  attributesOf(player)[SILVER] = 0;
  expect(ask('Item_ItemSellItem', { itemInfo: { itemId: ItemId.DRILL_NOTES, num: 3n } }).itemInfo).toMatchObject({
    itemId: ItemId.DRILL_NOTES,
    num: 3,
  });
  expect([bagOf(player)[ItemId.DRILL_NOTES], attributesOf(player)[SILVER]]).toEqual([2, 150]);
  bagOf(player)[ItemId.LETTER_OF_PRAISE] = 1;
  expect(() => ask('Item_ItemSellItem', { itemInfo: { itemId: ItemId.LETTER_OF_PRAISE, num: 1n } })).toThrow('refused');
});

it('lists the bag and the worn equipment, and shows an item of equipment to other players', () => {
  give(context, `3:${ItemId.DRILL_NOTES}:4,3:${LEGIONARY_SWORD}:1`);
  expect(ask('Item_ItemGetItemInfo').itemInfoResp).toMatchObject([
    { itemId: ItemId.DRILL_NOTES, num: 4 },
    { itemId: LEGIONARY_SWORD, equipUid: 1, propStr: 'atk_100_0_0,hit_50_0_0' },
  ]);
  expect(ask('Item_ItemGetOtherPlayerItemInfo', { otherPlayerUid: 7n, itemUid: 1n }).itemInfo.itemId).toBe(
    LEGIONARY_SWORD,
  );
  // The world contains only player 7, so there is no player 8 to look up.
  expect(() => ask('Item_ItemGetOtherPlayerItemInfo', { otherPlayerUid: 8n, itemUid: 1n })).toThrow('refused');
});

describe('equipment', () => {
  // Gives one piece and returns its uid. `made` equals that uid only directly after the piece was
  // given, so call this once per piece.
  const piece = (id: number) => {
    give(context, `3:${id}:1`);
    return equipmentOf(player).made;
  };
  // Asks the server again on each call, so the result reflects all earlier requests of the test.
  const suit = (id = 1) =>
    ask('Smithy_SmithyGetQuickSaveEquip').quickEquip.find((one: { suitId: number }) => one.suitId === id);

  it('allows one item at each place, and sends the suit before the bag', () => {
    const sword = piece(LEGIONARY_SWORD);
    const better = piece(ItemId.LEGIONARY_SWORD_4);
    const helmet = piece(ItemId.LEGIONARY_HELMET_3);
    ask('Smithy_SmithyQuickSaveEquip', { equipId: [sword, helmet], suitId: 1, operation: 1 });
    // Drops the pushes of the first request, so that the list below shows only what replacing the
    // sword sends.
    context = new Context(server, player);
    ask('Smithy_SmithyQuickSaveEquip', { equipId: [better], suitId: 1, operation: 1 });
    const { pushes } = context;
    expect(pushes.map((one) => one.name)).toEqual([
      'ProtoSmithy_SmithyGetQuickSaveEquipReq',
      'ProtoItem_ItemUpdateReq',
      'ProtoHero_HeroUpdatePropReq',
    ]);
    expect(
      Object.entries(suit().equips).map(([place, one]) => [place, (one as { equipUid: number }).equipUid]),
    ).toEqual([
      ['1', better],
      ['2', helmet],
    ]);
    // The update lists just the two pieces that changed places: the old sword with `tab` 0 and the
    // new one with 1. The helmet stays worn and is absent.
    expect(
      (pushes[1].body as { itemInfo: { equipUid: number; tab: number }[] }).itemInfo.map(({ equipUid, tab }) => [
        equipUid,
        tab,
      ]),
    ).toEqual([
      [sword, 0],
      [better, 1],
    ]);
    // A worn piece cannot be taken apart. Once it is taken off, the same request succeeds.
    expect(() => ask('Smithy_DecomposeEquipment', { equipUid: better })).toThrow(String(Text.STILL_WORN));
    ask('Smithy_UninstallEquipment', { equipUid: better, suitId: 1 });
    expect(ask('Smithy_DecomposeEquipment', { equipUid: better }).material).toEqual([
      { itemId: ItemId.STEEL_INGOT_4, num: 2 },
      { itemId: ItemId.TANNED_HIDE_4, num: 1 },
    ]);
    attributesOf(player)[LEVEL] = 9;
    expect(() => ask('Smithy_SmithyQuickSaveEquip', { equipId: [sword], suitId: 1 })).toThrow('refused');
  });

  it('raises places as far as silver and the player’s level allow, and resonates', () => {
    const worn = [1, 2, 3, 4, 5, 6, 7, 8].map((place) => piece(LEGIONARY_SWORD - 1 + place));
    expect(() => ask('Smithy_IntensifyAllPart', { suitId: 1 })).toThrow(String(Text.WEAR_FIRST));
    ask('Smithy_SmithyQuickSaveEquip', { equipId: worn, suitId: 1 });
    // Each round raises all eight places by one level, from 0 to 4.
    for (let step = 0; step < 4; step++) ask('Smithy_IntensifyAllPart', { suitId: 1 });
    expect(suit()).toMatchObject({ resonaceLevel: 0, partInfo: { 1: 4, 8: 4 } });
    expect(ask('Smithy_IntensifyOnePart', { suitId: 1, partId: 1, count: 5 })).toEqual({
      suitId: 1,
      partId: 1,
      partLevel: 9,
      resonanceLevel: 0,
    });
    // Place 1 at level 9 was not enough for resonance; with place 2 at 9 as well, it reaches 1.
    expect(ask('Smithy_IntensifyOnePart', { suitId: 1, partId: 2, count: 5 }).resonanceLevel).toBe(1);
    // Pays for two steps only. The request for five therefore stops at level 6 instead of being
    // refused, and the next one fails because not even one step can be paid.
    attributesOf(player)[SILVER] = 1500 + 1800;
    expect(ask('Smithy_IntensifyOnePart', { suitId: 1, partId: 3, count: 5 }).partLevel).toBe(6);
    expect(() => ask('Smithy_IntensifyOnePart', { suitId: 1, partId: 3, count: 1 })).toThrow(String(Text.NOT_ENOUGH));
    // Taking off one piece ends the resonance, although the other places keep their levels.
    ask('Smithy_UninstallEquipment', { equipUid: worn[7], suitId: 1 });
    expect(suit().resonaceLevel).toBe(0);
  });

  it('strengthens every hero by worn items, their levels and their set', () => {
    const atk = () => Object.values(heroesOf(player)).map((hero) => heroAttributes(hero, player).atk);
    const bare = atk();
    const worn = [1, 6].map((place) => piece(LEGIONARY_SWORD - 1 + place));
    ask('Smithy_SmithyQuickSaveEquip', { equipId: worn, suitId: 1 });
    // Attack bonuses: 1.5 % and 60 from each of two items, 1 % from a random attribute of each, and 1.5 % from the set.
    expect(atk()).toEqual(bare.map((value) => Math.floor((value + 120) * 1.065)));
    // One level adds 20 to the fixed bonus, 140 instead of 120. Fixed bonuses come before the
    // percentage, and the result is rounded down: a bare value of 100 gives 240 × 1.065 = 255.6,
    // so 255.
    ask('Smithy_IntensifyOnePart', { suitId: 1, partId: 1, count: 1 });
    expect(atk()).toEqual(bare.map((value) => Math.floor((value + 140) * 1.065)));
  });

  it('holds one gem of each kind, which gems from the bag raise', () => {
    Object.assign(bagOf(player), { [RUBY]: 8, [RUBY + 1]: 2 });
    ask('Smithy_SmithySetStone', { suitId: 1, stoneid: RUBY });
    // Takes one higher gem from the bag and returns the replaced ruby, so the bag has 8 rubies
    // again.
    ask('Smithy_SmithySetStone', { suitId: 1, stoneid: RUBY + 1 });
    expect([suit().stoneIds, bagOf(player)]).toEqual([{ 1: RUBY + 1 }, { [RUBY]: 8, [RUBY + 1]: 1 }]);
    // Four gems make one of the next grade. The gem in the slot counts as one, the bag has
    // another, and the 8 rubies make the remaining two, which empties the bag.
    ask('Smithy_SmithyStoneEquip', { suitId: 1, stoneid: RUBY + 1 });
    expect([suit().stoneIds, bagOf(player)]).toEqual([{ 1: RUBY + 2 }, {}]);
    expect(() => ask('Smithy_SmithyStoneEquip', { suitId: 1, stoneid: RUBY + 2 })).toThrow('refused');
    ask('Smithy_SmithyTakeStone', { suitId: 1, stoneid: RUBY + 2 });
    expect([suit().stoneIds, bagOf(player)]).toEqual([{}, { [RUBY + 2]: 1 }]);
  });

  it('is forged in the quality of its materials, with random attributes', () => {
    Object.assign(bagOf(player), { [ItemId.STEEL_INGOT_3]: 3, [ItemId.TANNED_HIDE_3]: 2 });
    // Must not use up any material, because the accepted request below needs all 3 ingots and 2
    // hides.
    expect(() =>
      ask('Smithy_SmithyForgingEquip', { equipId: 11, items: [ItemId.STEEL_INGOT_3, ItemId.DRAGON_SCALE_3] }),
    ).toThrow('refused');
    expect(
      ask('Smithy_SmithyForgingEquip', { equipId: 11, items: [ItemId.STEEL_INGOT_3, ItemId.TANNED_HIDE_3] }),
    ).toEqual({
      equipId: LEGIONARY_SWORD,
      equipUid: 1,
      prop: [
        { prop: 'atk_100_0_0', isMax: 0 },
        { prop: 'hit_50_0_0', isMax: 0 },
      ],
    });
    expect(bagOf(player)).toEqual({});
  });

  // Three ingots make one of the next quality. Type 1 merges once, and type 2 turns 10 into 3 with
  // 1 left. Type 3 goes on: those 3 become one of quality 3, and the reply lists only this final
  // product.
  it.each([
    [
      'one',
      1,
      ItemId.STEEL_INGOT_2,
      { [ItemId.STEEL_INGOT_1]: 7, [ItemId.STEEL_INGOT_2]: 1 },
      [{ itemId: ItemId.STEEL_INGOT_2, num: 1 }],
    ],
    [
      'all of a quality',
      2,
      ItemId.STEEL_INGOT_2,
      { [ItemId.STEEL_INGOT_1]: 1, [ItemId.STEEL_INGOT_2]: 3 },
      [{ itemId: ItemId.STEEL_INGOT_2, num: 3 }],
    ],
    [
      'everything upwards',
      3,
      ItemId.STEEL_INGOT_0,
      { [ItemId.STEEL_INGOT_1]: 1, [ItemId.STEEL_INGOT_3]: 1 },
      [{ itemId: ItemId.STEEL_INGOT_3, num: 1 }],
    ],
  ])('materials merge: %s', (_name, type, superiorId, left, material) => {
    bagOf(player)[ItemId.STEEL_INGOT_1] = 10;
    expect(ask('Smithy_SmithySynthesis', { type, superiorId }).material).toEqual(material);
    expect(bagOf(player)).toEqual(left);
  });

  it('merges gems one by one or as many as possible', () => {
    bagOf(player)[RUBY] = 13;
    // Two merges cost 1000 silver. The 5 rubies left would be enough for a third, but 100 silver
    // is not, so the single merge below is refused too.
    attributesOf(player)[SILVER] = 1100;
    expect(ask('Smithy_SmithyStoneCombine', { bool: 'true', superiorId: RUBY + 1, lowerId: RUBY })).toMatchObject({
      Id: RUBY + 1,
      count: 2,
    });
    expect([bagOf(player), attributesOf(player)[SILVER]]).toEqual([{ [RUBY]: 5, [RUBY + 1]: 2 }, 100]);
    expect(() => ask('Smithy_SmithyStoneCombine', { bool: 'false', superiorId: RUBY + 1, lowerId: RUBY })).toThrow(
      '105318',
    );
  });
});
