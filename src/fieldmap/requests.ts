import { Requests } from '../core/Requests';
import { Proto } from '../proto/Proto';
import { type Family, shownFamily } from './sides';

const { API } = Proto;

/** Message codes of each request, in this order: treasure map, king war, war of four servers. */
export const REQUEST_CODES = {
  elements: [
    API.ProtoQinHuangTreasure_TreasureGetQinHuangTreasureInfoReq,
    API.ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetAreaQinHuangTreasureInfoReq,
  ],
  space: [
    API.ProtoQinHuangTreasure_TreasureGetSpaceInfoReq,
    API.ProtoFactionKing_FactionKingGetSpaceInfoReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetSpaceInfoReq,
  ],
  monster: [
    API.ProtoQinHuangTreasure_TreasureGetWildMonsterInfoReq,
    API.ProtoFactionKing_FactionKingGetWildMonsterInfoReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetWildMonsterInfoReq,
  ],
  resource: [
    API.ProtoQinHuangTreasure_TreasureGetCollectResourceInfoReq,
    API.ProtoFactionKing_FactionKingGetCollectResourceInfoReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetCollectResourceInfoReq,
  ],
  startAreas: [
    API.ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq,
    API.ProtoFactionKing_FactionKingGetStartAreaInfoReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetStartAreaInfoReq,
  ],
  marches: [
    API.ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq,
    API.ProtoFactionKing_FactionKingGetAllMarchRouteInfoReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetAllMarchRouteInfoReq,
  ],
  speedUp: [
    API.ProtoQinHuangTreasure_TreasureSpeedMarchingReq,
    API.ProtoFactionKing_FactionKingSpeedMarchingReq,
    API.ProtoCrossFactionKing_CrossFactionKingSpeedMarchingReq,
  ],
  recall: [
    API.ProtoQinHuangTreasure_TreasureRecallMarchReq,
    API.ProtoFactionKing_FactionKingRecallMarchReq,
    API.ProtoCrossFactionKing_CrossFactionKingRecallMarchReq,
  ],
  ambush: [
    API.ProtoQinHuangTreasure_TreasureAmbushReq,
    API.ProtoFactionKing_FactionKingAmbushReq,
    API.ProtoCrossFactionKing_CrossFactionKingAmbushReq,
  ],
  endAmbush: [
    API.ProtoQinHuangTreasure_TreasureRemoveAmbushReq,
    API.ProtoFactionKing_FactionKingRemoveAmbushReq,
    API.ProtoCrossFactionKing_CrossFactionKingRemoveAmbushReq,
  ],
  leave: [
    API.ProtoQinHuangTreasure_TreasureExitQinHuangTreasureReq,
    API.ProtoFactionKing_FactionKingExitFactionKingReq,
    API.ProtoCrossFactionKing_CrossFactionKingExitFactionKingReq,
  ],
  // Requests that the treasure map does not have: their first code is 0
  activity: [
    0,
    API.ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetFactionKingActivityInfoReq,
  ],
  setOff: [0, API.ProtoFactionKing_FactionKingMarchSetOffReq, API.ProtoCrossFactionKing_CrossFactionKingMarchSetOffReq],
  teams: [
    0,
    API.ProtoFactionKing_FactionKingGetMarchInfoReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetMarchInfoReq,
  ],
  scores: [0, API.ProtoFactionKing_FactionKingScoreInfoReq, API.ProtoCrossFactionKing_CrossFactionKingScoreInfoReq],
  history: [
    0,
    API.ProtoFactionKing_FactionKingGetHisScoreDataReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetHisScoreDataReq,
  ],
  beaten: [
    0,
    API.ProtoFactionKing_FactionKingGetMarchDeadCoordinateReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetMarchDeadCoordinateReq,
  ],
  fog: [
    0,
    API.ProtoFactionKing_FactionKingGetFactionKingAreaFogInfoReq,
    API.ProtoCrossFactionKing_CrossFactionKingGetFactionKingAreaFogInfoReq,
  ],
} as const;

/** Index into the codes of a request, by `Family`. `KING_WAR` and `SEASON` use the same codes. */
const CODE_INDEX = [0, 1, 1, 2];

type Options = Parameters<typeof Requests.send>[2];

/**
 * Sends a request with the message code for a kind of map (`Family`), if that kind has this request. The bodies differ
 * between kinds only in the name of the march key.
 */
export function sendForFamily(
  codes: (typeof REQUEST_CODES)[keyof typeof REQUEST_CODES],
  body: object | null = null,
  options: Options = {},
  family: Family = shownFamily(),
): boolean {
  const code = codes[CODE_INDEX[family]];
  return code > 0 && Requests.send(code as typeof API.ProtoFactionKing_FactionKingMarchSetOffReq, body, options);
}

/** Sends a request that changes one march. A second tap before the reply does not send it again. */
export function sendForMarch(
  codes: (typeof REQUEST_CODES)[keyof typeof REQUEST_CODES],
  heroUids: string,
  fields: object = {},
  family = shownFamily(),
): boolean {
  const key = family ? { heroUidStr: heroUids } : { heroIdsStr: heroUids };
  return sendForFamily(codes, { ...key, ...fields }, { once: heroUids }, family);
}
