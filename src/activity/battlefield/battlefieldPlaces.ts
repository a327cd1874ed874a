import { ComFunConfig } from '../../core/ComFunConfig';
import { LegionData } from '../../legion/LegionData';
import type { ActivityFactionScore } from '../ActivityResultInfo';
import type { Placed } from '../rankings/drawBoard';

export type Place = Placed & { rank: number; legion: number };

/** Nothing for a legion that the client does not know. */
const legionName = (legion: number): string | null => {
  const known = LegionData.getLegionSimpleInfo(legion);
  return known ? ComFunConfig.getFormatName(known.strIconName, known.strName) : null;
};

type Score = Pick<ActivityFactionScore, 'factionId' | 'score'> & { rank?: number };

/** Legions that the client does not know are left out, and the others move up, unless the server has told their ranks. */
export const knownPlaces = (scores: readonly Score[]): Place[] =>
  scores
    .flatMap(({ factionId, score, rank }) => {
      const name = legionName(factionId);
      return name === null ? [] : [{ name, value: score, legion: factionId, rank }];
    })
    .map((place, at) => ({ ...place, rank: place.rank || at + 1 }));

/** Of goals that rise, the first above a score; the highest when it reaches them all. */
export const nextTarget = <T extends { goal: number }>(targets: readonly T[], score: number): T | undefined =>
  targets.find(({ goal }) => goal > score) ?? targets.at(-1);
