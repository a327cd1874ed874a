import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { isRepeatedTap } from '../core/isRepeatedTap';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { inCity } from '../home/inCity';
import { GuideMissionLogic, type GuideMissionRow, MissionState } from './GuideMissionLogic';

const PROSPERITY_KIND = 96;

export class GuideMissionData {
  /**
   * Handles missions that raise the prosperity of the city, and returns false for all others. The player is led to the
   * building queue while he lacks points for the next level, otherwise to the window that raises it.
   */
  static turnToCheck(row: GuideMissionRow): boolean {
    if (Number(row.param.split(':')[0]) !== PROSPERITY_KIND || isRepeatedTap()) return false;
    const { CharData } = ManageBasis;
    const next = TemplateReader.getTemplateById(
      TemplateReader.BUILDING_BOOM,
      CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV) + 1,
    );
    const short = !!next && CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_EXP) < next.needboom;
    inCity(() =>
      timer.callLater(GuideMissionData, short ? GuideMissionData.showBuildQueue : GuideMissionData.showProsperity),
    );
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

  static getMissionRedp(): boolean {
    const list = GuideMissionLogic.getMissionArrInfo();
    const claimed = list.slice(0, -1).filter(({ state }) => state === MissionState.CLAIMED).length;
    return (
      list.some(
        ({ defId, state }) =>
          state === MissionState.CLAIMABLE && (!GuideMissionLogic.isFinal(defId) || list.length === claimed + 2),
      ) || GuideMissionData.getStageRedP()
    );
  }

  static getStageRedP(): boolean {
    return false;
  }
}
