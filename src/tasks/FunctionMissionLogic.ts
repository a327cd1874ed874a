/*
 * Keeps `FunctionMissionData` in step with the server. A reply is written to that store before its
 * event goes out, because `FunctionMissionDetail` and `FunctionMissionSimple` redraw from the
 * store when they receive the event. No state is held here.
 */
import { GameEventManager } from '../core/GameEventManager';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { ComAchieveState } from '../ui/widgets/ComAchieveState';
import { showRewards } from '../ui/widgets/showRewards';
import { FunctionMissionData } from './FunctionMissionData';
import { TAKEN } from './TaskData';

const { API } = Proto;

/** Requests and claims the missions that introduce functions of the game. */
export class FunctionMissionLogic {
  static sendGetMissionInfo(): void {
    Requests.send(API.ProtoMission_MissionGetFunctionMissionsReq);
  }

  static recvGetMissionInfo({ missions }: Reply<'ProtoMission_MissionGetFunctionMissionsReq'>): void {
    FunctionMissionData.inst.updateMission(missions);
    GameEventManager.eventMsg(API.ProtoMission_MissionGetFunctionMissionsReq);
  }

  /**
   * `FunctionMissionDetail` calls this only for a mission in state `CLAIMABLE`.
   */
  static sendGetRewards(defId: number): void {
    Requests.send(API.ProtoMission_MissionGetFunctionMissionRewardReq, { defId }, { once: defId });
  }

  /** Shows the rewards of a claimed mission. After the last mission of a function, a banner appears too. */
  static recvGetRewards({ defId }: Reply<'ProtoMission_MissionGetFunctionMissionRewardReq'>): void {
    const { inst: missions } = FunctionMissionData;
    const row = TemplateReader.getTemplateById(TemplateReader.FunctionMission, defId);
    const mission = missions.msgMission.get(defId);
    showRewards(row?.rewards ?? '');
    if (mission) {
      // The reply names only the mission, so its new state is set here on a copy. `updateMission`
      // also regroups `mapMission`, which `isAllFinish` reads, so the check below must come
      // second: with states `TAKEN` and `CLAIMABLE`, claiming the second makes it true.
      missions.updateMission({ [defId]: { ...copyOf(mission), state: TAKEN } });
      if (missions.isAllFinish(mission.funcId))
        openPanel(PanelManageIdx.COMMON_ACHIEVE, { tab: ComAchieveState.TASK, strTitle: row?.complete ?? '' });
    }
    // Goes out even for an unknown mission.
    GameEventManager.eventMsg(API.ProtoMission_MissionGetFunctionMissionRewardReq);
  }
}
