/*
 * Checks which red dots, costs and lists `HeroData` works out for heroes, using small hand-made
 * tables instead of the game's data. Before the first test, the tables are loaded and the lookups
 * for items, signs, open functions and stored user data are replaced by spies. These spies read
 * shared collections at the moment of each call, so a test sets up its case by filling a
 * collection and can change it between two expectations. The collections and the owned heroes are
 * emptied before each test, which keeps the cases independent of their order.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx as Tab } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { HeroId, ItemId } from '../../core/testing/ids';
import { startHeadless } from '../../engine/testing/headless';
import { CharData } from '../../player/CharData';
import { BanLogic } from '../teams/BanLogic';
import { HeroData } from './HeroData';
import { HeroDataClass } from './HeroDataClass';

const { COMMON_SOUL, NOBLE_SOUL, ROYAL_SOUL, DIVINE_SOUL } = ItemId;
const { LEANDROS, ALDRIC, SORCHA, KENJI } = HeroId;
const SILVER = 10002;
const STONE = 20601;
/**
 * Amounts by item id, as `CharData.getResValue` reports them. An id without an entry counts as 0.
 */
const itemCounts: Record<number, number> = {};
const signs = new Set<string>();
/**
 * Ids of functions that count as closed. An id that is not in the set is open, so a test names
 * only what it wants to shut.
 */
const closed = new Set<number>();
const stored: Record<string, unknown> = {};
/**
 * City records by city id. Being in the map is what makes a city count as cleared.
 */
const cities = new Map<number, object>();

beforeAll(() => {
  startHeadless();
  // A fixed clock lets the union test store a time that falls on the current day.
  vi.spyOn(CharData, 'time', 'get').mockReturnValue(1_700_000_000);
  // The soul item of a hero is 70000 plus his id, so 71001 belongs to hero 1001. The quality costs
  // are split by "|": quality 3 needs two of item 1 and one of item 2, quality 4 needs nine of
  // item 1.
  const hero = (id: number, potential: number, relationHeros: string) => [
    id,
    potential,
    1,
    70000 + id,
    1,
    '3:1:2,3:2:1|3:1:9',
    relationHeros,
  ];
  // Each row lists its values in the order of `key`. In the columns `count` and `active`, the
  // second number applies to quality 3: such a hero needs 6 souls to be activated, 10 for a star
  // and 2 for a union step. The tests below rely on these numbers.
  TemplateReader.useTables({
    Hero: {
      key: ['id', 'potential', 'job', 'needSoul', 'star', 'qualityupcost', 'relationHeros'],
      data: [
        hero(LEANDROS, 3, '1002,1003|0|0|0'),
        hero(ALDRIC, 3, '0|0|0|0'),
        hero(SORCHA, 4, '0|0|0|0'),
        hero(KENJI, 6, '0|0|1001|0'),
      ],
    },
    HeroStar: {
      key: ['id', 'count', 'active', 'cost3', 'cost4', 'cost6'],
      data: Array.from({ length: 10 }, (_, i) => [
        i + 1,
        '5,10,20,30,40',
        '3,6,9,12,15',
        ...[1, 1, 1].map(() => `3:${SILVER}:100,3:${STONE}:4`),
      ]),
    },
    HeroWake: {
      key: ['id', 'cost'],
      data: [
        [602, '3:5:1'],
        [608, '3:5:2'],
      ],
    },
    HeroUnion: {
      key: ['id', 'count'],
      data: [
        [10110, '1,2,3,4,5'],
        [10201, '1,2,3,4,5'],
        [20001, '1,2,3,4,5'],
      ],
    },
    HeroTransfer: {
      key: ['id', 'lv', 'cost'],
      data: [
        [101011, 1, `3:${ItemId.SILVER}:1,3:9:1`],
        [101012, 1, `3:${ItemId.SILVER}:1,3:9:2`],
        [101020, 2, ''],
        [101021, 2, `3:${ItemId.SILVER}:1,3:9:3`],
      ],
    },
    HeroTransferJob: { key: ['id', 'claim'], data: [[101, '4,2']] },
    HeroTalentLv: {
      key: ['id', 'page', 'cost', 'num', 'lvlimit'],
      data: Array.from({ length: 18 }, (_, i) => [i + 1, i < 9 ? 1 : 2, `3:${SILVER}:${10 * (i + 1)}`, 2, 1]),
    },
    HeroSkin: {
      key: ['id', 'mod', 'limited'],
      data: [
        [1, `4:${LEANDROS}`, ''],
        [2, `4:${LEANDROS}`, 'quality:include:9'],
        [3, '13:101', ''],
      ],
    },
    FBCityHero: {
      key: ['id', 'rewards_show1'],
      data: [
        [90400102, '3:77:1,3:77:2'],
        [90400203, '3:78:1'],
      ],
    },
    Item: {
      key: ['id', 'type', 'data'],
      data: [
        [DIVINE_SOUL, 2, '6'],
        [ROYAL_SOUL, 2, '5'],
        [NOBLE_SOUL, 2, '4'],
        [COMMON_SOUL, 2, '3'],
        [STONE, 2, ''],
        [71001, 7, `${LEANDROS}`],
        [141002, GameDataConfig.HERO_TALENT_STO, `${ALDRIC}`],
      ],
    },
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [930028, '5,6,7,8'],
        [930034, '3,4,5,6'],
        [930036, '3|3:8:5,5|3:8:20,6|3:9:1'],
        [105031, '2'],
      ],
    },
  });
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[Number(id)] ?? 0);
  vi.spyOn(CharData, 'checkComRwdSign').mockImplementation((key) => signs.has(key));
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => !closed.has(Number(id)));
  vi.spyOn(ComFunConfig, 'LoadLocalUserData').mockImplementation((key) => stored[key]);
  // `HeroData` gets at other parts of the game through `ManageBasis`, so these must be registered
  // before a test calls it. The stub for groups reports that no hero is in a group.
  Object.assign(ManageBasis, {
    CharData,
    HeroData: HeroData.inst,
    PlayerGroupsData: { getGroups: () => null, getHeroState: () => 0 },
  });
  Object.assign(ManageBasis.classes, {
    BanLogic,
    WorldMapData: { WCityDataS: cities, getCityIsClearance: (id: number) => cities.has(id) },
  });
});

