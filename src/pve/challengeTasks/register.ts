/*
 * Connects the challenge tasks to the game as a side effect of being imported: it registers their
 * window, the handlers for server messages and the hooks. The window's class is named by a string
 * and reached through a dynamic import, so it is not loaded statically from here.
 */
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { addHandlers, addHooks } from '../../core/features';
import { addPanels } from '../../ui/framework/addPanels';
import { ChallengeTaskLogic } from './ChallengeTaskLogic';
import { CommonChallengeTaskData } from './CommonChallengeTaskData';
import { common } from '../panelKinds';

const panels = addPanels(() => import('../panels'), {
  name: PanelManageIdx.COMMON_CHALLENGE_TASK,
  _class: 'CommonChallengeTask',
  ...common,
  record: () => new CommonChallengeTaskData(),
});

addHandlers({
  ProtoMission_MissionChallengeInfoReq: ChallengeTaskLogic.recvMissionChallengeInfoResp,
  ProtoMission_MissionChallengeRefreshReq: ChallengeTaskLogic.recvMissionChallengeRefreshResp,
  ProtoMission_MissionGetChallengeRawReq: ChallengeTaskLogic.recvMissionGetChallengeRawResp,
});
addHooks({ ChallengeTaskLogic });

/**
 * Merges the type of `panels` into the shared `PanelTypes` interface; this has no effect at run
 * time.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
