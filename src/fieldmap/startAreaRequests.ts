import { GameEventManager } from '../core/GameEventManager';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { REQUEST_CODES, sendForFamily } from './requests';
import { ResouMapData } from './ResouMapData';
import { shownVariant, TREASURE_VARIANT } from './shownMap';
import { Family, shownFamily } from './sides';

// Requests for start areas and their owners

const { API } = Proto;
type StartAreas = Reply<'ProtoFactionKing_FactionKingGetStartAreaInfoReq'>;

/**
 * Requests which side has which start area. The areas of the treasure map are known without a reply: the table of
 * cities contains them.
 */
export function sendGetStartAreaInfo(): void {
  if (shownFamily() === Family.TREASURE) {
    const pointOfDepartureInfo = TemplateReader.getTemplateArray(TemplateReader.CITY)
      .filter(({ hldoor }) => hldoor)
      .map(({ hldoor }) => ({ areaId: hldoor, factionUid: 0, fogStatus: 0 }));
    recvGetStartAreaInfo({ factionKingAreaIndex: 0, pointOfDepartureInfo });
  }
  sendForFamily(REQUEST_CODES.startAreas);
}

export function recvGetStartAreaInfo(reply: StartAreas): void {
  ResouMapData.setBirthArrStatus(reply.pointOfDepartureInfo, reply.factionKingAreaIndex);
  GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetStartAreaInfoReq, reply);
}

/** Receives which server has which start area of the treasure map. */
export function recvGetPeaceStartAreaInfo(
  reply: Reply<'ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq'>,
): void {
  ResouMapData.setPeaceStartAreaInfo(reply, TREASURE_VARIANT);
  const areas = [...ResouMapData.getBirthStatus(TREASURE_VARIANT).values()];
  GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetStartAreaInfoReq, {
    pointOfDepartureInfo: areas.map(({ id, factionUid, fogStatus }) => ({ areaId: id, factionUid, fogStatus })),
  });
}

/** Requests the details of the server that has a start area. The king war has no such request. */
export function sendGetStartAreaDetailInfo(areaId: number): void {
  const family = shownFamily();
  if (family === Family.TREASURE)
    Requests.send(API.ProtoQinHuangTreasure_TreasureGetStartAreaDetailInfoReq, { areaId });
  else if (family === Family.FOUR_SERVERS)
    Requests.send(API.ProtoCrossFactionKing_CrossFactionKingGetStartAreaDetailInfoReq, {
      areaId,
      factionKingAreaIndex: shownVariant(),
    });
}

/** Opens the window of the start area with the received details. */
export function recvGetStartAreaDetailInfo(
  ext: Reply<'ProtoQinHuangTreasure_TreasureGetStartAreaDetailInfoReq'>,
): void {
  openPanel(PanelManageIdx.RMAP_SHOW_STARTPOINT, { birthID: ext.areaId, ext });
}
