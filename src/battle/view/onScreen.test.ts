/*
 * Plays whole battles in the real battle scene without a display, on a clock that the tests
 * advance by hand, and checks what is reported to the server and what the player sees. The
 * expected results come from running the same setup directly through the simulation. The tests
 * share one scene, one world and the list of caught reports, so a battle is usually ended and
 * answered before the next begins. A reward answer is built from the first report, so it can only
 * follow a finished, skipped or abandoned battle.
 */
import type { Container } from 'pixi.js';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { Requests } from '../../core/Requests';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import type { Callback } from '../../engine/Callback';
import type { World } from '../../engine/testing/headless';
import { sound } from '../../engine/Sound';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { root } from '../../engine/ui/UiRoot';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { PanelManage } from '../../ui/framework/PanelManage';
import { loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import { CampaginLogic } from '../CampaginLogic';
import '../register';
import { BattleBuffConfig } from '../sim/BattleBuffConfig';
import type { BattleBuffData } from '../sim/BattleBuffData';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleTemplate } from '../sim/BattleTemplate';
import type { BuffPlayData } from '../sim/BuffPlayData';
import { runBattle } from '../sim/runBattle';
import { SkillPlayData } from '../sim/SkillPlayData';
import { SkillProcData } from '../sim/SkillProcData';
import { BattleState } from '../sim/states';
import type { BattleSetup } from '../sim/types';
import { battleTables, sampleSetup } from '../testing/sampleBattle';
import { BattleScene } from './BattleScene';
import { BattleViewLogic } from './BattleViewLogic';
import { TeamSkillPlay } from './TeamSkillPlay';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { CampData } from '../../hero/troops/CampData';
import { CityWarLogic } from '../../citywar/CityWarLogic';
import { EquipData } from '../../items/EquipData';
import { HeroData } from '../../hero/heroes/HeroData';
import { partOf } from '../../core/testing/partOf';

// Code under test looks these classes up in the registry instead of importing them, as
// `openImprovement` does with `EquipData`, so they must be entered before a battle starts.
Object.assign(ManageBasis.classes, {
  ActivityPrivilegeLogic,
  CampData,
  CityWarLogic,
  EquipData,
  HeroData,
  WorldMapData,
});

const { API } = Proto;
let world: World;
/**
 * Battle reports that the client would have sent. `play` runs until the first one arrives, so a
 * test with several battles must empty the list between them.
 */
let reports: { star: number; validStr: string }[] = [];
const sceneChanges: string[] = [];

beforeAll(async () => {
  await loadPanelCode();
  // VIP level 9 matters for the tap test, which sets 15 as a requirement so that the skip button
  // stays locked.
  world = startPanels({}, { vipLv: 9, getHeadId: 1, getTotalPower: () => 1000 });
  // Pretends that the battle scene is already open. A scene change calls back at once, so no test
  // has to wait for one, and the way back is only noted.
  ManageBasis.SceneManage = {
    CurrSceneID: SceneType.BATTLE,
    visible: true,
    IsChangeScene: false,
    changeScene: (_id: number, _force: boolean, shown: Callback) => void shown.run(),
    ComeBackScene: () => void sceneChanges.push('back'),
  } as never;
  ManageBasis.PlayerLogic = partOf({ sendPlayerLogPanel: () => {} });
  ManageBasis.GameSocket = partOf({ canSend: () => true });
  ManageBasis.ActivityLogic = partOf({ getDataByPanelID: () => null });
  // Nothing leaves the test: the report at the end of a battle is kept, and other requests are
  // dropped.
  Requests.send = ((code: number, body: never) => {
    if (code === API.ProtoCampaign_CampaignBattleCallBackReq) reports.push(body);
  }) as never;
  useClientTables();
  // Muted, because sounds never end without an audio device. Each new sound would search through all earlier ones and
  // slow the tests down.
  sound.muted = true;
  // Index 0 puts the scene below the panels, so that they cover it.
  root.addChildAt(BattleScene.inst, 0);
  BattleScene.inst.SceneEnable();
});

beforeEach(() => {
  reports = [];
  sceneChanges.length = 0;
  ManageBasis.PanelManage.hideAll();
});

