/*
 * Checks the rules behind the tactics with small tables of its own: bonuses of sites, attributes,
 * the list of tactics, red dots and the order in which heroes are offered. The numbers in the
 * tables are chosen so that a bonus credited to the wrong condition, or a quality read from the
 * wrong place, changes a result. `TacticalData`, the heroes, `itemCounts` and `closed` are shared
 * by all tests, so each test sets the counts and records on which it depends.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { startHeadless } from '../../engine/testing/headless';
import { CharData } from '../../player/CharData';
import { HeroData } from '../heroes/HeroData';
import { HeroDataClass } from '../heroes/HeroDataClass';
import { CampData } from '../troops/CampData';
import { TacticalData } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import { sortForSite } from './fillSites';
import { getAryPropByTactical } from './tacticGrants';
import { getRedPByType, isCanUpgreate, isHaveRedByPos, isShowRedP } from './tacticDots';
import { partOf } from '../../core/testing/partOf';
import { ItemId } from '../../core/testing/ids';

const { inst } = TacticalData;
const itemCounts: Record<string, number> = {};
/**
 * Ids of functions that the mocked `IsOpen` reports as closed. All others are open.
 */
const closed = new Set<number>();

/**
 * A unit on a site, as the server describes it. The uid 0 stands for an unlocked site without a
 * unit.
 */
const occupant = (uid: number, id = 0, star = 0) => ({ uid: BigInt(uid), id, star, lv: 1, rank: 1, yuanStar: 0 });
/**
 * The star comes before the level here, and the tactic is always 1000. `tactic({}, 0, 2)` thus
 * belongs to the step "100020".
 */
const tactic = (siteInfos: Record<string, ReturnType<typeof occupant>>, star = 0, lv = 1) => ({
  tid: 1000,
  siteInfos,
  lv,
  star,
  exp: 0,
});

beforeAll(() => {
  startHeadless();
  // A row for a site of tactic 1000. Its values must keep the order of the `key` list of `Method`
  // below: first the three conditions, then their three bonuses.
  const site = (id: number, bans: [string, string, string], bonuses: [number, number, number]) => [
    id,
    1,
    5,
    `3:${ItemId.GOLD}:10`,
    ...bans,
    ...bonuses,
    'atk_0_1000,def_100_7',
  ];
  TemplateReader.useTables({
    Method: {
      key: [
        'id',
        'type',
        'functionid',
        'cost',
        'ban1',
        'ban2',
        'ban3',
        'ban_addition1',
        'ban_addition2',
        'ban_addition3',
        'prop',
      ],
      data: [
        [1000, 1, 5, '3:9:10', '', '', '', 0, 0, 0, ''],
        site(1001, ['job:include:1', '', 'potential:include:4'], [1000, 0, 2000]),
        site(1002, ['', '', ''], [0, 0, 0]),
        site(1003, ['', 'job:include:1', 'country:include:2'], [9000, 0, 3000]),
        [2000, 2, 6, '-1', '', '', '', 0, 0, 0, ''],
        [2001, 2, 6, '-1', '', '', '', 0, 0, 0, ''],
        [3000, 2, 7, '3:9:10', '', '', '', 0, 0, 0, ''],
      ],
    },
    MethodItem: {
      key: ['id', 'star_max', 'addition', 'upCost'],
      data: [
        [100010, 1, 0, ''],
        [100011, 1, 2500, '3:8:1'],
        [100020, 1, 5000, '3:8:5'],
      ],
    },
    Hero: {
      key: ['id', 'potential', 'job', 'country'],
      data: [
        [1, 3, 1, 1],
        [2, 4, 1, 2],
        [3, 5, 1, 2],
      ],
    },
    ArmyStar: { key: ['id', 'Method'], data: [[4, 2000]] },
    HeroQuality: { key: ['id'], data: [[41]] },
    HeroStar: {
      key: ['id', 'Method'],
      data: [
        [1, 0],
        [4, 2000],
      ],
    },
  });
  ManageBasis.CharData = CharData;
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[id] ?? 0);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => !closed.has(Number(id)));
  // The first hero has risen above the quality in his table row. His bonus must depend on the higher quality.
  for (const [id, star, potential] of [
    [1, 4, 4],
    [2, 1, 3],
    [3, 1, 3],
  ])
    HeroData.getHero()[id] = Object.assign(new HeroDataClass(), { id, uid: 10 + id, star, potential });
});

