import { addHandlers, addHooks, provide } from '../core/features';
import { GameEventType } from '../core/GameEventType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import type { Reply } from '../proto/Proto';
import { addPanels } from '../ui/framework/addPanels';
import { CommonMinisterFilterParam } from './CommonMinisterFilterParam';
import { DynastyLogic } from './DynastyLogic';
import { MinisterLogic } from './MinisterLogic';
import { PalaceData } from './PalaceData';
import { PalaceLogic } from './PalaceLogic';

const classes = provide({ DynastyLogic, MinisterLogic, PalaceData, PalaceLogic });

addHandlers({
  ProtoFactionKing_FactionKingGetFactionsInfoReq: DynastyLogic.recvGetFactionsInfoReq,
  ProtoFactionKing_FactionKingHistoryInfoReq: DynastyLogic.recvGetHistoryInfoReq,
  ProtoMinister_MinisterGetInfoReq: MinisterLogic.recvGetInfo,
  ProtoMinister_MinisterSetReq: MinisterLogic.recvSetInfo,
  ProtoMinister_MinisterChangeRecReq: MinisterLogic.recvChangeRecInfo,
  ProtoMinister_MinisterGetWorshipReq: MinisterLogic.recvGetWorship,
  ProtoMinister_MinisterGetHistoryReq: MinisterLogic.recvGetHistory,
  ProtoMinister_MinisterWorshipReq: MinisterLogic.recvWorship,
  ProtoMinister_MinisterPowerUpgradeReq: PalaceLogic.recveGetMinisterPowerUp,
  ProtoMinister_MinisterPowerActivateReq: PalaceLogic.recveGetMinisterPowerActivate,
  ProtoCityPos_CityPosKingGiftReq: PalaceLogic.recveCityPosKingGift,
  ProtoFactionKingTreasure_FactionKingTreasureGetBaseFactionKingTreasureInfoReq:
    PalaceLogic.recvGetBaseFactionKingTreasureInfo,
  ProtoFactionKingTreasure_FactionKingTreasureActivityEndReq: PalaceLogic.recvTreasureActivityEndInfo,
  ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq: PalaceLogic.recvGetFactionKingTreasureInfo,
  ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq: PalaceLogic.recvRefreshTreasureQuality,
  ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq: PalaceLogic.recveRefreshTreasureArea,
  ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq: PalaceLogic.recveOpenFactionKingTreasure,
  ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq:
    PalaceLogic.recveGetFactionKingTreasureEventLog,
});
addHooks({
  DynastyLogic: () => DynastyLogic.inst,
  MinisterLogic: () => MinisterLogic.inst,
  PalaceData: () => PalaceData.inst,
  PalaceLogic,
});

const panels = addPanels(() => import('./panels'), {
  name: PanelManageIdx.COMMON_MINISTER_FILTER,
  _class: 'CommonMinisterFilter',
  resName: ['Common', 'Head'],
  parentID: PanelManageLayer.POPUPLAYER,
  record: () => new CommonMinisterFilterParam(),
});

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface RecordOfPanel extends RecordsOf<typeof panels> {}
  interface EventData {
    /** The answer to a raised power, nothing when the powers were put in force. */
    [GameEventType.PALACE_MINISTER_UPSTAR]: [reply?: Reply<'ProtoMinister_MinisterPowerUpgradeReq'>];
  }
}
