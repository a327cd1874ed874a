import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { CharData } from '../player/CharData';
import { LegionData, CrusadeReward } from './LegionData';
import type { CrusadeInfo } from './crusadeRecords';

// News of the crusades (planned attacks on cities), which are shown until the player has looked at them.

/** News of a crusade, in the order in which they happen. */
export enum CrusadeNews {
  NONE,
  CALLS_MEMBERS,
  FIGHTING,
  REWARD_CLAIMABLE,
}
/** Value of `crusadeResult`. */
const WON = 1;
/** Value of `responseStatus`: the player takes part. */
const JOINS = 1;

/** Whether the player can claim a reward for the city that the crusade has conquered. */
function hasReward({ cityId, crusadeResult, startTime }: CrusadeInfo): boolean {
  const isCityHeld = crusadeResult === WON && CharData.time < LegionData.getTFMaxEndTime(startTime);
  if (!isCityHeld) return false;
  return LegionData.getTfAwardState(ManageBasis.CityData.getCityInfo(cityId)) === CrusadeReward.CLAIMABLE;
}

function newsOf(crusade: CrusadeInfo): CrusadeNews {
  const isOver = !!crusade.battleEndTime;
  if (isOver) return hasReward(crusade) ? CrusadeNews.REWARD_CLAIMABLE : CrusadeNews.NONE;
  return CharData.time < crusade.startTime ? CrusadeNews.CALLS_MEMBERS : CrusadeNews.FIGHTING;
}

/** The `CrusadeNews` that the player has not seen yet. If there is any, `found` receives the id of the crusade's city. */
export function getViewTFState(uid: number, found?: { cityID: number }): number {
  const { m_aryTF: crusades, m_mapTFView: seenNews } = LegionData.inst;
  const crusade = crusades?.find(({ crusadeCityUid }) => crusadeCityUid === uid);
  if (!crusade) return CrusadeNews.NONE;
  const news = newsOf(crusade);
  const isSeen = news <= (seenNews[uid] ?? CrusadeNews.NONE);
  if (isSeen) return CrusadeNews.NONE;
  if (found) found.cityID = crusade.cityId;
  return news;
}

/** Remembers that the player has seen the current news of the crusade. */
export function setViewTFState(uid: number): void {
  const news = getViewTFState(uid);
  if (!news) return;
  LegionData.inst.m_mapTFView[uid] = news;
  GameEventManager.event(GameEventType.LEGION_TF_VIEW_STATE);
}

/** News of the first crusade that has any, as a number (see `getViewTFState`); 0 if there are none. */
export function getTFShowBubbleState(found?: { cityID: number }): number {
  for (const { crusadeCityUid } of LegionData.inst.m_aryTF ?? []) {
    const news = getViewTFState(crusadeCityUid, found);
    if (news) return news;
  }
  return CrusadeNews.NONE;
}

/** Whether the player may create a crusade today and has not opened the crusades since login. */
export function isTFShowCreateRedDot(): boolean {
  const { inst } = LegionData;
  return inst.isTFShowRedDot && inst.factionJudge('Crusade') && LegionData.getTFSurplusCreateValue() > 0;
}

/** Whether the player can plan a crusade, can join one, can claim a reward for one, or has not seen some news. */
export function isTFShowRedDot(): boolean {
  const crusades = LegionData.inst.m_aryTF ?? [];
  const canJoin = ({ startTime, responseStatus }: CrusadeInfo) => startTime > CharData.time && responseStatus !== JOINS;
  return (
    isTFShowCreateRedDot() ||
    crusades.some((crusade) => canJoin(crusade) || hasReward(crusade)) ||
    getTFShowBubbleState() > 0
  );
}
