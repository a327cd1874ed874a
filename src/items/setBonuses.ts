import { splitList } from '../core/splitList';

// Every piece of equipment belongs to a set, such as "Legionary". Wearing 2, 4, 6 or 8 pieces of a set gives a bonus. The
// client and the game server share these rules.

const BONUS_COUNTS = [2, 4, 6, 8];

/** The set that a piece belongs to: the two digits before the last one of its id. */
export function setOf(itemId: number): number {
  return Math.floor(itemId / 10) % 100;
}

export interface SetBonus {
  set: number;
  quality: number;
  /** Number of pieces that the bonus needs. */
  num: number;
}

interface Piece {
  itemId: number;
  quality: number;
}

/**
 * Bonuses for wearing 2, 4, 6 or 8 pieces of the same set. The quality of each bonus is the best one that enough pieces
 * reach: with pieces of the qualities 5, 4 and 2, the bonus for two pieces has quality 4.
 */
export function setBonuses(pieces: readonly Piece[]): SetBonus[] {
  return qualitiesBySet(pieces).flatMap(([set, bestFirst]) => {
    const reachedCounts = BONUS_COUNTS.filter((num) => num <= bestFirst.length);
    return reachedCounts.map((num) => ({ set, quality: bestFirst[num - 1], num }));
  });
}

/** Bonuses of the worn sets for which pieces are still missing, at the quality of the weakest worn piece. */
export function missingSetBonuses(pieces: readonly Piece[]): SetBonus[] {
  return qualitiesBySet(pieces).flatMap(([set, bestFirst]) => {
    const missingCounts = BONUS_COUNTS.filter((num) => num > bestFirst.length);
    return missingCounts.map((num) => ({ set, quality: bestFirst[bestFirst.length - 1], num }));
  });
}

/** The qualities of the worn pieces of each set, the best one first. The sets are sorted by their ids. */
function qualitiesBySet(pieces: readonly Piece[]): [set: number, bestFirst: number[]][] {
  const qualities = new Map<number, number[]>();
  for (const { itemId, quality } of pieces) {
    const set = setOf(itemId);
    qualities.set(
      set,
      [...(qualities.get(set) ?? []), quality].sort((a, b) => b - a),
    );
  }
  return [...qualities].sort(([a], [b]) => a - b);
}

/** Set bonuses by quality and number of pieces, read from "quality-pieces-attribute,attribute;…". */
export function readSetBonuses(text: string): Record<number, Record<number, string[]>> {
  const bonuses: Record<number, Record<number, string[]>> = {};
  for (const entry of splitList(text, ';')) {
    // The text of an attribute can contain a minus sign.
    const [quality, pieces, ...attributes] = entry.split('-');
    ((bonuses[Number(quality)] ??= {})[Number(pieces)] ??= []).push(...splitList(attributes.join('-')));
  }
  return bonuses;
}