/**
 * `BattleTemplate` is static and shared by simulation and display. After a run with
 * `battleTables()` it is set up again with the client's reader, so that the scene does not go on
 * with the tables of that run.
 */
function useClientTables(): void {
  BattleTemplate.TemplateReader = TemplateReader;
  BattleTemplate.initConfig();
}

/**
 * Computes the battle without any display and returns its result string, which must equal the
 * `validStr` that the scene reports for the same setup.
 */
function expected(setup: BattleSetup): string {
  const { result } = runBattle(setup, battleTables());
  useClientTables();
  return result;
}

/**
 * Starts a battle and plays it in steps of 20 ms until it is reported. `skipAfter` counts from 0
 * and is checked after the second has passed: 0 skips after one second, 12 after thirteen, and
 * `Infinity` never. The limit of 400 seconds lets a battle without a report fail in the test's
 * expectations instead of running forever.
 */
async function play(setup: BattleSetup, skipAfter = Infinity): Promise<void> {
  CampaginLogic.beginBattle(setup, 1);
  // The battle begins only after the file of its opening animation has loaded.
  world.advance(5000);
  await world.settle();
  for (let second = 0; second < 400 && !reports.length; second++) {
    world.advance(1000, 20);
    if (second === skipAfter) BattleScene.inst.battleQuickEnd();
  }
}

/**
 * Plays the server's part: sends rewards for the current battle with the stars that the client
 * itself reported. It needs an entry in `reports`. The 8 seconds afterwards give the scene time to
 * react before the test goes on.
 */
function answer(): void {
  const { type, instId } = BattleScene.inst.battleData;
  CampaginLogic.recvBattleRewards({
    type,
    instId,
    star: reports[0].star,
    dropStr: '',
    params: '',
    level: 50,
    exp: 0,
  });
  world.advance(8000, 50);
}

/**
 * Numbers that would grow if a battle left something behind. `shownUnder` counts all descendants
 * but not the node itself: a node with two children, one of which has a child of its own, gives 3.
 */
const counts = () => ({ timers: timer.count, tweens: Tween.count, shown: shownUnder(BattleScene.inst.node) });
const shownUnder = (node: Container): number => node.children.reduce((sum, child) => sum + 1 + shownUnder(child), 0);

// Takes back the spies on `playerUid` and `Math.random`. The replacements from `beforeAll` are
// plain assignments and stay for the whole run.
afterEach(() => vi.restoreAllMocks());

it.each([
  ['a normal battle', { seed: 1 }, Infinity],
  ['two waves', { seed: 4, waves: 2 }, Infinity],
  ['mounts, weapons and drums', { seed: 5, special: true }, Infinity],
  ['a skipped battle', { seed: 2, special: true }, 12],
])('reports the same result as the server computes: %s', async (_name, options, skipAfter) => {
  const setup = sampleSetup({ level: 30, ...options });
  const result = expected(setup);
  await play(setup, skipAfter);
  expect(reports).toHaveLength(1);
  expect(reports[0].validStr).toBe(result);
  answer();
  // The stars decide which panel is right, and the other one is checked too, so showing both would
  // fail.
  const { panel, other } =
    reports[0].star > 0
      ? { panel: Idx.BATTLE_WIN, other: Idx.BATTLE_LOSE }
      : { panel: Idx.BATTLE_LOSE, other: Idx.BATTLE_WIN };
  expect([PanelManage.inst.IsPanelShow(panel), PanelManage.inst.IsPanelShow(other)]).toEqual([true, false]);
});

