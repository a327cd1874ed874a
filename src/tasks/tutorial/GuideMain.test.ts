/*
 * Runs lessons of the tutorial against started panels and checks when a step waits, continues or
 * ends. Most tests drive the shared `GuideMain.instance`: they set the scene and the player's
 * progress, start a step with `RunGuide`, send game events, and move the time with
 * `world.advance`. The last two give single rows to a `GuideRunManage` of their own. Since the
 * instance, the scene and `CharData` outlive a test, each test sets the progress it depends on and
 * ends its lesson when it finishes.
 */
import { beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { BattleViewLogic } from '../../battle/view/BattleViewLogic';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { catchRequests } from '../../core/testing/sentRequests';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { makeComponent } from '../../engine/testing/component';
import type { World } from '../../engine/testing/headless';
import { root } from '../../engine/ui/UiRoot';
import { CharData } from '../../player/CharData';
import { GameUI } from '../../ui/framework/GameUI';
import { loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../register';
import { GuideMain } from './GuideMain';
import { GuideRunManage } from './GuideRunManage';
import { GuideType } from './GuideType';
import { BATTLE_SCENE, rowOf } from './steps';
import { partOf } from '../../core/testing/partOf';

let world: World;
/**
 * Numbers of the steps with which the lessons start. Tests reach a later step by adding to them,
 * so `TASKS_LESSON + 1` is step 402.
 */
const TRIALS_LESSON = 201;
const TASKS_LESSON = 401;
const CITY_WARS_LESSON = { lv: 12, step: 1601 };

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.WMAP });
  // `CharData` is the real object, so the tests can change the player's progress through it. The
  // others are reduced to what the lessons need here: a connected socket, a log that drops its
  // lines, and no world map.
  Object.assign(ManageBasis, {
    CharData,
    GameSocket: { isConnected: () => true },
    PlayerLogic: { sendPlayerLogPanel() {} },
    WorldMap: { inst: null },
  });
  Object.assign(ManageBasis.classes, { WorldMapData: { getPreCityData: () => undefined, getCityHeroIdx: () => 1 } });
});

it('a level reached during a lesson starts its own lesson, even if the first one is skipped', () => {
  const { instance } = GuideMain;
  // Registered before the lesson starts, so that the shared instance is released even if an
  // expectation fails.
  onTestFinished(() => instance.guideOver());
  const level = vi.spyOn(CharData, 'lv', 'get').mockReturnValue(CITY_WARS_LESSON.lv - 1);
  instance.RunGuide(TASKS_LESSON);
  // The level rises from 11 to 12 while the lesson about tasks is still running.
  level.mockReturnValue(CITY_WARS_LESSON.lv);
  // Skips the running lesson. The lesson of level 12 must start all the same, at step 1601.
  GameEventManager.event(GameEventType.GUIDE_STEP_JUMP);
  expect(instance.m_curGuideId).toBe(CITY_WARS_LESSON.step);
});

it('the lesson of a new level waits until the player has closed the open panel', () => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideStep = -1;
  // Emptied in place, so that save points reached in earlier tests do not count as done.
  CharData.GuideDone.length = 0;
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(CITY_WARS_LESSON.lv);
  const { PanelManage } = ManageBasis;
  PanelManage.showPanel(PanelManageIdx.TASK_DLG);
  // Passes the old level, 11, while `CharData.lv` already gives 12, as after a level-up.
  instance.isHaveGuide(CITY_WARS_LESSON.lv - 1);
  world.advance(5000);
  // The player has reconnected, and the server has stored the step of the new lesson. The lesson must still wait until
  // the open panel is closed.
  CharData.GuideStep = CITY_WARS_LESSON.step;
  GameEventManager.event(GameEventType.LOGIN_REGISTER_SUCCESS);
  // Neither the 5 seconds nor the login may start the lesson or close the player's panel.
  expect([SysGameConfig.GUIDE_ONGOING, PanelManage.IsPanelShow(PanelManageIdx.TASK_DLG)]).toEqual([false, true]);
  PanelManage.hidePanel(PanelManageIdx.TASK_DLG);
  world.advance(1000);
  expect(SysGameConfig.GUIDE_CURSTEPID).toBe(CITY_WARS_LESSON.step);
});

it('the next step waits until the player has closed the panel that he chose after a defeat', () => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideDone.length = 0;
  const { PanelManage } = ManageBasis;
  const isShown = (panel: PanelManageIdx) => PanelManage.IsPanelShow(panel);
  // This panel was open before the battle and opens again with the map.
  const cameBack = PanelManageIdx.BAG_DLG;
  const chosen = PanelManageIdx.TASK_DLG;
  // The lesson starts during a battle. The scene then changes back to the map, as it does after a
  // defeat.
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.BATTLE });
  instance.RunGuide(TASKS_LESSON);
  world.advance(500);
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.WMAP });
  PanelManage.showPanel(cameBack);
  // The key "daily" opens the panel for tasks, which is `chosen`.
  BattleViewLogic.failJump(partOf({ attArr: [] }), { key: 'daily' });
  world.advance(5000);
  expect([isShown(chosen), isShown(PanelManageIdx.GUIDE_DIALOG_TALK)]).toEqual([true, false]);
  PanelManage.hidePanel(chosen);
  world.advance(500);
  // Only the panel that the player chose holds the lesson up. The one that came back by itself is
  // closed for the next step.
  expect([isShown(cameBack), isShown(PanelManageIdx.GUIDE_DIALOG_TALK)]).toEqual([false, true]);
});

