import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto, type Reply } from '../../proto/Proto';
import { REQUEST_CODES, sendForFamily } from '../requests';
import { ResouMapData } from '../ResouMapData';
import { shownVariant, TREASURE_VARIANT } from '../shownMap';
import { Family, shownFamily } from '../sides';

// Requests for start areas and their owners

const { API } = Proto;
/** Tutorial steps from `FIRST_WAITING_STEP` to before `STEP_AFTER_WAITING` wait until the start areas are known. */
const FIRST_WAITING_STEP = 501;
const STEP_AFTER_WAITING = 503;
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
  const { pointOfDepartureInfo: areas, factionKingAreaIndex: variant } = reply;
  ResouMapData.setBirthArrStatus(areas, variant);
  // Updates the warnings at the player's marches that enemies are about to attack.
  ResouMapData.RMapIsAtd(variant);
  GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetStartAreaInfoReq, reply);
}

/** Receives which server has which start area of the treasure map. The tutorial may have waited for this. */
export function recvGetPeaceStartAreaInfo(
  reply: Reply<'ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq'>,
): void {
  ResouMapData.setPeaceStartAreaInfo(reply, TREASURE_VARIANT);
  // Adds the resource and the monster of the tutorial near the start area.
  ResouMapData.RMapGuideResJudgment();
  const { GUIDE_ONGOING, GUIDE_CURSTEPID: step } = SysGameConfig;
  const isTutorialWaiting = GUIDE_ONGOING && step >= FIRST_WAITING_STEP && step < STEP_AFTER_WAITING;
  if (isTutorialWaiting) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);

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
