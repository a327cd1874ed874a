import { HeroCityWarState } from '../citywar/HeroCityWarState';
import { HeroState } from '../citywar/HeroState';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { PlayerGroupsLogic } from '../citywar/PlayerGroupsLogic';
import type { Side } from '../core/cityKinds';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Text } from '../core/texts';
import { Proto, type Reply } from '../proto/Proto';
import { sendFire } from './legionCities';
import { LegionData } from './LegionData';
import { barracksArmy } from './legionRecords';

const { API } = Proto;
const E = GameEventType;
const SENT_TEXTS = { none: 601362, all: 601361, some: 601242 } as const;

export function sendGetBarracksArmy(): void {
  Requests.send(API.ProtoFaction_FactionGetBarracksArmyReq);
}

export function recvGetBarracksArmy({ infos }: Reply<'ProtoFaction_FactionGetBarracksArmyReq'>): void {
  LegionData.inst.m_aryLegionBarracksArmy = infos.map(barracksArmy);
  GameEventManager.event(E.LEGION_BARRACKS_UPDATE);
}

export function sendGetBarracksLimitHero(): void {
  Requests.send(API.ProtoFaction_FactionGetBarracksLimitHeroReq);
}

export function recvGetBarracksLimitHero({ limits }: Reply<'ProtoFaction_FactionGetBarracksLimitHeroReq'>): void {
  LegionData.inst.m_mapLegionBarracksLimitHero = limits;
}

/** Places a troop group in the barracks as an army of the legion. */
export function sendBarracksDispatch(groupUid: number, heroUid: readonly number[] = []): void {
  const group = PlayerGroupsData.inst.getGroupsByUID(groupUid);
  // A group at home may still be registered for a city war or the field map: end that first.
  const isStillRegistered = group?.nState === HeroState.NORMAL && group.nStateSecond !== HeroCityWarState.NORMAL;
  if (isStillRegistered) PlayerGroupsLogic.sendGroupsStatusReq(groupUid, HeroCityWarState.NORMAL);
  Requests.send(API.ProtoFaction_FactionAssembleArmyReq, { groupUid, heroUid: [...heroUid] }, { once: groupUid });
}

export function sendBarracksDelete(armyUid: number): void {
  Requests.send(API.ProtoFaction_FactionBarracksDeleteReq, { armyUid }, { once: armyUid });
}

export function recvBarracksDelete({ armyUid }: Reply<'ProtoFaction_FactionBarracksDeleteReq'>): void {
  prompt(Text.TROOPS_WITHDRAWN);
  removeFromBarracks([armyUid]);
}

function removeFromBarracks(uids: readonly number[]): void {
  const { inst } = LegionData;
  inst.m_aryLegionBarracksArmy = inst.m_aryLegionBarracksArmy.filter(({ m_nArmyUID }) => !uids.includes(m_nArmyUID));
  GameEventManager.event(E.LEGION_BARRACKS_UPDATE);
}

/**
 * Sends troop groups from the barracks to a city, to attack or to defend it. With `rallies`, the legion is called to the
 * city too, as soon as at least one group has been sent.
 */
export function sendAdjustArmy(
  { cityID, aryArmy, rallies = false }: { cityID: number; aryArmy: number[]; rallies?: boolean },
  side: Side.ATTACK | Side.DEFENCE,
): void {
  Requests.send(
    API.ProtoFaction_FactionAdjustArmyReq,
    { cityId: cityID, armyUid: aryArmy, patchType: side },
    // `recvAdjustArmy` calls the legion.
    { once: cityID, context: { ralliesTo: rallies ? cityID : 0 } },
  );
}

/** Called after `sendAdjustArmy`: says how many armies were sent to the city, and removes them from the barracks. */
export function recvAdjustArmy(reply: Reply<'ProtoFaction_FactionAdjustArmyReq'>): void {
  // The server has removed the armies in `errorArmyUid` from the barracks without sending them.
  const { armyUid: sentUids, notAdjust: remainingUids, errorArmyUid: removedUids } = reply;
  // The player may also have asked to call the legion to this city.
  const cityOfRally = requestedRally();
  if (sentUids.length && cityOfRally) sendFire({ cityID: cityOfRally, fire: 1 });
  reportSentArmies(sentUids.length, remainingUids.length + removedUids.length);
  removeFromBarracks([...sentUids, ...removedUids]);
}

/** City to which the answered request of `sendAdjustArmy` also calls the legion, if any. */
const requestedRally = () => ((Requests.answered ?? {}) as { ralliesTo?: number }).ralliesTo;

function reportSentArmies(sentCount: number, failedCount: number): void {
  if (sentCount && failedCount) prompt(SENT_TEXTS.some, sentCount, failedCount);
  else if (sentCount) prompt(SENT_TEXTS.all, sentCount, failedCount);
  else if (failedCount) prompt(SENT_TEXTS.none, sentCount, failedCount);
}

export function sendGetDispatchInfo(cityId: number): void {
  Requests.send(API.ProtoFaction_FactionGetDispatchInfoReq, { cityId });
}

export function recvGetDispatchInfo(reply: Reply<'ProtoFaction_FactionGetDispatchInfoReq'>): void {
  GameEventManager.event(E.LEGION_CITY_DISPATCH_UPDATE, reply);
}
