import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';

// Rules for the player's equipment, used by the client and the game server. The player wears his equipment in suits. A
// suit has eight places, such as the weapon (1) and the helmet (2), and each place has a level. The levels of all places
// of a suit together give resonance. A forged piece has a random quality, which depends on the materials.

type Find<R> = (id: number) => R | undefined;

/** Ids of the game features that unlock the suits, in the order of the suits. */
export const SUIT_FUNCTIONS: readonly number[] = [FunctionManageIdx.EQUIP_SUIT_1, FunctionManageIdx.EQUIP_SUIT_2];

/** Id of the row with the price and the attributes of a level for the places of a suit. */
export function intensifyRowId(suit: number, level: number): number {
  return 10000 * suit + level + 1;
}

interface PlaceStep {
  place: number;
  level: number;
  cost: string;
}

interface Intensifying {
  suit: number;
  /** Current levels by place of the suit: 1 is the weapon, 2 the helmet, and so on up to 8. */
  levels: Readonly<Record<number, number>>;
  places: readonly number[];
  /** Number of levels to add to each place. */
  levelsToAdd: number;
  /** Highest level that the player's level allows. */
  highestLevel: number;
}

/**
 * The next levels of these places of a suit with their costs, one list for each place. The place with the lowest level
 * comes first, so that the player's money raises that one first.
 */
export function intensifySteps(
  { suit, levels, places, levelsToAdd, highestLevel }: Intensifying,
  findRow: Find<{ cost: string }>,
): PlaceStep[][] {
  const levelOf = (place: number) => levels[place] ?? 0;
  const stepsOf = (place: number) => {
    const steps: PlaceStep[] = [];
    const lastLevel = Math.min(levelOf(place) + levelsToAdd, highestLevel);
    for (let level = levelOf(place) + 1; level <= lastLevel; level++) {
      const row = findRow(intensifyRowId(suit, level));
      if (!row) break;
      steps.push({ place, level, cost: row.cost });
    }
    return steps;
  };
  return [...places].sort((a, b) => levelOf(a) - levelOf(b)).map(stepsOf);
}

export function resonanceRowId(suit: number, level: number): number {
  return 1000 * suit + level + 1;
}

/**
 * Resonance level of a suit, which gives a bonus for the levels of all its places. A level is reached when their sum is
 * at least `factor` (a setting) times the `lv` of its row.
 */
export function resonanceLevel(
  suit: number,
  levels: readonly number[],
  factor: number,
  find: Find<{ lv: number }>,
): number {
  const sum = levels.reduce((total, level) => total + level, 0);
  const isReached = (resonance: number) => {
    const row = find(resonanceRowId(suit, resonance));
    return !!row && sum >= factor * row.lv;
  };
  let reached = 0;
  while (isReached(reached + 1)) reached++;
  return reached;
}

/**
 * Chance of each quality for a forged piece. Each material adds its number times the weight of its quality to the
 * chance of that quality. `weights` is a list of "quality:weight".
 */
export function forgeChances(
  weights: string,
  materials: readonly { quality: number; count: number }[],
): Record<number, number> {
  const weightOf = new Map(weights.split(',').map((pair) => pair.split(':').map(Number) as [number, number]));
  const chances: Record<number, number> = {};
  for (let quality = 1; quality <= GameDataConfig.MAX_EQUIP_QUALITY; quality++) {
    const ofQuality = materials.filter((material) => material.quality === quality);
    chances[quality] = ofQuality.reduce((sum, { count }) => sum + (weightOf.get(quality) ?? 0) * count, 0);
  }
  const total = Object.values(chances).reduce((sum, chance) => sum + chance, 0);
  // All chances together are 1.
  for (const quality in chances) chances[quality] = total ? chances[quality] / total : 0;
  return chances;
}
