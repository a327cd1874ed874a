import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { isRepeatedTap } from '../core/isRepeatedTap';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { inCity } from '../home/city/inCity';
import { GuideMissionLogic } from './GuideMissionLogic';
import { FunctionManage } from '../core/FunctionManage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { type GuideMissionRow, MissionState, kindOf, isFinal } from './missionRows';

const PROSPERITY_KIND = 96;

/** Whether the city needs more points before its prosperity can reach the next level. */
function lacksProsperityPoints(): boolean {
  const { CharData } = ManageBasis;
  const level = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV);
  const points = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_EXP);
  const nextLevel = TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, level + 1);
  return !!nextLevel && points < nextLevel.needboom;
}

/** Leads the player to what a main mission asks for, and tells whether missions are accomplished or claimable. */
export class GuideMissionData {
  /**
   * Opens the place where the player can do the mission. If its function is still locked, a prompt says what he needs.
   * `caller` is the window that the new panel replaces.
   */
  static goToMission(row: GuideMissionRow, caller: ComponentBasis | null = null): void {
    // "fun:" with the id of a function, or "lv:" with a player level.
    const [condition, value] = row.funid.split(':');
    if (condition === 'fun' && !FunctionManage.inst.IsOpenAndPrompt(Number(value))) return;
    if (condition === 'lv' && !FunctionManage.inst.IsOpenByUserLv(Number(value))) return;
    const isHandled = GuideMissionData.turnToCheck(row);
    // Without a link, `Jump` only carries out `pl_param`, such as closing the open panels.
    ManageBasis.PanelManage.Jump(isHandled ? '' : row.pl_id, row.pl_param, caller);
  }

  /**
   * Leads the player to a mission that raises the prosperity of his city: to the building queue while he lacks points
   * for the next level, otherwise to the window that raises it. Returns whether the tap was handled here.
   */
  static turnToCheck(row: GuideMissionRow): boolean {
    // A repeated tap does nothing: `goToMission` passes it to `Jump`, which ignores it.
    if (kindOf(row) !== PROSPERITY_KIND || isRepeatedTap()) return false;
    const showWay = lacksProsperityPoints() ? GuideMissionData.showBuildQueue : GuideMissionData.showProsperity;
    // Waits until `goToMission` has closed the open panels.
    inCity(() => timer.callLater(GuideMissionData, showWay));
    return true;
  }

  private static showBuildQueue(): void {
    GameEventManager.event(GameEventType.BUILD_QUEUE_GOTO_BUILD);
  }

  private static showProsperity(): void {
    openPanel(PanelManageIdx.HOME_BOOM);
  }

  static isClaimable(id: number): boolean {
    return GuideMissionLogic.getMissionMapInfo().get(id)?.state === MissionState.CLAIMABLE;
  }

  /** The server sends only missions of the current chapter, so a missing one is accomplished. */
  static isAccomplished(id: number): boolean {
    const missions = GuideMissionLogic.getMissionMapInfo();
    return missions.size > 0 && missions.get(id)?.state !== MissionState.OPEN;
  }

  /** Whether the player can claim a mission. The last one of the chapter counts only after all others are claimed. */
  static getMissionRedp(): boolean {
    const canClaim = GuideMissionLogic.getMissionArrInfo().some(({ defId, state }) => {
      const isLocked = isFinal(defId) && !GuideMissionLogic.isFinalUnlocked;
      return state === MissionState.CLAIMABLE && !isLocked;
    });
    return canClaim || GuideMissionData.getStageRedP();
  }

  /** The big awards of the chapters have no red dot in the main interface. */
  static getStageRedP(): boolean {
    return false;
  }
}
