/*
 * Runs the scene and panel managers in a headless engine and checks how scene changes start, wait,
 * fail and end. Package loads are replaced by a queue: a change puts its callback into `loads`,
 * and a test calls `load` to go on, so tests choose when and in which order loads finish. Scenes
 * write their entering and leaving to `log`. The managers are shared by all tests, so `beforeEach`
 * forces a return to the login and then empties the log.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import '../../engine/ui/elements';
import { Callback } from '../../engine/Callback';
import { loader } from '../../engine/Loader';
import { setReporter } from '../../engine/report';
import { startHeadless, type World } from '../../engine/testing/headless';
import { addHandlers } from '../../core/features';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { PanelManageLayer as Layer } from '../../core/PanelManageLayer';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto } from '../../proto/Proto';
import { ComponentBasis } from './ComponentBasis';
import { PanelManage } from './PanelManage';
import { PopPanelLogic } from './PopPanelLogic';
import { QF_SceneManage } from './QF_SceneManage';
import { ResourcesManager } from './ResourcesManager';
import { SceneBasis } from './SceneBasis';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { BuildData } from '../../home/BuildData';
import { CrossReport } from '../../pvp/season/CrossReport';
import { CrossSettlementLogic } from '../../pvp/season/CrossSettlementLogic';
import { ServerMissionLogic } from '../../events/ServerMissionLogic';
import { partOf } from '../../core/testing/partOf';

Object.assign(ManageBasis.classes, {
  beastPictures: () => [],
  BuildData,
  CrossReport,
  CrossSettlementLogic,
  LegionData: { isNeedPopJoinLegion: () => false },
  ServerMissionLogic,
  WorldMapData,
});

const { LOGIN, HOME, WMAP, RMAP, BATTLE } = SceneType;
const CITY = Proto.API.ProtoFaction_FactionGetAllCityInfoReq;
const SHOP = Proto.API.ProtoShop_TimeShopGetReq;

let log: string[] = [];
/**
 * Id of the scene whose `SceneEnable` throws an error; 0 for none.
 */
let broken = 0;
/** Name of a UI package that cannot be loaded. */
let lost = '';
let made = 0;
const player = { lv: 1, time: 1, isSmallGame: () => false, RMapStatus: true };

class TestScene extends SceneBasis {
  readonly number = ++made;

  override SceneEnable(): void {
    // Thrown before the log entry, so a broken scene leaves no `+` in `log`.
    if (broken === QF_SceneManage.CurrSceneID) throw new Error('a broken scene');
    log.push(`+${this.name}`);
  }

  override SceneDisable(): void {
    log.push(`-${this.name}`);
  }
}

class Curtain extends ComponentBasis {
  progress = 0;
  setProgress(share: number): void {
    this.progress = share;
  }
  setRecover(): void {}
}

// Each scene needs one package with its own name, so `lost = 'map'` makes only the world map fail.
for (const [ID, name] of [
  [LOGIN, 'login'],
  [HOME, 'home'],
  [WMAP, 'map'],
  [RMAP, 'field'],
  [BATTLE, 'battle'],
] as const) {
  QF_SceneManage.initSceneObject.push({ ID, name, _class: TestScene, resName: [name] });
}
PanelManage.initPanelObject.push(
  { name: Idx.SCENE_JUMP_ANIM, className: 'SceneJumpAnim', _class: Curtain, resName: [], parentID: Layer.TOPLAYER },
  {
    name: Idx.COMMON_MESSAGEBOX,
    className: 'MessageBox',
    _class: ComponentBasis,
    resName: [],
    parentID: Layer.MSAGBOXLAYER,
  },
  {
    name: Idx.GUIDE_DIALOG_TALK,
    className: 'GuideDialog',
    _class: ComponentBasis,
    resName: [],
    parentID: Layer.TOPLAYER,
  },
  { name: Idx.SHOP_DLG, className: 'Shop', _class: ComponentBasis, resName: [], parentID: Layer.PANELLAYER },
);
// Leaving the login waits only for requests with a handler. These two make `CITY` and `SHOP` the
// replies that the tests must give.
addHandlers({ ProtoFaction_FactionGetAllCityInfoReq: () => {}, ProtoShop_TimeShopGetReq: () => {} });

let loads: (() => void)[];
const scenes = QF_SceneManage.inst;
/** Finishes the pending loads, oldest first. */
const load = () => loads.splice(0).forEach((end) => end());
/**
 * Replies are due only when the change leaves the login. One round of `load` follows; a load that
 * starts during it stays queued, because `load` empties the queue before it runs the callbacks.
 */
const enter = (id: SceneType) => {
  scenes.changeScene(id, true);
  if (scenes.LoginMessageAll.length) answer(CITY, SHOP);
  load();
};
const answer = (...codes: number[]) => codes.forEach((code) => GameEventManager.eventMsg(code));

