import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { SentTexts } from '../core/SentTexts';
import { Proto, type Reply } from '../proto/Proto';
import { LegionData } from './LegionData';
import { crusade, crusadeDetail } from './crusadeRecords';

const { API } = Proto;
const E = GameEventType;

export function sendFactionCrusadeCityGetCrusadeCityInfo(): void {
  Requests.send(API.ProtoFactionCrusadeCity_CrusadeGetCityInfoReq);
}

/** Takes over all crusades of the legion, and the cities whose reward for a first conquest the player has received. */
export function recvFactionCrusadeCityGetCrusadeCityInfo(
  reply: Reply<'ProtoFactionCrusadeCity_CrusadeGetCityInfoReq'>,
): void {
  LegionData.inst.m_aryTF = reply.crusadeCityInfos.map(crusade).sort(onSortTF);
  LegionData.inst.m_mapTFFirstCityID = Object.fromEntries(reply.firstCityIds.map((id) => [id, true]));
  GameEventManager.event(E.LEGION_TF_FRIST_CITY);
  GameEventManager.event(E.LEGION_TF_UPDATE);
}

/** Takes over one crusade that is new or has changed. */
export function recvFactionCrusadeCityUpdateCrusadeCityInfo({
  crusadeCityInfo,
}: Reply<'ProtoFactionCrusadeCity_CrusadeUpdateReq'>): void {
  const { m_aryTF: crusades } = LegionData.inst;
  if (!crusades || !crusadeCityInfo) return;
  const changed = crusade(crusadeCityInfo);
  const index = crusades.findIndex(({ crusadeCityUid }) => crusadeCityUid === changed.crusadeCityUid);
  const isNew = index < 0;
  if (isNew) crusades.push(changed);
  else crusades[index] = changed;
  crusades.sort(onSortTF);
  GameEventManager.event(E.LEGION_TF_UPDATE);
}

/** Comparison function that sorts crusades (planned attacks on cities) by their start, the latest first. */
export function onSortTF(a: { startTime: number; crusadeCityUid: number }, b: typeof a): number {
  return b.startTime - a.startTime || b.crusadeCityUid - a.crusadeCityUid;
}

/** Key under which the unsent message of a crusade is kept. */
export const crusadeMessageKey = (): string => `call of ${LegionData.inst.legionID}`;

/** Plans an attack on a city. `slogan` is the message that calls the members to it. */
export function sendFactionCrusadeCityCreateCrusadeInfo(cityId: number, startTime: number, slogan: string): void {
  const place = crusadeMessageKey();
  SentTexts.send(API.ProtoFactionCrusadeCity_CrusadeCreateReq, { cityId, startTime, slogan }, { place, text: slogan });
}

export function recvFactionCrusadeCityCreateCrusadeInfo(): void {
  SentTexts.confirmSent();
}

export function sendFactionCrusadeCityCallCrusade(crusadeCityUid: number): void {
  Requests.send(API.ProtoFactionCrusadeCity_CrusadeCallReq, { crusadeCityUid }, { once: crusadeCityUid });
}

/** `status`: 1 joins, 2 ignores. */
export function sendFactionCrusadeCityResponseCrusade(crusadeCityUid: number, status: 1 | 2): void {
  Requests.send(API.ProtoFactionCrusadeCity_CrusadeResponseReq, { crusadeCityUid, status }, { once: crusadeCityUid });
}

export function sendFactionCrusadeCityGetResponseCrusadeDetailedInfo(crusadeCityUid: number): void {
  Requests.send(API.ProtoFactionCrusadeCity_CrusadeGetDetailReq, { crusadeCityUid });
}

export function recvFactionCrusadeCityGetResponseCrusadeDetailedInfo(
  reply: Reply<'ProtoFactionCrusadeCity_CrusadeGetDetailReq'>,
): void {
  LegionData.inst.m_msgTFInfo = crusadeDetail(reply);
  GameEventManager.event(E.LEGION_TF_INFO_UPDATE);
}
