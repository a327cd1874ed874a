import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { CharData } from '../player/CharData';
import { LegionData } from './LegionData';
import type { CrusadeInfo } from './legionRecords';

// News of the crusades (planned attacks on cities), which are shown until the player has looked at them.

const CALLS_MEMBERS = 1;
const FIGHTING = 2;
const REWARD_CLAIMABLE = 3;

const hasReward = ({ cityId, crusadeResult, startTime }: CrusadeInfo) =>
  crusadeResult === 1 &&
  CharData.time < LegionData.getTFMaxEndTime(startTime) &&
  LegionData.getTfAwardState(ManageBasis.CityData.getCityInfo(cityId)) === 1;

/**
 * News of a crusade: 0 none, 1 it calls for members, 2 it fights, 3 its reward can be claimed. `found` receives the
 * city's id.
 */
export function getViewTFState(uid: number, found?: { cityID: number }): number {
  const { m_aryTF, m_mapTFView } = LegionData.inst;
  const crusade = m_aryTF?.find(({ crusadeCityUid }) => crusadeCityUid === uid);
  if (!crusade) return 0;
  const viewed = m_mapTFView[uid] ?? 0;
  const state = crusade.battleEndTime
    ? hasReward(crusade)
      ? REWARD_CLAIMABLE
      : 0
    : CharData.time < crusade.startTime
      ? CALLS_MEMBERS
      : FIGHTING;
  if (state <= viewed) return 0;
  if (found) found.cityID = crusade.cityId;
  return state;
}

/** Remembers that the player has seen the current state of the crusade. */
export function setViewTFState(uid: number): void {
  const state = getViewTFState(uid);
  if (!state) return;
  LegionData.inst.m_mapTFView[uid] = state;
  GameEventManager.event(GameEventType.LEGION_TF_VIEW_STATE);
}

/** News of the first crusade that has any, as a number (see `getViewTFState`); 0 if there are none. */
export function getTFShowBubbleState(found?: { cityID: number }): number {
  for (const { crusadeCityUid } of LegionData.inst.m_aryTF ?? []) {
    const state = getViewTFState(crusadeCityUid, found);
    if (state) return state;
  }
  return 0;
}

/** Whether the player may create a crusade today and has not opened the crusades since login. */
export function isTFShowCreateRedDot(): boolean {
  const { inst } = LegionData;
  return inst.isTFShowRedDot && inst.factionJudge('Crusade') && LegionData.getTFSurplusCreateValue() > 0;
}

export function isTFShowRedDot(): boolean {
  const now = CharData.time;
  return (
    isTFShowCreateRedDot() ||
    (LegionData.inst.m_aryTF ?? []).some(
      (crusade) => (crusade.startTime > now && crusade.responseStatus !== 1) || hasReward(crusade),
    ) ||
    getTFShowBubbleState() > 0
  );
}
