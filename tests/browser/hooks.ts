import { ActivityLogic } from '../../src/activity/ActivityLogic';
import { sendExchangeReq } from '../../src/activity/claims';
import { openingChecks } from '../../src/activity/openingChecks';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { SysGameConfig } from '../../src/core/SysGameConfig';
import { ServerMissionLogic } from '../../src/events/ServerMissionLogic';
import { stage } from '../../src/engine/Stage';
import { LegionData } from '../../src/legion/LegionData';
import { TriggerGiftLogic } from '../../src/shop/gifts/TriggerGiftLogic';
import { PanelManage } from '../../src/ui/framework/PanelManage';
import * as inPage from './inPage';
import './sizesOnly';
import { CounterattackPopUp } from '../../src/events/CounterattackPopUp';

// Objects that tests use in the page: `Game.inPage` calls functions of `inPage`; tests of activities call
// the other two.
Object.assign(window, { inPage, ActivityLogic, sendExchangeReq });
// Animations run faster than in the game. The frame limit slows the game down on a busy machine, so that nothing
// appears and disappears between two checks of a test.
const ANIMATION_SPEED = 3;
const LONGEST_FRAME_MS = 50;
const { frame } = stage;
stage.frame = (elapsed) => {
  // Normal speed while the client reconnects: at triple speed its timeouts could pass before the server answers.
  const speed = PanelManage.inst.IsPanelShow(PanelManageIdx.COMMON_SOCKET_RECONNECT) ? 1 : ANIMATION_SPEED;
  frame.call(stage, Math.min(elapsed, LONGEST_FRAME_MS) * speed);
};
// On a busy machine the game would ask whether to reduce its graphics.
Object.assign(SysGameConfig, { getFrameLag: () => 0 });
// The invitation to a legion and the activity windows would open over what a test taps.
Object.assign(LegionData, { isNeedPopJoinLegion: () => false });
Object.assign(ActivityLogic.inst, { isPopPanel: () => false });
Object.assign(CounterattackPopUp, { isPopPanel: () => false });
// The special offers for the player's level would do the same. Tests of these offers set `window.showsOffers`.
if (!('showsOffers' in window)) Object.assign(TriggerGiftLogic.inst, { isPopPanel: () => false });
// Turn off notices that appear at certain hours or once a day: they would make only some runs of the tests fail.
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
