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
  // What these change is told by other messages.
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
// Called from the console: ManageBasis.classes.GMHero.raise()
provide({ GMHero: { raise: GMHero }, DebugMsg });
addHooks({ GMHero: GMHeroHooks });
// Whoever has held the server at a breakpoint plays on.
Object.assign(GameSocket, { HEARTBEAT_RECV_MAX_TIME: 600_000, SEND_OFFLINE_TIME: 600 });
onMisfit((error) => console.error(error));
// Typed into the chat, "kv1" opens the panel.
GameConfig.debugMsg ||= 3;
CampaginLogic.screen.editBattle = (setup) => BattleTestPanel._inst?.view4_loadCom(setup);

const parentID = PanelManageLayer.DEBUGLAYER;
const panels = addPanels(
  () => import('./panels'),
  { name: PanelManageIdx.DEBUG_DEBUG_MSG, _class: 'DebugMsg', resName: ['Common'], parentID },
  { name: PanelManageIdx.BATTLE_TEST, _class: 'BattleTestPanel', resName: ['Battle', 'Common'], parentID },
);

declare module '../core/features' {
  /** Published games do not have it. */
  interface FeatureClasses {
    DebugMsg?: typeof DebugMsg;
  }
  interface EventData {
    DEBUG_MSG_PLAYER_CLONE: [passport: string];
  }
  interface PanelTypes extends TypesOf<typeof panels> {}
}
