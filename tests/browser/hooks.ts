import { ActivityLogic } from '../../src/activity/ActivityLogic';
import { openingChecks } from '../../src/activity/openingNotices';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { SysGameConfig } from '../../src/core/SysGameConfig';
import { ServerMissionLogic } from '../../src/events/ServerMissionLogic';
import { NpcCounterattackLogic } from '../../src/events/NpcCounterattackLogic';
import { stage } from '../../src/engine/Stage';
import { LegionData } from '../../src/legion/LegionData';
import { PanelManage } from '../../src/ui/framework/PanelManage';
import * as inPage from './inPage';
import './sizesOnly';

// The page of tests carries these: Game.inPage calls the first, tests of activities without screens the second.
Object.assign(window, { inPage, ActivityLogic });
// Animations run fast. On a busy machine time passes slowly, so that nothing comes and goes between two looks of a test.
const SPEED = 3;
const LONGEST_FRAME = 50;
const { frame } = stage;
stage.frame = (elapsed) => {
  // A line that is mended takes the time that it takes.
  const speed = PanelManage.inst.IsPanelShow(PanelManageIdx.COMMON_SOCKET_RECONNECT) ? 1 : SPEED;
  frame.call(stage, Math.min(elapsed, LONGEST_FRAME) * speed);
};
// On a busy machine the game would ask whether it should show less.
Object.assign(SysGameConfig, { getFrameLag: () => 0 });
// Nor does it suggest a legion, or show activities by itself, over what a test wants to tap.
Object.assign(LegionData, { isNeedPopJoinLegion: () => false });
Object.assign(ActivityLogic.inst, { isPopPanel: () => false });
Object.assign(NpcCounterattackLogic.inst, { isPopPanel: () => false });
// What is told of by the hour or once a day would come to some runs only.
openingChecks.clear();
Object.assign(ServerMissionLogic.inst, {
  popPanel: () => false,
  popPanelPrelude: () => false,
  popPanelActive: () => false,
});
const { inst } = PanelManage;
const showPanel = inst.showPanel.bind(inst);
Object.assign(inst, {
  showPanel: (...args: Parameters<typeof showPanel>) =>
    args[0] !== PanelManageIdx.ACTIVITY_OPENING && showPanel(...args),
});
