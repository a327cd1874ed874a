/*
 * Checks rules of the battle view with small made-up inputs: statistics, hints after a defeat,
 * skipping, skill combos, and the placing of units and field on the screen. One set of small
 * tables is installed before the tests run, so expected values follow from those rows and not from
 * real game data. Several tests change objects that the whole file shares, such as the view
 * settings, the camera and the stage. They put the old values back, because later tests compute
 * positions from the same objects.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { table } from '../../ui/framework/testing/panels';
import { TemplateReader } from '../../core/TemplateReader';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleAniBase } from './BattleAniBase';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic } from './BattleViewLogic';
import { battleDataStatisticsSingle } from './battleStatistics';
import { loseHints } from './loseHints';
import { fillField } from './arrangeFigures';
import { makeRoom } from './makeRoom';
import { stage } from '../../engine/Stage';
import { fieldOnScreen } from './fieldOnScreen';
import { partOf } from '../../core/testing/partOf';

const { UNIT_TYPE_HERO, UNIT_TYPE_MOUNT } = BattleConfig;

beforeAll(() => {
  TemplateReader.useTables({
    GameConfig: table('id data', [105041, '1,2,0.5']),
    BattleFailGuide: table(
      'id lvlimit herolv herostar heroskill herorank',
      [20, 20, 40, 10, 4, 2],
      [30, 30, 30, 12, 6, 3],
      [999, 1, 1, 3, 1, 1],
      [1000, 5, 4, 3, 2, 1],
    ),
    Skill: table(
      'id when action actParam judgeParam nxt',
      [1, 'time', 'atk', '0,100', '', 2],
      [2, 'time', 'addbuff', 'fire,5', '', 0],
      [3, 'fallbuff', 'atk', '0,100', 'fire,yun', 0],
      [4, 'fallbuff', 'atk', '0,100', 'ice', 0],
      [5, 'time', 'addbuff', 'preice,5', '', 0],
    ),
  });
});

describe('statistics', () => {
  // Power defaults to the id, so in a list of plain heroes the highest id is also the strongest.
  const unit = (
    defId: number,
    totaldmg: number,
    totalAddHpNum = 0,
    totalSufferHurtNum = 0,
    type = UNIT_TYPE_HERO,
    power = defId,
  ) => ({ defId, type, power, totaldmg, totalAddHpNum, totalSufferHurtNum }) as BattleUnitData;

  it('computes whole percentages and moves the most valuable unit to the front, behind a mount', () => {
    // Total damage is 310, so the shares are about 3.2% and three times 32.3%. Plain rounding
    // gives 3 + 32 + 32 + 32 = 99, which is why the sum of exactly 100 is checked below.
    const units = [unit(9, 10, 0, 0, UNIT_TYPE_MOUNT), unit(1, 100), unit(2, 100, 60), unit(3, 100)];
    expect(battleDataStatisticsSingle(units)).toBe(2);
    // The call reorders the array it is given. Units 1 and 3 keep their order although 3 has more
    // power.
    expect(units.map(({ defId }) => defId)).toEqual([9, 2, 1, 3]);
    expect(units.map(({ isMvp }) => !!isMvp)).toEqual([false, true, false, false]);
    expect(units.reduce((sum, { totalHurtPer }) => sum + totalHurtPer, 0)).toBe(100);
  });

  it('returns the strongest hero if no unit has dealt damage or healed', () => {
    expect(battleDataStatisticsSingle([unit(1, 0), unit(3, 0), unit(2, 0)])).toBe(3);
    expect(battleDataStatisticsSingle([])).toBe(0);
  });
});

it('sorts hints by the size of the gap, then by the table, and leaves out values without a standard', () => {
  const heroes = [
    { lv: 30, skillList: [] },
    { lv: 30, skillList: [] },
  ] as unknown as BattleUnitData[];
  // Compared with row 20, 5 of 10 stars give 50 and level 30 of 40 gives 75. Rank 9 of 2 is capped
  // at 100. `ridelv` has no column in the table, so it yields no hint.
  const hints = loseHints({ herolv: 30, herostar: 5, herorank: 9, lvlimit: 20, ridelv: 3 }, heroes, 20);
  expect(hints.map(({ key, per }) => [key, per])).toEqual([
    ['herostar', 50],
    ['herolv', 75],
    ['herorank', 100],
    ['lvlimit', 100],
  ]);
});

it.each([
  ['what was chosen opens', { key: 'daily' }, PanelManageIdx.TASK_DLG],
  ['without a choice the first purchase is offered', null, PanelManageIdx.ACTIVITY_PAY_FIRST],
])('after a defeat %s', (_name, fail, panel) => {
  const showPanel = vi.fn();
  ManageBasis.PanelManage = { getPanelUIParam: () => ({}), showPanel } as never;
  // The first purchase is available in both cases, so the first case also proves that a choice
  // takes precedence over the offer.
  ManageBasis.classes.ActivityLogic = partOf({ isPayFirst: () => 1 });
  const battle = { playType: 1, type: BattleType.COMBAT_TYPE_ZX, instId: 100401, attArr: [] };
  BattleViewLogic.failJump(battle as unknown as BattleData, fail);
  expect(showPanel.mock.calls.map(([id]) => id)).toEqual([panel]);
});

it.each([
  ['a watched battle', { playType: 3 }, 0, true],
  ['an ordinary battle', { playType: 1 }, 100, false],
  ['a battle that may be skipped', { playType: 1, skipA: 1 }, 0, true],
  ['a battle that may be skipped after 30 s, too early', { playType: 1, skipB: '1' }, 29, false],
  ['a battle that may be skipped after 30 s', { playType: 1, skipB: '1' }, 30, true],
  ['the tutorial battle, too early', { playType: 2 }, 0, false],
])('knows whether a battle may be skipped: %s', (_name, battle, seconds, expected) => {
  expect(BattleViewLogic.jumpJudge({ timePass: () => seconds, ...battle } as BattleData)).toBe(expected);
});

it('finds connect skills that react to a buff, even if a minor skill gives the buff', () => {
  // Levels are ten times the skill id, so a level taken from the wrong skill would show up in the
  // result.
  const hero = (...FSkId: number[]) => ({ heroData: { FSkId, FSkLv: FSkId.map((id) => id * 10) } });
  const burns = hero(1);
  const answers = hero(3, 4);
  const chills = hero(5);
  // Skill 1 gives no buff itself but leads to skill 2, which gives "fire"; the combo still names
  // skill 1. The buff "preice" of skill 5 sets off skill 4, which waits for "ice". The empty place
  // in the list is skipped.
  const combos = BattleViewLogic.getFallBuffList([burns, null, answers, chills]);
  expect(combos.map(({ heroA, heroB, skA, skB, slvB }) => [heroA, heroB, skA.id, skB.id, slvB])).toEqual([
    [burns.heroData, answers.heroData, 1, 3, 30],
    [chills.heroData, answers.heroData, 5, 4, 40],
  ]);
});

it('shows the middle of the field wider than its edges, for attackers and defenders', () => {
  const shown = (places: number[]) => places.map((x) => Math.round(BattleViewLogic.getX(x)));
  // The places mirror each other around 667: 60 + 1274 and 560 + 774 are both 1334. Only therefore
  // can the defender's view equal the attacker's in reverse order.
  const places = [60, 560, 667, 774, 1274];
  const attacker = shown(places);
  expect(attacker).toEqual([...attacker].sort((a, b) => a - b));
  expect(attacker[3] - attacker[1]).toBeGreaterThan(1.3 * (places[3] - places[1]));
  expect(attacker[0]).toBeGreaterThan(0);
  BattleViewConfig.REVERSE = true;
  expect(shown(places)).toEqual([...attacker].reverse());
  BattleViewConfig.REVERSE = false;
});

it('moves heroes apart who stand at the same place, and back when they are alone', () => {
  const hero = (x: number) =>
    ({ x, y: 300, aside: { x: 0, y: 0 }, baseScale: 1, data: { isAtt: true } }) as BattleAniBase;
  const one = hero(600);
  const other = hero(600);
  const move = (heroes: BattleAniBase[]) => {
    // Each step feeds the new offset back into the position, so the heroes need many steps to
    // settle.
    for (let step = 0; step < 300; step++) {
      makeRoom(heroes, []);
      for (const one of heroes) one.x = 600 + one.aside.x;
    }
  };
  move([one, other]);
  expect(other.x - one.x).toBeGreaterThan(90);
  move([one]);
  expect(Math.abs(one.x - 600)).toBeLessThan(2);
});

it('centres the armies on the field and stretches a narrow battle', () => {
  const { CAMERA, WIDTH, FEET } = BattleViewConfig;
  const places = [
    [200, 180],
    [360, 240],
  ];
  const shown = () =>
    places.map(([x, y]) => ({ x: BattleViewLogic.getX(x), y: BattleViewLogic.getY(y) }) as BattleAniBase);
  const before = shown();
  // Positions are computed anew in each step, because they depend on the camera that is being
  // adjusted.
  for (let step = 0; step < 1500; step++) fillField(shown());
  const [one, other] = shown();
  // The camera is reset before the expectations, so a failing one can't leave it moved for later
  // tests.
  Object.assign(CAMERA, { x: 0, y: 0, wide: 1, high: 1 });
  expect((one.x + other.x) / 2).toBeCloseTo(WIDTH / 2, 0);
  expect((one.y + other.y) / 2).toBeCloseTo((FEET.top + FEET.bottom) / 2, 0);
  expect(other.x - one.x).toBeGreaterThan(1.2 * (before[1].x - before[0].x));
});

it.each([1334, 1500, 1665, 1750])('the battlefield covers a screen that is %i wide and 750 high', (width) => {
  const size = { width: stage.width, height: stage.height };
  Object.assign(stage, { width, height: 750 });
  const { scale, x, y, height } = fieldOnScreen({ mapWidth: 1334, mapHeight: 750 } as BattleData);
  // The results are already computed, so the stage gets its size back before an expectation can
  // fail.
  Object.assign(stage, size);
  expect(Math.max(x, y)).toBeLessThanOrEqual(0);
  // With the left edge at 0 or further left, a screen 1665 wide needs a scale of at least 1665 /
  // 1334, about 1.25. `height` is compared without the scale, as it is already a size on the
  // screen.
  expect(x + 1334 * scale).toBeGreaterThanOrEqual(width);
  expect(y + height).toBeGreaterThanOrEqual(750);
});
