import { ComFunConfig } from '../../core/ComFunConfig';
import { LegionData } from '../../legion/LegionData';
import type { ActivityFactionScore } from '../ActivityResultInfo';
import type { Placed } from '../rankings/drawBoard';

export type Place = Placed & { rank: number; legion: number };

/** Name of a legion, or null if the client has no data of this legion. */
const legionName = (legion: number): string | null => {
  const info = LegionData.getLegionSimpleInfo(legion);
  return info ? ComFunConfig.getFormatName(info.strIconName, info.strName) : null;
};

type Score = Pick<ActivityFactionScore, 'factionId' | 'score'> & { rank?: number };

/**
 * Ranks legions. `scores` must be in descending order. Legions of which the client has no data are left out, and the
 * legions below them move up, unless the server has sent ranks.
 */
export const knownPlaces = (scores: readonly Score[]): Place[] =>
  scores
    .flatMap(({ factionId, score, rank }) => {
      const name = legionName(factionId);
      return name === null ? [] : [{ name, value: score, legion: factionId, rank }];
    })
    .map((place, at) => ({ ...place, rank: place.rank || at + 1 }));

/** The first goal above `score`, or the last goal when all are reached. Goals must be in ascending order. */
export const nextTarget = <T extends { goal: number }>(targets: readonly T[], score: number): T | undefined =>
  targets.find(({ goal }) => goal > score) ?? targets.at(-1);
