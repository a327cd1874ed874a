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

let world: World;
const OF_TRIALS = 201;
const OF_TASKS = 401;
const OF_CITY_WARS = { lv: 12, step: 1601 };

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.WMAP });
  Object.assign(ManageBasis, {
    CharData,
    GameSocket: { isConnected: () => true },
    PlayerLogic: { sendPlayerLogPanel() {} },
    WorldMap: { inst: null },
  });
  Object.assign(ManageBasis.classes, { WorldMapData: { getPreCityData: () => undefined, getCityHeroIdx: () => 1 } });
});

it('a level that came during a lesson brings its own one, also when the first is skipped', () => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  const level = vi.spyOn(CharData, 'lv', 'get').mockReturnValue(OF_CITY_WARS.lv - 1);
  instance.RunGuide(OF_TASKS);
  level.mockReturnValue(OF_CITY_WARS.lv);
  GameEventManager.event(GameEventType.GUIDE_STEP_JUMP);
  expect(instance.m_curGuideId).toBe(OF_CITY_WARS.step);
});

it('the lesson of a new level waits until the player has closed what he has gone to', () => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideStep = -1;
  CharData.GuideDone.length = 0;
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(OF_CITY_WARS.lv);
  const { PanelManage } = ManageBasis;
  PanelManage.showPanel(PanelManageIdx.TASK_DLG);
  instance.isHaveGuide(OF_CITY_WARS.lv - 1);
  world.advance(5000);
  // The line was cut meanwhile, and the server knows of the lesson.
  CharData.GuideStep = OF_CITY_WARS.step;
  GameEventManager.event(GameEventType.LOGIN_REGISTER_SUCCESS);
  expect([SysGameConfig.GUIDE_ONGOING, PanelManage.IsPanelShow(PanelManageIdx.TASK_DLG)]).toEqual([false, true]);
  PanelManage.hidePanel(PanelManageIdx.TASK_DLG);
  world.advance(1000);
  expect(SysGameConfig.GUIDE_CURSTEPID).toBe(OF_CITY_WARS.step);
});

it('the next step waits until the player has closed what he has chosen after a defeat', () => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideDone.length = 0;
  const { PanelManage } = ManageBasis;
  const isShown = (panel: PanelManageIdx) => PanelManage.IsPanelShow(panel);
  // It was open before the battle, and comes back with the map.
  const cameBack = PanelManageIdx.BAG_DLG;
  const chosen = PanelManageIdx.TASK_DLG;
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.BATTLE });
  instance.RunGuide(OF_TASKS);
  world.advance(500);
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.WMAP });
  PanelManage.showPanel(cameBack);
  BattleViewLogic.failJump({ attArr: [] } as never, { key: 'daily' });
  world.advance(5000);
  expect([isShown(chosen), isShown(PanelManageIdx.GUIDE_DIALOG_TALK)]).toEqual([true, false]);
  PanelManage.hidePanel(chosen);
  world.advance(500);
  expect([isShown(cameBack), isShown(PanelManageIdx.GUIDE_DIALOG_TALK)]).toEqual([false, true]);
});

it.each([
  ['left', () => {}],
  ['lost', () => BattleViewLogic.failJump({ attArr: [] } as never, { key: 'daily' })],
])('a lesson about the prizes of a battle ends for whoever has %s that battle', (_how, end) => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideDone.length = 0;
  const { PanelManage, SceneManage } = ManageBasis;
  Object.assign(SceneManage, { CurrSceneID: SceneType.BATTLE });
  instance.RunGuide(OF_TRIALS + 5);
  world.advance(500);
  Object.assign(SceneManage, { CurrSceneID: SceneType.WMAP });
  // What he came from is open again.
  PanelManage.showPanel(PanelManageIdx.BAG_DLG);
  onTestFinished(() => PanelManage.hideAllNoMainUI());
  end();
  world.advance(3000);
  expect(SysGameConfig.GUIDE_ONGOING).toBe(false);
});

it('the war that is shown is waited for while its code loads, and whoever has left it is led on', async () => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideDone.length = 0;
  let load = (_war: object) => {};
  const code = new Promise((resolve) => void (load = resolve));
  Object.assign(ManageBasis.classes, { CityWarSim: { initSim: () => code } });
  instance.RunGuide(OF_CITY_WARS.step + 1);
  world.advance(20_000);
  expect(SysGameConfig.GUIDE_CURSTEPID).toBe(OF_CITY_WARS.step + 1);
  load({});
  await code;
  const war = vi
    .spyOn(ManageBasis.PanelManage, 'IsPanelShow')
    .mockImplementation((id) => id === PanelManageIdx.CITY_WAR_DLG);
  world.advance(500);
  // Its result opens, and goes with the war.
  GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
  war.mockRestore();
  world.advance(3000);
  expect(SysGameConfig.GUIDE_CURSTEPID).toBe(OF_CITY_WARS.step + 4);
});

it('what a feature covers while a lesson waits for a player in his window is free again at once', () => {
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  CharData.GuideDone.length = 0;
  instance.RunGuide(OF_TASKS + 1);
  world.advance(500);
  ManageBasis.PanelManage.showPanel(PanelManageIdx.TASK_DLG);
  world.advance(500);
  GameEventManager.event(GameEventType.GUIDE_SHOW_MASK);
  const cover = () => GameUI.guideLayer.children.find(({ name }) => name === 'Guide Mask');
  expect(cover()).toBeDefined();
  world.advance(200);
  expect(cover()).toBeUndefined();
});

it('what the light shows is pressed where the finger is: a map must not take its slip for a drag', () => {
  const city = makeComponent({ width: 100, height: 100 });
  root.addChildAt(city, 0).setXY(600, 300);
  onTestFinished(() => city.dispose());
  const pressed: (string | number)[][] = [];
  for (const type of ['down', 'up', 'click'] as const)
    city.on(type, null, ({ stageX, stageY }: PointerInfo) => pressed.push([type, stageX, stageY]));
  openPanel(PanelManageIdx.GUIDE_DIALOG_MASK, { com: city });
  world.advance(1000);
  stage.input.pointerDown(1, 610, 380);
  stage.input.pointerMove(1, 612, 383);
  stage.input.pointerUp(1, 612, 383);
  expect(pressed).toEqual([
    ['down', 610, 380],
    ['up', 612, 383],
    ['click', 612, 383],
  ]);
});

it('a battle that catches its breath goes on by itself, without a word', () => {
  const end = vi.fn();
  const steps = new GuideRunManage(vi.fn(), vi.fn());
  onTestFinished(() => steps.clear());
  steps.run({ ...rowOf(OF_TASKS)!, scene: BATTLE_SCENE, next: 7 }, end);
  expect(ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.GUIDE_DIALOG_TALK)).toBe(false);
  world.advance(1000);
  expect(end).toHaveBeenCalledWith(7);
});

it('a show on a map ends with its feature, or when the wide land is ready for the first time', () => {
  const end = vi.fn();
  const steps = new GuideRunManage(vi.fn(), vi.fn());
  onTestFinished(() => steps.clear());
  const shows = [GameEventType.RMAP_GUIDE_RES_UPDATA, GameEventType.GUIDE_STEP_SUCCESSANDNEXT];
  for (const ends of [...shows, shows[0]]) {
    steps.run({ ...rowOf(OF_TASKS)!, scene: -1, type: GuideType.GUIDE_BATTLE }, end);
    GameEventManager.event(ends);
    world.advance(100);
  }
  expect(end).toHaveBeenCalledTimes(2);
});
