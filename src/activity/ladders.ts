import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED, WAITING } from './ActivityItemInfo';
import { rowById } from './activityRows';

// Ladders of battles that are fought one after another, while their activity lasts.

/** Where the windows keep the activities that the player has seen there. */
export const SEEN: Partial<Record<number, string>> = {
  [ActivityDefineType.ACTIVITY_TPCW]: 'ActivityTimeLimitActTotal',
  [ActivityDefineType.ACTIVITY_YXLZ]: 'ActivityGodWillChallengeActTotal',
};

const typeOf = (activity: ActivityInfo): number => activity.temActivityDefine?.type;

export const isWonAt = (activity: ActivityInfo, status: number): boolean =>
  typeOf(activity) === ActivityDefineType.ACTIVITY_TPCW ? status !== WAITING : status === CLAIMED;

/** In order. Rows that end in 00 stand for the whole ladder. */
function stages(activity: ActivityInfo): { id: number; won: boolean }[] {
  return [...activity.mapItem]
    .filter(([id]) => id % 100 !== 0)
    .sort(([a], [b]) => a - b)
    .map(([id, { status }]) => ({ id, won: isWonAt(activity, status) }));
}

/** The stage to fight now; the last one when all are won. */
export function getGQID(activity: ActivityInfo): number {
  const all = stages(activity);
  return (all.find(({ won }) => !won) ?? all.at(-1))?.id ?? 0;
}

export function isAllChalengeByGodWill(activity: ActivityInfo): boolean {
  const all = stages(activity);
  return all.length > 0 && all.every(({ won }) => won);
}

/** The player has not seen it in its window yet. */
export function isNewTPCW(activity: ActivityInfo): boolean {
  const key = SEEN[typeOf(activity)];
  const seen: unknown = key && ComFunConfig.LoadLocalUserData(key);
  return (
    !Array.isArray(seen) || !seen.some((one: { activityId?: number } | null) => one?.activityId === activity.activityId)
  );
}

/** The player is strong enough for the next stage. */
export function canFightNext(activity: ActivityInfo): boolean {
  const row = isAllChalengeByGodWill(activity) ? undefined : rowById(activity, getGQID(activity));
  return !!row && CharData.TotalPower >= Number(row.powershow || 0);
}
