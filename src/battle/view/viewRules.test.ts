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
import { follow, makeRoom } from './makeRoom';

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
  const unit = (
    defId: number,
    totaldmg: number,
    totalAddHpNum = 0,
    totalSufferHurtNum = 0,
    type = UNIT_TYPE_HERO,
    power = defId,
  ) => ({ defId, type, power, totaldmg, totalAddHpNum, totalSufferHurtNum }) as BattleUnitData;

  it('shares out whole percentages and brings the most valuable unit to the front, behind a mount', () => {
    const units = [unit(9, 10, 0, 0, UNIT_TYPE_MOUNT), unit(1, 100), unit(2, 100, 60), unit(3, 100)];
    expect(battleDataStatisticsSingle(units)).toBe(2);
    expect(units.map(({ defId }) => defId)).toEqual([9, 2, 1, 3]);
    expect(units.map(({ isMvp }) => !!isMvp)).toEqual([false, true, false, false]);
    expect(units.reduce((sum, { totalHurtPer }) => sum + totalHurtPer, 0)).toBe(100);
  });

  it('names the strongest hero when nobody has done anything', () => {
    expect(battleDataStatisticsSingle([unit(1, 0), unit(3, 0), unit(2, 0)])).toBe(3);
    expect(battleDataStatisticsSingle([])).toBe(0);
  });
});

it('hints at the greatest gaps first; ties follow the table, and what has no standard is left out', () => {
  const heroes = [
    { lv: 30, skillList: [] },
    { lv: 30, skillList: [] },
  ] as unknown as BattleUnitData[];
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
  ManageBasis.classes.ActivityLogic = { isPayFirst: () => 1 } as never;
  const battle = { playType: 1, type: BattleType.COMBAT_TYPE_ZX, instId: 100401, attArr: [] };
  BattleViewLogic.failJump(battle as unknown as BattleData, fail);
  expect(showPanel.mock.calls.map(([id]) => id)).toEqual([panel]);
});

it.each([
  ['a watched battle', { playType: 3 }, 0, true],
  ['an ordinary battle', { playType: 1 }, 100, false],
  ['one that may be skipped', { playType: 1, skipA: 1 }, 0, true],
  ['one that may be skipped later, too early', { playType: 1, skipB: '1' }, 29, false],
  ['one that may be skipped later', { playType: 1, skipB: '1' }, 30, true],
  ['the tutorial, too early', { playType: 2 }, 0, false],
])('knows whether a battle may be skipped: %s', (_name, battle, seconds, expected) => {
  expect(BattleViewLogic.jumpJudge({ timePass: () => seconds, ...battle } as BattleData)).toBe(expected);
});

it('finds heroes who answer each other, also through the parts of a skill', () => {
  const hero = (...FSkId: number[]) => ({ heroData: { FSkId, FSkLv: FSkId.map((id) => id * 10) } });
  const burns = hero(1);
  const answers = hero(3, 4);
  const chills = hero(5);
  const combos = BattleViewLogic.getFallBuffList([burns, null, answers, chills]);
  expect(combos.map(({ heroA, heroB, skA, skB, slvB }) => [heroA, heroB, skA.id, skB.id, slvB])).toEqual([
    [burns.heroData, answers.heroData, 1, 3, 30],
    [chills.heroData, answers.heroData, 5, 4, 40],
  ]);
});

it('gives the middle of a battle more room than its edges, in the same order, for either side', () => {
  const shown = (places: number[]) => places.map((x) => Math.round(BattleViewLogic.getX(x)));
  const places = [60, 560, 667, 774, 1274];
  const attacker = shown(places);
  expect(attacker).toEqual([...attacker].sort((a, b) => a - b));
  expect(attacker[3] - attacker[1]).toBeGreaterThan(1.3 * (places[3] - places[1]));
  expect(attacker[0]).toBeGreaterThan(0);
  BattleViewConfig.REVERSE = true;
  expect(shown(places)).toEqual([...attacker].reverse());
  BattleViewConfig.REVERSE = false;
});

it('lets heroes who stand on one spot step apart, and back when they are alone', () => {
  const hero = (x: number) => ({ x, y: 300, aside: { x: 0, y: 0 } }) as BattleAniBase;
  const one = hero(600);
  const other = hero(600);
  const move = (heroes: BattleAniBase[]) => {
    for (let step = 0; step < 300; step++) {
      makeRoom(heroes);
      for (const one of heroes) one.x = 600 + one.aside.x;
    }
  };
  move([one, other]);
  expect(other.x - one.x).toBeGreaterThan(90);
  move([one]);
  expect(Math.abs(one.x - 600)).toBeLessThan(2);
});

it('brings a fight that has left the middle of the field back to it, and shows a narrow one wider', () => {
  const { CAMERA, WIDTH, HEIGHT, SPREAD_Y } = BattleViewConfig;
  const places = [
    [200, 180],
    [360, 240],
  ];
  const shown = () =>
    places.map(([x, y]) => ({ x: BattleViewLogic.getX(x), y: BattleViewLogic.getY(y) }) as BattleAniBase);
  const before = shown();
  for (let step = 0; step < 1500; step++) follow(shown());
  const [one, other] = shown();
  Object.assign(CAMERA, { x: 0, y: 0, wide: 1, high: 1 });
  expect((one.x + other.x) / 2).toBeCloseTo(WIDTH / 2, 0);
  expect((one.y + other.y) / 2).toBeCloseTo(HEIGHT * SPREAD_Y[2], 0);
  expect(other.x - one.x).toBeGreaterThan(1.2 * (before[1].x - before[0].x));
});