it.each([
  ['attacks', false],
  ['defends', true],
])(
  'a player who %s sees his soldiers on the left and in blue, in pictures that were loaded before',
  async (_, defends) => {
    const setup = sampleSetup({ seed: 1 });
    vi.spyOn(CharData, 'playerUid', 'get').mockReturnValue(7);
    // With the uid that `CharData` now returns, the defending side belongs to the player.
    if (defends) setup.defBaseArr[0].playerUid = '7';
    CampaginLogic.beginBattle(setup, 1);
    world.advance(5000);
    await world.settle();
    const { battleData, battleStage } = BattleScene.inst;
    const fileOf = (url: string) => url.split('#')[0];
    const loaded = BattleViewLogic.getPreLoadResArr(battleData).map(({ url }) => fileOf(url));
    const soldiers = battleStage.totalDisArr.filter(({ data }) => data!.type === BattleConfig.UNIT_TYPE_SOLDIER);
    const wrong = soldiers.filter((soldier) => {
      // The attackers are his own unless he defends: with `defends` true, a unit with `isAtt`
      // false is his, because false !== true.
      const isOwn = soldier.data!.isAtt !== defends;
      const isOnLeft = soldier.x < battleData.mapWidth / 2;
      const file = fileOf((soldier as unknown as { _resUrl: string })._resUrl);
      const isBlue = file.includes(`/${ResConfig.ANI_ARMY}/`);
      // A soldier is wrong if side or colour does not fit its owner, or if its file was missing
      // from the preloading list and had to be fetched during the battle.
      return isOnLeft !== isOwn || isBlue !== isOwn || !loaded.includes(file);
    });
    // The first value makes sure that there were soldiers at all. Without any, none could be
    // wrong.
    expect([soldiers.length > 0, wrong.length]).toEqual([true, 0]);
    // Leaving early also sends a report, with 0 stars, which `answer` needs.
    BattleScene.inst.battleEnd(true);
    answer();
  },
);

it('runs as fast with 15 frames per second as with 60', async () => {
  // Returns how much battle time passes in 6 seconds of the clock. The battle time counts down,
  // and measuring starts only once it moves, so the opening does not count. At 15 frames per
  // second a frame lasts about 67 ms, so the tolerance of 100 ms below allows for a difference of
  // one frame.
  const fought = async (perSecond: number) => {
    CampaginLogic.beginBattle(sampleSetup({ seed: 1 }), 1);
    world.advance(5000);
    await world.settle();
    const { battleData } = BattleScene.inst;
    const all = battleData.time;
    while (battleData.time === all) world.advance(20, 20);
    world.advance(6000, 1000 / perSecond);
    BattleScene.inst.battleEnd(true);
    answer();
    // `beforeEach` does not run between the two battles of this test, and `answer` would otherwise
    // read the first battle's report again.
    reports = [];
    return all - battleData.time;
  };
  const usual = await fought(60);
  expect(Math.abs((await fought(15)) - usual)).toBeLessThan(100);
});

it('units frozen in one wave walk in the next one, and new buffs show their effects again', async () => {
  CampaginLogic.beginBattle(sampleSetup({ seed: 4, waves: 2 }), 1);
  world.advance(5000);
  await world.settle();
  const { battleData, battleStage, playControl } = BattleScene.inst;
  // Plays at most 400 seconds, but stops in the pause between the waves, where the units of the
  // first wave are still in place.
  for (let i = 0; i < 4000 && battleData.state !== BattleState.BETWEEN_WAVES; i++) world.advance(100, 20);
  const fighters = battleStage.totalDisArr.filter(({ data }) => data!.alive && data!.isAtt && data!.armyMain);
  const freeze = () => {
    const buff = { key: BattleBuffConfig.BUFF_ICE, eff: BattleConfig.EFF_REVIVE } as BattleBuffData;
    for (const { index } of fighters)
      playControl.playBuff({ index, buff, action: BattleBuffConfig.BUFF_PLAY_ADD } as BuffPlayData);
  };
  // Counts the units whose effect is really displayed: the name alone is not enough, the animation
  // must also hang in the display tree.
  const marked = () =>
    fighters.filter(
      ({ buffEffRes, buffEffAni }) => buffEffRes === String(BattleConfig.EFF_REVIVE) && buffEffAni?.parent,
    ).length;
  freeze();
  expect([fighters.length > 0, marked()]).toEqual([true, fighters.length]);
  for (let i = 0; i < 100 && battleData.state === BattleState.BETWEEN_WAVES; i++) world.advance(100, 20);
  expect([fighters.some(({ _isPause }) => _isPause), marked()]).toEqual([false, 0]);
  // The same buff with the same effect once more: a unit that still took the effect for shown
  // would stay without it.
  freeze();
  expect(marked()).toBe(fighters.length);
  BattleScene.inst.battleEnd(true);
  answer();
});

