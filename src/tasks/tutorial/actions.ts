import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig as S } from '../../core/SysGameConfig';

/** Cities that burn when the enemy comes. */
const SPECIAL_CITY = [1, 2, 3, 4, 5, 9, 10];
const NO_GROUP = 1;
const MADE_UP_GROUP = 2;
/** How far the lesson has come on the field map. */
const FIELD_BEGINS = 0;
const FIELD_IS_REAL = 2;
const SKIP_SHOW = 'PUB_SKIP_ANI';

type Actions = Record<string, () => void>;

/** Before its scene is entered. */
const FIRST: Actions = {
  ClearFire: () => ManageBasis.WorldMap.inst?.clearFire(),
  up_build_Stop_time: () => stopBuilding(true, false),
  initQinHuang() {
    S.GUIDE_GROUP_FAKE_DATA = NO_GROUP;
    ManageBasis.classes.ResouMapData.GuideIdx = FIELD_BEGINS;
    // Whoever stands on the map already gets no news of his start area.
    ManageBasis.classes.ResouMapData.RMapGuideResJudgment();
  },
  normalQinHuangData: () => void (ManageBasis.classes.ResouMapData.GuideIdx = FIELD_IS_REAL),
  fakeGroup2: () => void (S.GUIDE_GROUP_FAKE_DATA = MADE_UP_GROUP),
  PubGuide() {
    S.GUIDE_IS_PUB_GUIDE = true;
    // The player sees whom he calls.
    ComFunConfig.SaveLocalUserData(SKIP_SHOW, false);
  },
  PubGuideOver: () => void (S.GUIDE_IS_PUB_GUIDE = false),
};

/** In its scene. */
const SECOND: Actions = {
  AllCityFire() {
    ManageBasis.WorldMap.inst?.MoveToCity(1, false);
    ManageBasis.WorldMap.inst?.setOnFire(SPECIAL_CITY, true);
  },
  playGuideAni: () => GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI),
  destroyGuideAni: () => GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI_DESTROY),
  showfire: fire,
  showFunIconAndFire: fire,
};

/** When it is done. */
const THIRD: Actions = {
  unLockCity: () => ManageBasis.WorldMap.inst?.unLockCity(),
  clearQinHuangData: leaveField,
  up_build_Use_CDItem: () => stopBuilding(S.GUIDE_UPDATE_BUILD_STOPTIME, true),
  up_build_Start_time: () => stopBuilding(false, S.GUIDE_UPDATE_BUILD_STOPTIME2),
};

const run = (actions: Actions) => (action: string) => {
  if (Object.hasOwn(actions, action)) actions[action]();
};

/** What a step does besides what it shows, by its keyword. */
export const doActionFirst = run(FIRST);
export const doActionSecond = run(SECOND);
export const doActionThird = run(THIRD);

/** A tutorial that ends anywhere leaves the game as it is without one. */
export function undoActions(): void {
  S.GUIDE_IS_PUB_GUIDE = false;
  if (S.GUIDE_GROUP_FAKE_DATA) {
    leaveField();
    ManageBasis.classes.ResouMapData.RMapGuideResJudgment();
    ManageBasis.classes.ResouMapLogic.sendGetAllMarchRouteInfo();
  }
  if (S.GUIDE_UPDATE_BUILD_STOPTIME || S.GUIDE_UPDATE_BUILD_STOPTIME2) stopBuilding(false, false);
  ManageBasis.WorldMap.inst?.clearFire();
}

/** The field map has the real groups, elements and marches again. */
function leaveField(): void {
  const { ResouMapData, ResouMapLogic, TiledResouMap } = ManageBasis.classes;
  S.GUIDE_GROUP_FAKE_DATA = 0;
  ResouMapData.GuideIdx = FIELD_IS_REAL;
  ResouMapLogic.clearData();
  TiledResouMap.inst?.getQingHuangTreasureInfo();
  TiledResouMap.inst?.createMatching();
}

function stopBuilding(stopped: boolean, nearlyDone: boolean): void {
  S.GUIDE_UPDATE_BUILD_STOPTIME = stopped;
  S.GUIDE_UPDATE_BUILD_STOPTIME2 = nearlyDone;
  GameEventManager.event(E.UPDATE_LEFT_TIME);
}

function fire(): void {
  ManageBasis.WorldMap.inst?.setOnFire(SPECIAL_CITY);
  openPanel(PanelManageIdx.COMMON_WARNEFFECT, { static: 1 });
}
