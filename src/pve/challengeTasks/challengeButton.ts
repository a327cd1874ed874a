import type { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Proto } from '../../proto/Proto';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { type ChallengeButton, ChallengeTaskData } from './ChallengeTaskData';

const { API } = Proto;
/** Messages that change challenge tasks: all tasks, progress, and claims. */
export const CHALLENGE_CHANGES = [
  API.ProtoMission_MissionChallengeInfoReq,
  API.ProtoMission_MissionChallengeRefreshReq,
  API.ProtoMission_MissionGetChallengeRawReq,
];

/**
 * Prepares the button that opens a mode's challenge tasks. Call it when the panel opens; its listeners end with the
 * panel.
 */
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
