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

/** Legions that the client does not know are left out, and the others move up. */
export const knownPlaces = (scores: readonly Pick<ActivityFactionScore, 'factionId' | 'score'>[]): Place[] =>
  scores
    .flatMap(({ factionId, score }) => {
      const name = legionName(factionId);
      return name === null ? [] : [{ name, value: score, legion: factionId }];
    })
    .map((place, at) => ({ ...place, rank: at + 1 }));

/** Of goals that rise, the first above a score; the highest when it reaches them all. */
export const nextTarget = <T extends { goal: number }>(targets: readonly T[], score: number): T | undefined =>
  targets.find(({ goal }) => goal > score) ?? targets.at(-1);