beforeEach(() => {
  HeroData.clearData();
  cities.clear();
  for (const marks of [signs, closed]) marks.clear();
  // The keys are deleted one by one because the spies hold on to these very objects. A fresh
  // object would leave them reading the old one.
  for (const map of [itemCounts, stored] as Record<string, unknown>[])
    for (const key of Object.keys(map)) delete map[key];
  // Enough silver for the costs in the tables, so that the other items decide the results. The
  // talent test also counts down from this 1000.
  itemCounts[SILVER] = 1000;
  CharData.m_aryBaseAttr = { [SILVER]: 1000, 20199: 61 };
  CharData.m_phantomCards = [];
});

/** Adds a hero to those that the player owns, and returns his record. */
function own(id: number, fields: Partial<HeroDataClass> = {}): HeroDataClass {
  // The hero must have a row in the `Hero` table above, otherwise this throws.
  const { potential, needSoul } = TemplateReader.getTemplateById(TemplateReader.HERO, id)!;
  // `fields` comes last and so overrides the defaults. The returned record is the same object that
  // `HeroData` holds, so a test can go on changing it after this call.
  return (HeroData.getHero()[id] = Object.assign(
    new HeroDataClass(),
    { id, uid: id, potential, job: 1, needSoul, star: 4, FSkLv: [1, 1, 1, 1] },
    fields,
  ));
}

// The first digit of `wakeSite` is the star and the last the step done. With star 6 and no step
// done, row 602 asks for one of item 5. After 607, row 608 asks for two, so one is not enough.
// After 609 the next star is due, for 10 souls and 4 stones.
it.each<[string, Partial<HeroDataClass>, Record<number, number>, boolean]>([
  ['the second step can be paid, no step is done yet', { star: 6 }, { 5: 1 }, true],
  ['a later step costs more', { star: 6, wakeSite: 607 }, { 5: 1 }, false],
  ['the next star can be paid after the ninth step', { star: 6, wakeSite: 609 }, { 71001: 10, [STONE]: 4 }, true],
  ['one soul is missing for the next star', { star: 6, wakeSite: 609 }, { 71001: 9, [STONE]: 4 }, false],
  ['the star is too low to awaken', { star: 4, wakeSite: 409 }, { 71001: 99, [STONE]: 99 }, false],
])('red dot for awakening: %s', (_name, fields, items, possible) => {
  Object.assign(itemCounts, items);
  expect(HeroData.getCanJXUP(own(LEANDROS, fields))).toBe(possible);
});