it("gives attributes by the hero on a site, his stars and the tactic's level", () => {
  // Hero 1 gets 2000 for four stars, and 1000 + 2000 for his job and his quality of 4. That makes
  // 100 × 1.2 × 1.3 = 156 percent.
  const record = tactic({ 1001: occupant(11, 1, 4), 1002: occupant(0) }, 1);
  inst.init({ infos: [record] });
  // An empty condition between two others must not shift their bonuses.
  expect(inst.getBanCondition(1001)).toMatchObject({ basePercent: 156, countNum: 2 });
  // The step "100011" adds 2500, so the factor is 1.56 × 1.25 = 1.95. The fixed amount 1000
  // becomes 1950, and 7 becomes 13.65, rounded down to 13. The percentage of `def` is not raised.
  expect(getAryPropByTactical(record)).toEqual([
    { name: 'atk', Per: 0, base: 1950 },
    { name: 'def', Per: 0.01, base: 13 },
  ]);
  // This tactic belongs to another player, whose hero has the same uid by chance. The data of the player's own hero
  // must not be used.
  const others = tactic({ 1001: occupant(11, 1, 1) }, 1);
  // One star adds nothing, so even with both conditions met the result is at most 1000 × 1.3 ×
  // 1.25 = 1625. Both records have the id 1000, and `grantsOfSite` tells them apart by comparing
  // the objects.
  expect(getAryPropByTactical(others)[0].base).toBeLessThan(1950);
  // An unlocked empty site has an entry without a bonus, whereas a locked one has no entry.
  expect([inst.getBanCondition(1002)!.basePercent, inst.getBanCondition(1003)]).toEqual([undefined, null]);
});

it('counts the stars that troops gain while they are on a site', () => {
  const troop = { id: 101, uid: 21, star: 1, quality: 3 };
  const troops = vi.spyOn(CampData.inst, 'getCampByUid').mockReturnValue(partOf(troop));
  TacticalLogic.receiveLogin();
  inst.init({ infos: [{ ...tactic({ 2001: occupant(21, 101, 1) }), tid: 2000 }] });
  // Only the troop gains stars, while the record of the site still says 1. The expected 120
  // percent (2000 for four stars, no conditions) therefore has to come from the troop itself.
  troop.star = 4;
  GameEventManager.event(GameEventType.CAMP_UPDATA);
  expect(inst.getBanCondition(2001)!.basePercent).toBe(120);
  TacticalLogic.clearData();
  troops.mockRestore();
});

it('lists the open tactics and the next one, unlocked tactics first', () => {
  // Closes tactic 2000 but not 3000, which has function 7. The list ends with the first closed
  // tactic, so 3000 is missing from it although it is open.
  closed.add(6);
  inst.init({ infos: [] });
  expect([inst.getAryTacticalByType(2).map((row) => row.id), isShowRedP(0)]).toEqual([[2000], false]);
  itemCounts[9] = 10;
  // Ten of item 9 pay for tactic 1000 and also for 3000. The second type still gets no dot,
  // because 3000 is not in its list.
  expect([isShowRedP(0), getRedPByType(2)]).toEqual([true, false]);
  closed.clear();
});

it('has red dots for upgrades that can be paid and for heroes who suit a site better', () => {
  itemCounts[9] = 0;
  const marked = (record: ReturnType<typeof tactic>) => {
    inst.init({ infos: [record] });
    return [isCanUpgreate(record), isHaveRedByPos(1001)];
  };
  itemCounts[8] = 1;
  // The next step "100011" costs one of item 8, which the player has. Hero 1 reaches 156 percent
  // here and the others 110, so nobody suits the site better.
  expect(marked(tactic({ 1001: occupant(11, 1, 4) }))).toEqual([true, false]);
  // At star 1 of 1 the next step is "100020", which costs five of item 8. Hero 2 has 110 percent,
  // so hero 1 would be better.
  expect(marked(tactic({ 1001: occupant(12, 2, 1) }, 1))).toEqual([false, true]);
  // There is no step "100021", so the upgrades end here. An empty site gets a dot when a hero is
  // available for it.
  expect(marked(tactic({ 1001: occupant(0) }, 0, 2))).toEqual([false, true]);
});

it('sorts heroes for a site: free ones first, then by their bonus, then by quality', () => {
  // `MapHero` gives the site on which a hero is, by his uid. Heroes without an entry are free.
  const offered = (MapHero: Record<string, number>) => {
    Object.assign(inst, { MapHero });
    // Heroes 2 and 3 reach 130 percent by their country, hero 1 only 120 by his stars. If his job
    // earned the 9000 of the empty first condition, he would lead with 228. Of the two equal
    // heroes, 3 has the higher quality in the table.
    return sortForSite(1003, Object.values(HeroData.getHero())).map((hero) => hero.id);
  };
  // A condition without a bonus must not shift the bonuses of the others.
  expect(offered({})).toEqual([3, 2, 1]);
  // Hero 3 now occupies site 1001 and drops to the end, behind hero 1 with his lower bonus,
  // because being free counts first.
  expect(offered({ 13: 1001 })).toEqual([2, 1, 3]);
});
