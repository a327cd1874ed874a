import { Requests } from '../core/Requests';
import { Proto } from '../proto/Proto';
import { type Family, shownFamily } from './sides';

const { API } = Proto;

/** The same request on the treasure map, in the king war and in that of four servers. */
export const ASK = {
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
  // Of the king war alone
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

/** The king war and its season are asked alike. */
const PLACE = [0, 1, 1, 2];

type Options = Parameters<typeof Requests.send>[2];

/** Sends the request of the family that is played; nothing where it has none. Bodies differ by family only in the key of a march. */
export function ask(
  codes: (typeof ASK)[keyof typeof ASK],
  body: object | null = null,
  options: Options = {},
  family: Family = shownFamily(),
): boolean {
  const code = codes[PLACE[family]];
  return code > 0 && Requests.send(code as typeof API.ProtoFactionKing_FactionKingMarchSetOffReq, body, options);
}

/** Asks for something that is done to one march. Twice at once would do it twice. */
export function askOfMarch(
  codes: (typeof ASK)[keyof typeof ASK],
  heroUids: string,
  more: object = {},
  family = shownFamily(),
): boolean {
  const key = family ? { heroUidStr: heroUids } : { heroIdsStr: heroUids };
  return ask(codes, { ...key, ...more }, { once: heroUids }, family);
}
