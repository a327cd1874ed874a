import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';

/** Cities that burn when the enemy attacks in the tutorial. */
const SPECIAL_CITY = [1, 2, 3, 4, 5, 9, 10];
const TUTORIAL_WITHOUT_GROUP = 1;
const TUTORIAL_WITH_FAKE_GROUP = 2;
/** Values of `ResouMapData.GuideIdx` at the start and at the end of the tutorial's lesson on the field map. */
const FIELD_LESSON_STARTS = 0;
const FIELD_LESSON_OVER = 2;
const SKIP_ANIMATION_KEY = 'PUB_SKIP_ANI';

type Actions = Record<string, () => void>;

/** Actions that run before the scene of a step is entered, by the step's `action`. */
const ACTIONS_BEFORE_SCENE: Actions = {
  ClearFire: () => ManageBasis.WorldMap.inst?.clearFire(),
  up_build_Stop_time: () => setBuildingTime({ isStopped: true, isNearlyDone: false }),
  initQinHuang() {
    SysGameConfig.GUIDE_GROUP_FAKE_DATA = TUTORIAL_WITHOUT_GROUP;
    ManageBasis.classes.ResouMapData.GuideIdx = FIELD_LESSON_STARTS;
    // Places the tutorial's objects now. Normally a message does this when the player enters the field map, but he may
    // be there already.
    ManageBasis.classes.ResouMapData.RMapGuideResJudgment();
  },
  normalQinHuangData: () => void (ManageBasis.classes.ResouMapData.GuideIdx = FIELD_LESSON_OVER),
  fakeGroup2: () => void (SysGameConfig.GUIDE_GROUP_FAKE_DATA = TUTORIAL_WITH_FAKE_GROUP),
  PubGuide() {
    SysGameConfig.GUIDE_IS_PUB_GUIDE = true;
    // The player must see which hero he summons, so the animation is not skipped.
    ComFunConfig.SaveLocalUserData(SKIP_ANIMATION_KEY, false);
  },
  PubGuideOver: () => void (SysGameConfig.GUIDE_IS_PUB_GUIDE = false),
};

/** Actions that run in the scene of a step, by the step's `action`. */
const ACTIONS_IN_SCENE: Actions = {
  AllCityFire() {
    const [firstCity] = SPECIAL_CITY;
    const isAnimated = false;
    ManageBasis.WorldMap.inst?.MoveToCity(firstCity, isAnimated);
    ManageBasis.WorldMap.inst?.setOnFireWithoutClouds(SPECIAL_CITY);
  },
  playGuideAni: () => GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI),
  destroyGuideAni: () => GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI_DESTROY),
  showfire: showAttack,
  showFunIconAndFire: showAttack,
};

/** Actions that run at the end of a step, by the step's `action`. */
const ACTIONS_AT_END: Actions = {
  unLockCity: () => ManageBasis.WorldMap.inst?.unLockCity(),
  clearQinHuangData: restoreFieldMap,
  up_build_Use_CDItem: () => setBuildingTime({ isNearlyDone: true }),
  up_build_Start_time: () => setBuildingTime({ isStopped: false }),
};

const runnerOf = (actions: Actions) => (action: string) => {
  if (Object.hasOwn(actions, action)) actions[action]();
};

/**
 * There is a function for each phase of a step. Each runs the step's `action` if it belongs to this phase, otherwise
 * nothing.
 */
export const doActionFirst = runnerOf(ACTIONS_BEFORE_SCENE);
export const doActionSecond = runnerOf(ACTIONS_IN_SCENE);
export const doActionThird = runnerOf(ACTIONS_AT_END);

/** Restores the normal state of the game, whatever step the tutorial ends at. */
export function undoActions(): void {
  SysGameConfig.GUIDE_IS_PUB_GUIDE = false;
  const isFieldMapFaked = SysGameConfig.GUIDE_GROUP_FAKE_DATA > 0;
  if (isFieldMapFaked) {
    restoreFieldMap();
    // Removes the objects that the tutorial has placed.
    ManageBasis.classes.ResouMapData.RMapGuideResJudgment();
    ManageBasis.classes.ResouMapLogic.sendGetAllMarchRouteInfo();
  }
  const isBuildingTimeChanged = SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME || SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME2;
  if (isBuildingTimeChanged) setBuildingTime({ isStopped: false, isNearlyDone: false });
  // Cities that the enemy has set on fire in the tutorial stop burning.
  ManageBasis.WorldMap.inst?.clearFire();
}

/** Shows the player's real groups, objects and marches on the field map again. */
function restoreFieldMap(): void {
  const { ResouMapData, ResouMapLogic, TiledResouMap } = ManageBasis.classes;
  SysGameConfig.GUIDE_GROUP_FAKE_DATA = 0;
  ResouMapData.GuideIdx = FIELD_LESSON_OVER;
  ResouMapLogic.clearData();
  TiledResouMap.inst?.getQingHuangTreasureInfo();
  TiledResouMap.inst?.createMatching();
}

/**
 * Changes the remaining time that a building under construction shows. The time stands still with `isStopped`, and is
 * short with `isNearlyDone`. What is not given stays as it is.
 */
function setBuildingTime({
  isStopped = SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME,
  isNearlyDone = SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME2,
}): void {
  SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME = isStopped;
  SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME2 = isNearlyDone;
  GameEventManager.event(E.UPDATE_LEFT_TIME);
}

/** Sets cities of the world map on fire, and lets the screen flash as a warning. */
function showAttack(): void {
  ManageBasis.WorldMap.inst?.setOnFire(SPECIAL_CITY);
  openPanel(PanelManageIdx.COMMON_WARNEFFECT, { static: 1 });
}