describe('red dots of tabs', () => {
  const mark = (tab: number, hero: HeroDataClass) => HeroData.HeroGetRed(tab, hero);

  it.each<[string, Partial<HeroDataClass>, Record<number, number>, boolean]>([
    ['all items are there', { star: 5 }, { 1: 2, 2: 1 }, true],
    ['one item is missing', { star: 5 }, { 1: 2 }, false],
    ['too few stars', { star: 4 }, { 1: 2, 2: 1 }, false],
    ['the items for the next quality are there', { star: 6, potential: 4 }, { 1: 9 }, true],
  ])('quality: %s', (_name, fields, items, shown) => {
    Object.assign(itemCounts, items);
    expect(mark(Tab.HERO_QUALITYID, own(LEANDROS, fields))).toBe(shown);
  });

  it('union: opening the page hides the dot for the day, except at the last star', () => {
    const hero = own(LEANDROS, { star: 5, heroUnion: [{ type: 1, lv: 1, num: 10 }], heroActUnion: 1 });
    itemCounts[71001] = 1;
    expect(mark(Tab.HERO_UNION, hero)).toBe(false);
    itemCounts[71001] = 2;
    expect(mark(Tab.HERO_UNION, hero)).toBe(true);
    // This is the mocked current time, so the page counts as opened today.
    stored.local1001 = '1700000000';
    expect(mark(Tab.HERO_UNION, hero)).toBe(false);
    // The stored time is still there; only the star has changed, to the last row of `HeroStar`.
    hero.star = 10;
    expect(mark(Tab.HERO_UNION, hero)).toBe(true);
  });

  // `items` is the amount of item 9. Step 101011 costs one and 101012 costs two, so a hero at
  // 101011 with one item gets no dot. From 101019 the next level is reached, where 101021 costs
  // three.
  it.each<[string, Partial<HeroDataClass>, number, boolean]>([
    ['a first job', { rank: 2 }, 0, true],
    ['no job below its conditions', { rank: 1 }, 0, false],
    ['the first step', { secondJob: 101 }, 1, true],
    ['the next step', { secondJob: 101, jobSite: 101011 }, 1, false],
    ['the next level after the last step', { secondJob: 101, jobSite: 101019 }, 3, true],
  ])('second jobs: %s', (_name, fields, items, shown) => {
    itemCounts[9] = items;
    expect(mark(Tab.HERO_TRANSFER, own(LEANDROS, fields))).toBe(shown);
  });

  it('phantoms: needs an open place and an unused card that suits the hero', () => {
    const card = (heroSkinId: number, bindUid = 0) =>
      ({ heroSkinId: BigInt(heroSkinId), bindUid: BigInt(bindUid) }) as never;
    const hero = own(LEANDROS, { phantomInfo: ['1,true,0,0', '2,false,0,0'] });
    // Each card fails for another reason: the first is bound, the second is limited to a quality
    // that the hero does not have, and the third is not meant for this hero.
    CharData.m_phantomCards = [card(1, 9), card(2), card(3)];
    expect(mark(Tab.HERO_PHANTOM, hero)).toBe(false);
    CharData.m_phantomCards.push(card(1));
    expect(mark(Tab.HERO_PHANTOM, hero)).toBe(true);
    // The only open place is now taken, so the free card no longer helps. The second place is
    // still closed.
    hero.phantomInfo[0] = '1,true,7,1';
    expect(mark(Tab.HERO_PHANTOM, hero)).toBe(false);
  });
});

describe('red dots for skill exchanges', () => {
  it('need a free related hero of the same quality, and disappear for the day once seen', () => {
    const hero = own(LEANDROS);
    expect(HeroData.getSkChangeRedp(hero)).toBe(false);
    // Her quality is 4 and his is 3, so she cannot be a partner.
    own(SORCHA);
    expect(HeroData.getSkChangeRedp(hero)).toBe(false);
    const partner = own(ALDRIC);
    expect(HeroData.getSkChangeRedp(hero)).toBe(true);
    // The number after the colon is the time until which the place is in use, here 60 seconds
    // ahead. The partner is therefore not free.
    partner.resonanceSks = [`0:${TimeUtil.curStimeStamp + 60}`];
    expect(HeroData.getSkChangeRedp(hero)).toBe(false);
    partner.resonanceSks = [];
    stored.HERO_SK_CHANGE_REDP = TimeUtil.curStimeStamp;
    expect(HeroData.getSkChangeRedp(hero)).toBe(false);
  });

  it('show heroes of the highest quality that a place can be bought', () => {
    // No other hero is owned, so this dot cannot come from a possible partner.
    const hero = own(KENJI);
    expect(HeroData.getSkChangeRedp(hero)).toBe(true);
    signs.add('resonance3sSk3');
    expect(HeroData.getSkChangeRedp(hero)).toBe(false);
  });

  // The costs of both heroes are added up, and equal items are merged. Quality 4 has no entry and
  // is charged like 3, which gives 5 + 5 = 10 of item 8. Quality 2 lies below the first entry and
  // adds nothing.
  it.each([
    [3, 4, ['3:8:10']],
    [5, 6, ['3:8:20', '3:9:1']],
    [6, 2, ['3:9:1']],
  ])('between qualities %i and %i cost %j', (a, b, cost) => {
    expect(HeroData.getSkChangeCost(a, b)).toEqual(cost);
  });
});

