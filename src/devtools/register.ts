import { CampaginLogic } from '../battle/CampaginLogic';
import { addHandlers, addHooks, provide } from '../core/features';
import { GameConfig } from '../core/GameConfig';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { GameSocket } from '../net/GameSocket';
import { onMisfit } from '../proto/write';
import { addPanels } from '../ui/framework/addPanels';
import { BattleTestPanel } from './BattleTestPanel';
import { DebugMsg } from './DebugMsg';
import { GMHero, GMHeroHooks } from './raiseAccount';

const { recvNULL } = DebugMsg;
addHandlers({
  ProtoPlayer_PlayerCloneReq: DebugMsg.recvPlayerClone,
  ProtoCampaign_CampaignOpenCityTestReq: DebugMsg.WMapCheckpointOk,
  // The replies below need no handling, because the server sends the changes in other messages.
  ProtoActivity_TestClearPayDataReq: recvNULL,
  ProtoCampaign_CampaignArenaDeleteAllDataReq: recvNULL,
  ProtoCityWar_CityWarTestChangeCityOwnerReq: recvNULL,
  ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureTestReq: recvNULL,
  ProtoFactionKingTreasure_FactionKingTreasureSetFactionKingTreasureTimeReq: recvNULL,
  ProtoFaction_FactionModifyFactionLvReq: recvNULL,
  ProtoHero_OnekeyUpgradeQualityReq: recvNULL,
  ProtoItem_ItemGmAddItemReq: recvNULL,
  ProtoItem_ItemGmDelItemReq: recvNULL,
  ProtoMail_MailGMAddSysMailReq: recvNULL,
  ProtoManor_ManorSetBuildLvReq: recvNULL,
  ProtoMission_MissionGMModifyGuideMissionReq: recvNULL,
  ProtoPlayer_PlayerFastCreateAccountReq: recvNULL,
  ProtoPlayer_PlayerGetPassportReq: recvNULL,
  ProtoPlayer_PlayerGmChargeLvReq: recvNULL,
  ProtoPlayer_PlayerGmModifyFbLayerReq: recvNULL,
  ProtoPlayer_PlayerModifyDataReq: recvNULL,
  ProtoPlayer_PlayerMonitoringInterfacesReq: recvNULL,
  ProtoQinHuangTreasure_TreasureSetTreasureOccupySpaceInfoReq: recvNULL,
});
// To level up the account's heroes, troops, temple and mount, call this in the browser's console:
// ManageBasis.classes.GMHero.raise()
provide({ GMHero: { raise: GMHero }, DebugMsg });
addHooks({ GMHero: GMHeroHooks });
// Long timeouts, so that the client stays connected while the server is stopped at a breakpoint.
Object.assign(GameSocket, { HEARTBEAT_RECV_MAX_TIME: 600_000, SEND_OFFLINE_TIME: 600 });
onMisfit((error) => console.error(error));
// Turns on the chat commands: typing "kv1" into the chat opens the panel `DebugMsg`.
GameConfig.debugMsg ||= 3;
CampaginLogic.screen.editBattle = (setup) => BattleTestPanel._inst?.view4_loadCom(setup);

const parentID = PanelManageLayer.DEBUGLAYER;
const panels = addPanels(
  () => import('./panels'),
  { name: PanelManageIdx.DEBUG_DEBUG_MSG, _class: 'DebugMsg', resName: ['Common'], parentID },
  { name: PanelManageIdx.BATTLE_TEST, _class: 'BattleTestPanel', resName: ['Battle', 'Common'], parentID },
);

declare module '../core/features' {
  /** `DebugMsg` is missing in published games, because only development builds load the devtools. */
  interface FeatureClasses {
    DebugMsg?: typeof DebugMsg;
  }
  interface EventData {
    DEBUG_MSG_PLAYER_CLONE: [passport: string];
  }
  interface PanelTypes extends TypesOf<typeof panels> {}
}