let world: World;
beforeAll(() => {
  world = startHeadless();
  setReporter(() => {});
  TemplateReader.useTables({});
  ManageBasis.CharData = partOf(player);
  ManageBasis.SceneManage = scenes;
  ManageBasis.PanelManage = PanelManage.inst;
  ManageBasis.PopPanelLogic = PopPanelLogic.inst;
  ResourcesManager.inst.AddPackage = (_names, complete) => void loads.push(() => complete?.run());
  // A lost package still runs its callback; the failure shows only in this answer.
  ResourcesManager.inst.IsAddPackage = (names) => !names.includes(lost);
  ResourcesManager.inst.GameingPreLoad = () => {};
});

beforeEach(() => {
  [broken, lost, loads, player.RMapStatus] = [0, '', [], true];
  enter(LOGIN);
  log = [];
});

describe('leaving the login', () => {
  it('waits for a reply or refusal to each request that has a handler', () => {
    scenes.changeScene(HOME);
    // A second reply to the same request does not stand in for the missing one: `SHOP` is still
    // open, so no load starts.
    answer(CITY, CITY);
    expect(loads.length).toBe(0);
    GameEventManager.event(GameEventType.REQUEST_FAILED, [SHOP, 700, undefined]);
    expect(loads.length).toBe(1);
    load();
    expect([scenes.CurrSceneID, scenes.PreviousSceneID, scenes.IsChangeScene, log]).toEqual([
      HOME,
      LOGIN,
      false,
      ['-login', '+home'],
    ]);
  });

  it('keeps the received replies when the target scene changes', () => {
    scenes.changeScene(HOME);
    answer(CITY);
    // Without `force`, a change is refused while another is under way; with it, the target moves
    // to the map. The reply to `CITY` still counts, so `SHOP` alone completes the wait.
    expect([scenes.changeScene(WMAP), scenes.changeScene(WMAP, true)]).toEqual([false, true]);
    answer(SHOP);
    load();
    expect(scenes.CurrSceneID).toBe(WMAP);
  });

  it('stops waiting when the player returns to the login', () => {
    scenes.changeScene(HOME);
    enter(LOGIN);
    // These replies come too late and must not start the load of the home scene.
    answer(CITY, SHOP);
    expect([scenes.CurrSceneID, loads.length]).toEqual([LOGIN, 0]);
  });
});

it('enters the scene requested last, whichever loads first', () => {
  enter(HOME);
  scenes.changeScene(WMAP);
  const [first] = loads;
  scenes.changeScene(BATTLE, true);
  // The outdated load of the map changes nothing. It is still in the queue, so `load` runs it a
  // second time, together with that of the battle.
  first();
  expect(scenes.CurrSceneID).toBe(HOME);
  load();
  expect([scenes.CurrSceneID, scenes.IsChangeScene]).toEqual([BATTLE, false]);
});

it('closes the loading screen when the session ends while a scene loads', () => {
  scenes.changeScene(HOME);
  const curtain = () => PanelManage.inst.IsPanelShow(Idx.SCENE_JUMP_ANIM);
  expect(curtain()).toBe(true);
  // Cancelled loads run their callbacks while the old scene is being left.
  const [cancelled] = (answer(CITY, SHOP), loads);
  const { clearUnLoaded } = loader;
  // Runs the callback of the home scene in the middle of the change to the login, where it must
  // neither enter home nor leave the loading screen open.
  loader.clearUnLoaded = () => cancelled();
  enter(LOGIN);
  loader.clearUnLoaded = clearUnLoaded;
  expect([curtain(), scenes.CurrSceneID, log.includes('+home')]).toEqual([false, LOGIN, false]);
});

it('retries a failed package once, then returns to the login with a message', () => {
  enter(HOME);
  lost = 'map';
  scenes.changeScene(WMAP);
  load();
  // The first load failed and queued one retry, while the old scene stays. The next `load` fails
  // the retry, and the last one finishes the load of the login.
  expect([scenes.CurrSceneID, loads.length]).toEqual([HOME, 1]);
  load();
  load();
  expect([scenes.CurrSceneID, PanelManage.inst.IsPanelShow(Idx.COMMON_MESSAGEBOX)]).toEqual([LOGIN, true]);
});

it('returns to the login with a message when a scene throws an error, and can leave it again', () => {
  broken = HOME;
  enter(HOME);
  // `enter` ended in the error; this finishes the load of the login that follows it.
  load();
  expect([scenes.CurrSceneID, scenes.IsChangeScene, PanelManage.inst.IsPanelShow(Idx.COMMON_MESSAGEBOX)]).toEqual([
    LOGIN,
    false,
    true,
  ]);
  broken = 0;
  enter(HOME);
  expect(log.at(-1)).toBe('+home');
});