it('a series of talent upgrades ends with the page, and subtracts what its earlier steps cost', () => {
  // The argument is the last talent reached, and the result is the end of the page with the next
  // one. Site 9 therefore already leads to 18, and a site past the table stays at 18.
  expect([0, 8, 9, 17, 30].map((site) => HeroData.getEndPage(site))).toEqual([9, 9, 18, 18, 18]);
  const hero = own(LEANDROS, { talentSite: 3 });
  itemCounts[141001] = 9;
  HeroData.upDataNowUpSiver(hero);
  const plain = (text: string) => text.replace(/\[\/?color[^\]]*\]/g, '');
  // The texts read "left/needed". Talents 4 and 5 cost 40 and 50 silver, which leaves 1000 - 90 =
  // 910 for talent 6 at 60. Each talent also takes two of item 141001, so 9 - 4 = 5 are left.
  expect([0, 1].map((which) => plain(HeroData.getCostUpTalentResourse(4, 2, which)))).toEqual(['910/60', '5/2']);
});

it('lists the heroes who can use the items of a gift, up to the first awakening stone', () => {
  own(LEANDROS, { star: 6, strength: 5 });
  own(ALDRIC, { star: 3, strength: 9 });
  own(SORCHA, { star: 3 });
  const helped = (...ids: number[]) =>
    HeroData.getHeroAry(
      ids.map((id) => [3, id, 1]),
      0,
    ).map((hero) => hero.id);
  // The result may name a hero more than once.
  expect(helped(COMMON_SOUL, COMMON_SOUL, 141002, 71001)).toEqual([ALDRIC, LEANDROS, ALDRIC, LEANDROS]);
  // The stone adds Leandros, the only one here with six stars, and ends the search. The common
  // soul behind it would otherwise have added Aldric as well.
  expect(helped(NOBLE_SOUL, STONE, COMMON_SOUL)).toEqual([SORCHA, LEANDROS]);
  closed.add(Tab.HERO_ASCEND_STAR);
  expect(helped(COMMON_SOUL)).toEqual([]);
});

it('finds the stages that drop an item, once for each drop', () => {
  cities.set(1, { ordinaryStar: [3, 2] });
  // The last digits of the stage id hold city and stage: 90400102 is stage 2 of city 1. Its star
  // is the second entry of `ordinaryStar`, so 2. Item 77 stands twice in the rewards, hence two
  // equal results.
  expect(HeroData.getfbID(77)).toEqual(
    [1, 2].map(() => expect.objectContaining({ id: 90400102, cityID: 1, instanceID: 2, isLock: 0, star: 2 })),
  );
  // City 2 is not in `cities`, so its stage is locked and has no star.
  expect(HeroData.getfbID(78)).toEqual([expect.objectContaining({ cityID: 2, isLock: 1, star: null })]);
});

// The last number is a value of `SoulUse`. Only souls are given here: a star is offered with 10 of
// them although the 4 stones are lacking.
it.each<[string, Partial<HeroDataClass> | null, number, number]>([
  ['activate', null, 6, 1],
  ['nothing yet', null, 5, 3],
  ['a star', { star: 4 }, 10, 2],
  ['no star', { star: 4 }, 9, 3],
  ['a union', { star: 5, heroUnion: [{ type: 1, lv: 1, num: 10 }] }, 2, 4],
  ['no union', { star: 5, heroUnion: [{ type: 1, lv: 1, num: 10 }] }, 1, 3],
])('a visit offers: %s', (_name, fields, souls, state) => {
  if (fields) own(LEANDROS, fields);
  itemCounts[71001] = souls;
  expect(HeroData.getHeroLocaStates(LEANDROS)).toBe(state);
});

it('the red dot for visits needs a free visit, or tokens for a paid one', () => {
  // No free visit is left, so the result depends on the tokens.
  cities.set(1, { passHeroValid: true, baifangFreeTimes: 0, baifangTimes: 2 });
  expect(HeroData.isHadVist()).toBe(false);
  itemCounts[GameDataConfig.RESOURCE_ID_VISIT] = 1;
  expect(HeroData.isHadVist()).toBe(true);
  closed.add(Tab.HERO_FRANGMENT);
  expect(HeroData.isHadVist()).toBe(false);
});