// A player who leaves causes nothing but the change of scene, so that case has an empty function.
// A defeat also opens a panel through `failJump`.
it.each([
  ['left', () => {}],
  ['lost', () => BattleViewLogic.failJump(partOf({ attArr: [] }), { key: 'daily' })],
])('a lesson about the rewards of a battle ends if the player has %s the battle', (_how, end) => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideDone.length = 0;
  const { PanelManage, SceneManage } = ManageBasis;
  Object.assign(SceneManage, { CurrSceneID: SceneType.BATTLE });
  instance.RunGuide(TRIALS_LESSON + 5);
  world.advance(500);
  Object.assign(SceneManage, { CurrSceneID: SceneType.WMAP });
  // The panel from which the player started the battle opens again. The lesson must end nevertheless.
  PanelManage.showPanel(PanelManageIdx.BAG_DLG);
  // The panel would otherwise stay open for the following tests.
  onTestFinished(() => PanelManage.hideAllNoMainUI());
  end();
  world.advance(3000);
  expect(SysGameConfig.GUIDE_ONGOING).toBe(false);
});

it('the demo war may take time to load, and the lesson continues when the player leaves the war', async () => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideDone.length = 0;
  let load = (_war: object) => {};
  // The promise runs its function at once, so `load` is already the real `resolve` when the lesson
  // asks for the war.
  const code = new Promise((resolve) => void (load = resolve));
  Object.assign(ManageBasis.classes, { CityWarSim: { initSim: () => code } });
  instance.RunGuide(CITY_WARS_LESSON.step + 1);
  // Even 20 seconds of loading must not make the lesson give up or move on from step 1602.
  world.advance(20_000);
  expect(SysGameConfig.GUIDE_CURSTEPID).toBe(CITY_WARS_LESSON.step + 1);
  load({});
  // Code that waits for a promise goes on only when the test yields. Without this line, the war
  // would still count as loading below.
  await code;
  // Makes the war the only panel that seems open. Restoring the spy later has the effect of
  // closing the war.
  const war = vi
    .spyOn(ManageBasis.PanelManage, 'IsPanelShow')
    .mockImplementation((id) => id === PanelManageIdx.CITY_WAR_DLG);
  world.advance(500);
  // Reports the result of the war, then closes the war. The lesson must continue.
  GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
  war.mockRestore();
  world.advance(3000);
  // The lesson moves from step 1602 to 1605.
  expect(SysGameConfig.GUIDE_CURSTEPID).toBe(CITY_WARS_LESSON.step + 4);
});

it('taps that a feature has blocked are unblocked while the lesson waits for the player to close a panel', () => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideDone.length = 0;
  instance.RunGuide(TASKS_LESSON + 1);
  world.advance(500);
  ManageBasis.PanelManage.showPanel(PanelManageIdx.TASK_DLG);
  world.advance(500);
  GameEventManager.event(GameEventType.GUIDE_SHOW_MASK);
  // A function, because the cover must be looked up anew at each check.
  const cover = () => GameUI.guideLayer.children.find(({ name }) => name === 'Guide Mask');
  // Proves that the cover was there. Otherwise the last expectation would also pass if the event
  // had done nothing.
  expect(cover()).toBeDefined();
  world.advance(200);
  expect(cover()).toBeUndefined();
});

it('the highlighted target receives the exact position of the tap, so that a map does not take it for a drag', () => {
  const city = makeComponent({ width: 100, height: 100 });
  // The city covers x from 600 to 700 and y from 300 to 400, so both points of the tap lie on it.
  // At index 0 it is below the mask, which has to pass the tap on.
  root.addChildAt(city, 0).setXY(600, 300);
  onTestFinished(() => city.dispose());
  const pressed: (string | number)[][] = [];
  for (const type of ['down', 'up', 'click'] as const)
    city.on(type, null, ({ stageX, stageY }: PointerInfo) => pressed.push([type, stageX, stageY]));
  openPanel(PanelManageIdx.GUIDE_DIALOG_MASK, { com: city });
  world.advance(1000);
  stage.input.pointerDown(1, 610, 380);
  // The finger slips by 2 and 3 pixels. "down" must keep the first position, while "up" and
  // "click" get the last one.
  stage.input.pointerMove(1, 612, 383);
  stage.input.pointerUp(1, 612, 383);
  expect(pressed).toEqual([
    ['down', 610, 380],
    ['up', 612, 383],
    ['click', 612, 383],
  ]);
});

it('a talk step in a battle shows no text and ends by itself', () => {
  const end = vi.fn();
  const steps = new GuideRunManage(vi.fn(), vi.fn());
  onTestFinished(() => steps.clear());
  // Changes a real talk step so that it belongs to a battle. The unusual `next` shows that `end`
  // receives the value of the row.
  steps.run({ ...rowOf(TASKS_LESSON)!, scene: BATTLE_SCENE, next: 7 }, end);
  expect(ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.GUIDE_DIALOG_TALK)).toBe(false);
  world.advance(1000);
  expect(end).toHaveBeenCalledWith(7);
});

it('an animation on a map ends when its feature reports it, or when the field map is ready for the first time', () => {
  const end = vi.fn();
  const steps = new GuideRunManage(vi.fn(), vi.fn());
  onTestFinished(() => steps.clear());
  const shows = [GameEventType.RMAP_GUIDE_RES_UPDATA, GameEventType.GUIDE_STEP_SUCCESSANDNEXT];
  // The third round repeats the event of the field map. It is no longer the first time, so that
  // step must not end, and three runs give only two calls.
  for (const ends of [...shows, shows[0]]) {
    steps.run({ ...rowOf(TASKS_LESSON)!, scene: -1, type: GuideType.GUIDE_BATTLE }, end);
    GameEventManager.event(ends);
    world.advance(100);
  }
  expect(end).toHaveBeenCalledTimes(2);
});