it('completes a scene change despite errors in other features', () => {
  const fail = () => {
    throw new Error('bad news');
  };
  ManageBasis.PopPanelLogic = partOf({ m_aryPreloadingRes: [], popPanel: fail, closedWithAll() {} });
  ManageBasis.PlayerLogic = partOf({ dealBattleSyncDelayCache: fail });
  enter(HOME);
  // Kept now, because the trip to the battle and back changes the scene twice more with the same
  // failing features.
  const fromLogin = [scenes.CurrSceneID, scenes.IsChangeScene];
  enter(BATTLE);
  enter(HOME);
  ManageBasis.PopPanelLogic = PopPanelLogic.inst;
  ManageBasis.PlayerLogic = undefined as never;
  expect([fromLogin, scenes.CurrSceneID, scenes.IsChangeScene]).toEqual([[HOME, false], HOME, false]);
});

it('reuses the battle scene and recreates all others', () => {
  const number = () => (scenes.getCurrSceneInst() as TestScene).number;
  // Enters each scene before reading its number. Numbers such as 4, 9, 4, 10 pass: the battle
  // repeats its object, while home gets a new one.
  const visits = [BATTLE, HOME, BATTLE, HOME].map((id) => (enter(id), number()));
  expect([visits[0] === visits[2], visits[1] === visits[3]]).toEqual([true, false]);
});

describe('returning to the previous scene', () => {
  it('reopens its panels, and skips a closed field map', () => {
    enter(HOME);
    PanelManage.inst.showPanel(Idx.SHOP_DLG);
    enter(RMAP);
    enter(BATTLE);
    // Closed only after the visit, since a closed field map cannot be entered. Going back from the
    // battle must then pass over it to home.
    player.RMapStatus = false;
    let done = 0;
    expect(scenes.ComeBackScene(Callback.of(null, () => done++))).toBe(true);
    load();
    const shop = PanelManage.inst.getPanelById(Idx.SHOP_DLG)!;
    expect([scenes.CurrSceneID, done, PanelManage.inst.IsPanelShow(Idx.SHOP_DLG), shop.panelData?.isSceneBack]).toEqual(
      [HOME, 1, true, true],
    );
  });

  it('is refused without changes if there is no such scene', () => {
    player.RMapStatus = true;
    enter(RMAP);
    player.RMapStatus = false;
    enter(BATTLE);
    // Removes the oldest recorded scene, so that no open scene remains behind the closed field
    // map.
    QF_SceneManage.SceneRecording.shift();
    // A copy, because the check must notice changes made to the recorded array itself.
    const before = [...QF_SceneManage.SceneRecording];
    expect([scenes.ComeBackScene(), scenes.IsChangeScene, QF_SceneManage.SceneRecording]).toEqual([
      false,
      false,
      before,
    ]);
  });
});

it('refuses a closed field map even with `force`, and unknown scenes; for the current scene, runs the callback at once', () => {
  let done = 0;
  player.RMapStatus = false;
  // The elements run from left to right, so `done` is read after the callback. The change to the
  // current scene returns false although its callback runs.
  expect([
    scenes.changeScene(RMAP, true),
    scenes.changeScene(99),
    scenes.changeScene(
      LOGIN,
      false,
      Callback.of(null, () => done++),
    ),
    done,
  ]).toEqual([false, false, false, 1]);
});

it('offers the simple graphics mode in a slow scene, but not during loading or a dialog', () => {
  TemplateReader.useTables({ PlayerSetting: { key: ['id', 'lv'], data: [[8, 1]] } });
  vi.spyOn(SysGameConfig, 'getFrameLag').mockReturnValue(2);
  const scene = new (class extends SceneBasis {
    override isShowLowPerformanceTips = true;
  })();
  const isAskedWithin = (seconds: number) => {
    world.advance(seconds * 1000);
    return PanelManage.inst.IsPanelShow(Idx.COMMON_MESSAGEBOX);
  };
  const isAskedBelow = (cover: Idx) => {
    PanelManage.inst.showPanel(cover);
    const isAsked = isAskedWithin(30);
    PanelManage.inst.hidePanel(cover);
    return isAsked;
  };
  scene.SceneEnable();
  // Neither 30 covered seconds nor 5 open ones bring up the question, and 30 more under the dialog
  // do not either. The 10 open seconds after that do.
  expect([isAskedBelow(Idx.SCENE_JUMP_ANIM), isAskedWithin(5), isAskedBelow(Idx.GUIDE_DIALOG_TALK)]).toEqual([
    false,
    false,
    false,
  ]);
  expect(isAskedWithin(10)).toBe(true);
});
