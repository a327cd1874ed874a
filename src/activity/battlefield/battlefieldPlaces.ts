import { ComFunConfig } from '../../core/ComFunConfig';
import { LegionData } from '../../legion/LegionData';
import type { ActivityFactionScore } from '../ActivityResultInfo';
import type { Placed } from '../rankings/drawBoard';

/** A legion in a ranking. `legion` is its id. */
export type Place = Placed & { rank: number; legion: number };

/** Name of a legion, or null if the client has no data of this legion. */
const legionName = (legion: number): string | null => {
  const info = LegionData.getLegionSimpleInfo(legion);
  return info ? ComFunConfig.getFormatName(info.strIconName, info.strName) : null;
};

type Score = Pick<ActivityFactionScore, 'factionId' | 'score'> & { rank?: number };

/**
 * Adds names and ranks to `scores`, which are in descending order. Legions without a known name are left out. If the
 * server has sent no ranks, the remaining legions are numbered from 1.
 */
export const knownPlaces = (scores: readonly Score[]): Place[] =>
  scores
    .flatMap(({ factionId, score, rank }) => {
      const name = legionName(factionId);
      return name === null ? [] : [{ name, value: score, legion: factionId, rank }];
    })
    .map((place, index) => ({ ...place, rank: place.rank || index + 1 }));

/** The first goal above `score`, or the last goal when all are reached. Goals must be in ascending order. */
export const nextTarget = <T extends { goal: number }>(targets: readonly T[], score: number): T | undefined =>
  targets.find(({ goal }) => goal > score) ?? targets.at(-1);
