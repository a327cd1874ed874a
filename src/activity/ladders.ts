import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED, WAITING } from './ActivityItemInfo';
import { rowById } from './activityRows';

// Ladders: battles that are fought one after another while their activity is running.

/** Storage keys, by activity type. Under these keys, the windows store which activities the player has opened. */
export const SEEN: Partial<Record<number, string>> = {
  [ActivityDefineType.ACTIVITY_TPCW]: 'ActivityTimeLimitActTotal',
  [ActivityDefineType.ACTIVITY_YXLZ]: 'ActivityGodWillChallengeActTotal',
};

const typeOf = (activity: ActivityInfo): number => activity.temActivityDefine?.type;

/** Whether the battle of a row with this status is won. In one kind of ladder, its reward must also be claimed. */
export const isWonAt = (activity: ActivityInfo, status: number): boolean =>
  typeOf(activity) === ActivityDefineType.ACTIVITY_TPCW ? status !== WAITING : status === CLAIMED;

/** The stages (battles) of a ladder in their order. Rows with an id that ends in 00 belong to the whole ladder. */
function stages(activity: ActivityInfo): { id: number; won: boolean }[] {
  return [...activity.mapItem]
    .filter(([id]) => id % 100 !== 0)
    .sort(([a], [b]) => a - b)
    .map(([id, { status }]) => ({ id, won: isWonAt(activity, status) }));
}

/** Id of the ladder's stage (battle) to fight next, or of the last stage when all are won. */
export function getGQID(activity: ActivityInfo): number {
  const ladder = stages(activity);
  return (ladder.find(({ won }) => !won) ?? ladder.at(-1))?.id ?? 0;
}

/** Whether all battles of the ladder are won. */
export function isAllChalengeByGodWill(activity: ActivityInfo): boolean {
  const ladder = stages(activity);
  return ladder.length > 0 && ladder.every(({ won }) => won);
}

/** Whether the player has not opened this activity yet. */
export function isNewTPCW(activity: ActivityInfo): boolean {
  const key = SEEN[typeOf(activity)];
  const seenActivities: unknown = key && ComFunConfig.LoadLocalUserData(key);
  return (
    !Array.isArray(seenActivities) ||
    !seenActivities.some((seen: { activityId?: number } | null) => seen?.activityId === activity.activityId)
  );
}

/** Whether the player is strong enough for the next battle of the ladder. */
export function canFightNext(activity: ActivityInfo): boolean {
  const nextBattle = isAllChalengeByGodWill(activity) ? undefined : rowById(activity, getGQID(activity));
  return !!nextBattle && CharData.TotalPower >= Number(nextBattle.powershow || 0);
}
