import type { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Proto } from '../../proto/Proto';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { type ChallengeButton, ChallengeTaskData } from './ChallengeTaskData';

const { API } = Proto;
const CHANGES = [
  API.ProtoMission_MissionChallengeInfoReq,
  API.ProtoMission_MissionChallengeRefreshReq,
  API.ProtoMission_MissionGetChallengeRawReq,
];

/** The button that leads from a mode to its challenge tasks. Called when the panel shows; the panel's own end ends it. */
export function showChallengeButton(panel: ComponentBasis, button: ChallengeButton, funid: FunctionManageIdx): void {
  const update = () => {
    const { inst } = ChallengeTaskData;
    button.showRedPoint(inst.isShowRedP(funid));
    inst.showRewards(funid, button);
  };
  update();
  for (const code of CHANGES) GameEventManager.onMsg(code, panel, update);
  button.offAll(panel);
  button.onClick(panel, () => openPanel(PanelManageIdx.COMMON_CHALLENGE_TASK, { funid }));
}
