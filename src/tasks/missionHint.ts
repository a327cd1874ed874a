import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { isWindowOpen, isAtHomeOrMap } from '../core/mayInterrupt';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { CharData } from '../player/CharData';
import { GuideMissionLogic } from './GuideMissionLogic';
import { type GuideMission, type GuideMissionRow, kindOf, MissionState } from './missionRows';
import { GUIDE_WEAK_TYPE } from './tutorial/GUIDE_WEAK_TYPE';
import { GuideWeak } from './tutorial/GuideWeak';

// Hint for a beginner who does nothing: a hand points at the current main mission

const CAMPAIGN_BATTLE_KIND = 2;
const FIRST_LEVEL_WITHOUT_HINTS = 60;
const HINT = GUIDE_WEAK_TYPE.GUIDE_MISSION_SIMPLE;

/** Called every second. Shows a hand that points at the current mission if a beginner can do it now. */
export function updateHint(mission: GuideMission | null, row: GuideMissionRow | null): void {
  if (!row || !mayShowHint()) return;
  const isHandShown = GuideWeak.inst.isWeakGuid(HINT);
  if (!canDoNow(mission, row)) {
    if (isHandShown) hideHand();
    return;
  }
  const shouldShowHand = !isWindowOpen() && !SysGameConfig.GUIDE_ONGOING;
  if (shouldShowHand !== isHandShown) registerHand(shouldShowHand);
  GameEventManager.event(E.SHOW_GUIDE_HAND, shouldShowHand);
  // Hides the hand again if a building that the mission needs is already marked.
  inspectHarvestWeak(row);
}

export function hideHand(): void {
  GuideWeak.inst.removeWeakGuid(HINT);
  CharData.m_nHomeNoOperTime = 0;
  GameEventManager.event(E.SHOW_GUIDE_HAND, false);
}

/** Hints are for beginners who are in their city or on the world map. */
function mayShowHint(): boolean {
  const hasMissions = GuideMissionLogic.getMissionArrInfo().length > 0;
  const isBeginner = CharData.lv < FIRST_LEVEL_WITHOUT_HINTS;
  return hasMissions && isBeginner && isAtHomeOrMap() && FunctionManage.inst.IsOpen(FunctionManageIdx.GUIDE_MISSION);
}

/** False if a hint would lead the player to a battle that he has just lost, or to a harvest that is not ripe. */
function canDoNow(mission: GuideMission | null, row: GuideMissionRow): boolean {
  const isBattle = kindOf(row) === CAMPAIGN_BATTLE_KIND;
  const powerAtDefeat = CharData.m_nZXBattleLosePower;
  if (isBattle && CharData.getTotalPower() <= powerAtDefeat) return false;
  const asksForHarvest = mission?.state === MissionState.OPEN && leadsToHarvest(row);
  return !asksForHarvest || ManageBasis.classes.BuildData.instance.isHarvest();
}

/** Hides the hand while buildings flicker because they can be harvested: one hint is enough. */
function inspectHarvestWeak(row: GuideMissionRow): void {
  const isHintInCity = ManageBasis.SceneManage.CurrSceneID === SceneType.HOME && GuideWeak.inst.isWeakGuid(HINT);
  const homeMap = ManageBasis.PanelManage.getPanelById(PanelManageIdx.HOME_MAP, false);
  if (!isHintInCity || !leadsToHarvest(row) || !homeMap?.isHarvestFlicker()) return;
  resetIdle();
  hideHand();
}

/** Whether the link of the mission leads to a building that can be harvested. */
const leadsToHarvest = ({ pl_param: link }: GuideMissionRow): boolean =>
  splitList(link).some((entry) => entry.includes('bd_viewbytype') && entry.includes('harvest'));

/** Notes that the hand is shown or hidden now. */
function registerHand(isShown: boolean): void {
  if (isShown) {
    // Nothing reads these two counters.
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.HOME) CharData.m_nHomeNoOperTime++;
    else CharData.m_nWorldNoOperTime++;
    GuideWeak.inst.addWeakGuid(HINT);
  } else {
    resetIdle();
    GuideWeak.inst.removeWeakGuid(HINT);
  }
}

export function resetIdle(): void {
  CharData.m_nHomeNoOperTime = 0;
  CharData.m_nWorldNoOperTime = 0;
}