it('after an early skip all figures of a soldier group stand together', async () => {
  await play(sampleSetup({ seed: 2 }), 0);
  const figures = BattleScene.inst.battleStage.totalDisArr.filter(({ data }) => data!.alive && data!.armyMainData);
  const away = figures.map(({ data, x, y }) => {
    const main = BattleScene.inst.battleStage.getUnitByIndex(data!.index)!;
    return Math.hypot(x - main.x, y - main.y);
  });
  // `Math.max` of an empty list is -Infinity, which would pass the next check, so there must be
  // some figures.
  expect(away.length).toBeGreaterThan(0);
  expect(Math.max(...away)).toBeLessThan(200);
  answer();
});

const { UNIT_TYPE_MOUNT: BEAST, UNIT_TYPE_ZHANGU: DRUM } = BattleConfig;
/**
 * The order matters: only the last entry has both helpers, and the expected stars are listed in
 * the same order.
 */
const HELPERS = [[], [BEAST], [DRUM], [BEAST, DRUM]];

/**
 * Builds a new setup on each call, in which the attacker keeps only the helpers in `kinds` and the
 * defender has none. So battles with the same seed differ only in the attacker's help.
 */
function helped(seed: number, kinds: readonly number[]): BattleSetup {
  const setup = sampleSetup({ seed, level: 30, special: true });
  const all = setup.atkBaseArr[0].baseMap!;
  setup.atkBaseArr[0].baseMap = Object.fromEntries(kinds.map((kind) => [kind, all[kind]]));
  setup.defBaseArr[0].baseMap = {};
  return setup;
}

/**
 * Seed at which the search begins for a battle that is won only with mount and drum. Which seed fits depends on the
 * strength of the heroes.
 */
let close = 142;

/**
 * Raises `close` until the battle is won with both helpers and lost in the three other cases. A
 * result that begins with `0|` is a defeat. The seed found stays in `close`, so the second test
 * case confirms it with four battles instead of searching again. At 500 the search gives up, and
 * the seed is returned unchecked.
 */
function closeBattle(): number {
  const tables = battleTables();
  const isWon = (kinds: readonly number[]) => !runBattle(helped(close, kinds), tables).result.startsWith('0|');
  while (close < 500 && !HELPERS.every((kinds) => isWon(kinds) === (kinds.length === 2))) close++;
  useClientTables();
  return close;
}

it.each([
  ['watched', Infinity],
  ['skipped', 12],
])('a drum and a mount together win a battle that is lost with only one of them: %s', async (_name, skipAfter) => {
  const seed = closeBattle();
  const stars = [];
  for (const kinds of HELPERS) {
    const result = expected(helped(seed, kinds));
    // An old report would end the loop in `play` before its first second.
    reports = [];
    await play(helped(seed, kinds), skipAfter);
    expect(reports[0].validStr).toBe(result);
    stars.push(reports[0].star);
    answer();
  }
  expect(stars).toEqual([0, 0, 0, expect.any(Number)]);
  expect(stars[3]).toBeGreaterThan(0);
});

it('shows the result of a battle that is computed without being shown', async () => {
  const setup = sampleSetup({ seed: 2, type: 108 });
  const result = expected(setup);
  // With `jump` set, the battle is not played in the scene: the report is there as soon as the
  // result has been received, without advancing the clock. The flag is static, so it is reset
  // below for the following tests.
  CampaginLogic.jump = true;
  CampaginLogic.beginBattle(setup, 1);
  CampaginLogic.recvBattleResult({ mask: setup.mask!, battleStr: '' });
  expect(reports).toMatchObject([{ validStr: result }]);
  await world.settle();
  answer();
  CampaginLogic.jump = false;
  expect(PanelManage.inst.IsPanelShow(reports[0].star > 0 ? Idx.BATTLE_WIN : Idx.BATTLE_LOSE)).toBe(true);
});

