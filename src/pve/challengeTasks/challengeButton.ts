import type { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Proto } from '../../proto/Proto';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { type ChallengeButton, ChallengeTaskData } from './ChallengeTaskData';

const { API } = Proto;
/** What changes the challenge tasks: a new day, a deed, a claim. */
export const CHALLENGE_CHANGES = [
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
  for (const code of CHALLENGE_CHANGES) GameEventManager.onMsg(code, panel, update);
  button.offAll(panel);
  button.onClick(panel, () => openPanel(PanelManageIdx.COMMON_CHALLENGE_TASK, { funid }));
}
