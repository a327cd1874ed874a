import { CampaginLogic } from '../battle/CampaginLogic';
import { addHandlers, addHooks, provide } from '../core/features';
import { GameConfig } from '../core/GameConfig';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { BattleTestPanel } from './BattleTestPanel';
import { DebugMsg } from './DebugMsg';
import { GMHero, GMHeroHooks } from './raiseAccount';

addHandlers({
  ProtoPlayer_PlayerCloneReq: DebugMsg.recvPlayerClone,
  ProtoCampaign_CampaignOpenCityTestReq: DebugMsg.WMapCheckpointOk,
});
// Called from the console: ManageBasis.classes.GMHero.raise()
provide({ GMHero: { raise: GMHero } });
addHooks({ GMHero: GMHeroHooks });
// Typed into the chat, "kv1" opens the panel.
GameConfig.debugMsg ||= 3;
CampaginLogic.screen.editBattle = (setup) => BattleTestPanel._inst?.view4_loadCom(setup);

const parentID = PanelManageLayer.DEBUGLAYER;
addPanels(
  () => import('./panels'),
  { name: PanelManageIdx.DEBUG_DEBUG_MSG, _class: 'DebugMsg', resName: ['Common'], parentID },
  { name: PanelManageIdx.BATTLE_TEST, _class: 'BattleTestPanel', resName: ['Battle', 'Common'], parentID },
);

declare module '../core/features' {
  interface EventData {
    DEBUG_MSG_PLAYER_CLONE: [passport: string];
  }
}