it('leaves no timers, tweens or display objects behind after a battle', async () => {
  const round = async (seed: number, skipAfter: number) => {
    // Fixed random numbers: they decide how many effects are shown at once and then kept for reuse, so the counts would
    // differ between runs.
    let draws = seed;
    // Each number follows from the one before and lies between 0 and 1. Seed 5 gives 5 * 16807 =
    // 84035 first, divided by 2147483647 about 0.00004. The products stay far below 2^53, so they
    // are exact. A seed of 0 would give only zeros.
    vi.spyOn(Math, 'random').mockImplementation(() => (draws = (draws * 16807) % 2147483647) / 2147483647);
    reports = [];
    await play(sampleSetup({ seed, special: true }), skipAfter);
    answer();
    PanelManage.inst.hideAll();
    BattleScene.inst.SceneDisable();
    world.advance(5000, 50);
    // Counted while the scene is disabled and after 5 more seconds, so that running effects have
    // had time to end. The scene is enabled again only afterwards, for the next round.
    const after = counts();
    BattleScene.inst.SceneEnable();
    return after;
  };
  // The first battles create objects that later battles use again. So the numbers of objects are compared only after
  // them.
  await round(7, Infinity);
  await round(6, 8);
  // Both compared rounds use seed 5 and follow the same skipped round, so a difference can only
  // come from what earlier battles left behind.
  const first = await round(5, Infinity);
  await round(6, 8);
  expect(await round(5, Infinity)).toEqual(first);
});

it('lets the player leave early and does not show the rewards of that battle', async () => {
  CampaginLogic.beginBattle(sampleSetup({ seed: 3 }), 1);
  world.advance(5000);
  await world.settle();
  world.advance(3000);
  BattleScene.inst.battleEnd(true);
  expect(reports).toMatchObject([{ star: 0, validStr: '' }]);
  expect(sceneChanges).toEqual(['back']);
  // The rewards arrive after the player has left. With 0 stars they would otherwise open the panel
  // for a defeat.
  answer();
  expect(PanelManage.inst.IsPanelShow(Idx.BATTLE_LOSE)).toBe(false);
});

it('a tap or double tap on the field switches the name labels once, a tap on a button does not', async () => {
  CampaginLogic.beginBattle(sampleSetup({ seed: 3 }), 1);
  world.advance(5000);
  await world.settle();
  const { battleStage, battleUI, battleData } = BattleScene.inst;
  // Skipping needs a higher VIP level than the player has.
  Object.assign(battleData, { skipA: '0', skipB: '0', skipD: '0', skipF: '15', skipG: '0' });
  world.advance(8000, 50);
  // Tells whether a tap changed the state of the name labels within 100 ms.
  const press = (x: number, y: number) => {
    const before = battleStage.nameDisState;
    world.click(x, y);
    world.advance(100);
    return battleStage.nameDisState !== before;
  };
  const field = [stage.width / 2, stage.height / 2] as const;
  // The second tap follows 100 ms after the first and so counts as part of a double tap: it must
  // not switch the labels back.
  expect([press(...field), press(...field)]).toEqual([true, false]);
  const skip = battleUI.view.getChild('btn_jump');
  const { x, y } = skip.localToStage(skip.width / 2, skip.height / 2);
  const LOCKED = 1;
  expect([battleUI.view.getController('c_skipshow').selectedIndex, press(x, y)]).toEqual([LOCKED, false]);
  BattleScene.inst.battleEnd(true);
  answer();
});

it('the names of troops never cover other names', async () => {
  CampaginLogic.beginBattle(sampleSetup({ seed: 1 }), 1);
  world.advance(5000);
  await world.settle();
  // The battle has begun, and the armies have met.
  world.advance(12_000, 20);
  const { battleStage } = BattleScene.inst;
  battleStage.disStar();
  world.advance(200, 20);
  const labels = battleStage.totalDisArr.flatMap(({ nameBar }) => (nameBar?.isShown ? nameBar : []));
  const readable = labels.filter(({ disobject }) => disobject.getChild('text_name').alpha > 0);
  const troops = readable.filter(({ isOfHero }) => !isOfHero);
  // Some labels must have been hidden. Otherwise no names were in each other's way, and the check
  // below would prove nothing.
  expect(readable.length).toBeLessThan(labels.length);
  // Only troops are checked, against all readable names including those of heroes. Two heroes'
  // names may overlap.
  for (const troop of troops) expect(readable.filter((other) => other !== troop && troop.covers(other))).toEqual([]);
  BattleScene.inst.battleEnd(true);
  answer();
});

it("a late tap on the enemy leader's card does not skip the battle", async () => {
  const setup = sampleSetup({ seed: 3, type: BattleType.COMBAT_TYPE_ZX });
  for (const side of setup.defBaseArr) Object.assign(side, { cardshow: 1, icon: 1001 });
  CampaginLogic.beginBattle(setup, 1);
  const isCard = () => PanelManage.inst.IsPanelShow(Idx.BATTLE_HERO_SHOW);
  // Waits first until the card is shown and then until it is gone, each time for at most 20
  // seconds.
  for (const until of [true, false]) {
    for (let i = 0; i < 200 && isCard() !== until; i++) {
      world.advance(100);
      await world.settle();
    }
  }
  Object.assign(BattleScene.inst.battleData, { skipD: '1' });
  const skip = BattleScene.inst.battleUI.view.getChild('btn_jump');
  const { x, y } = skip.localToStage(skip.width / 2, skip.height / 2);
  const isSkipped = (after: number) => {
    world.advance(after);
    world.click(x, y);
    world.advance(100);
    return reports.length > 0;
  };
  // The first tap comes 1100 ms after the card has closed and must do nothing. The second, at 3200
  // ms, hits the same spot and skips, which shows that the button works and the first tap was
  // really ignored.
  expect([isSkipped(1100), isSkipped(2000)]).toEqual([false, true]);
  answer();
});

it('the text of the opening animation is not compressed', () => {
  const { width, height } = UiPackage.createComponent('Battle/BattleUI')!.getChild('img_ani_text');
  expect(width / height).toBeGreaterThan(3);
});

it('shows one power skill of each side at a time, with the portrait of its caster', async () => {
  CampaginLogic.beginBattle(sampleSetup({ seed: 2 }), 1);
  world.advance(5000);
  await world.settle();
  const { playControl, battleData, battleStage } = BattleScene.inst;
  const heroes = (isAtt: boolean) => [...battleData.getUnitsByType(isAtt, BattleConfig.UNIT_TYPE_HERO)];
  const [first, second] = heroes(true);
  const [enemy] = heroes(false);
  // The second attacker casts last, so his plate replaces that of the first, while the enemy's
  // plate between them stays.
  for (const hero of [first, enemy, second]) playControl.playPowerSkillPre(hero, hero.skillList[0]);
  const plates = battleStage.midLayer.children.filter(({ item }) => item?.name === 'Com_SkillName');
  const portraits = (plates as UiOf<'Battle/Com_SkillName'>[]).map(
    (plate) => plate.getChild('com_head').getChild('icon').url,
  );
  expect(portraits).toEqual([enemy, second].map(({ defId }) => ResConfig.getHeroHeadUrl(defId)));
});

it('the display of a connect skill shows attacked enemies as targets, not supported allies', async () => {
  CampaginLogic.beginBattle(sampleSetup({ seed: 2 }), 1);
  world.advance(5000);
  await world.settle();
  const { playControl, procControl, battleData } = BattleScene.inst;
  const [caster, ally] = battleData.attArr;
  const [enemy] = battleData.defArr;
  const attack = caster.skillList[0];
  // Inherits everything from the attack skill and overrides only the action, so the caster's own
  // skill stays unchanged.
  const support = Object.assign(Object.create(attack), { action: 'addbuff' });
  const cast = SkillProcData.create(battleData, caster, attack);
  cast.actionArr = [SkillPlayData.create(caster, enemy, attack), SkillPlayData.create(caster, ally, support)];
  playControl.playTeamSkill(procControl!, undefined, [cast], 100, BattleBuffConfig.BUFF_ICE);
  expect(TeamSkillPlay._instance!.unitTargetArr.map(({ data }) => data)).toEqual([enemy]);
  TeamSkillPlay.stop();
});
