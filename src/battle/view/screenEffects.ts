import { BattleSkActionData } from '../sim/BattleSkActionData';
import { FullEffect1 } from './FullEffect1';
import { FullEffect2 } from './FullEffect2';
import { FullEffect3 } from './FullEffect3';
import { FullEffect4 } from './FullEffect4';
import { FullEffect5 } from './FullEffect5';
import { FullEffect6 } from './FullEffect6';
import { SpecialEffPlay } from './SpecialEffPlay';

// The full-screen effects of a skill, as its timing row describes them.

type EffectClass = (new () => SpecialEffPlay) & Pick<typeof SpecialEffPlay, 'play'>;

const FULL_SCREEN_EFFECTS: Record<number, EffectClass> = {
  8: FullEffect1,
  9: FullEffect3,
  10: FullEffect2,
  11: FullEffect4,
  12: FullEffect5,
  13: FullEffect6,
};

/**
 * Class of a skill's moving full-screen effect. Timing rows with the ids 800 to 899, for example, use `FullEffect1`.
 */
export const effectClassOf = ({ id }: BattleSkActionData): EffectClass | undefined =>
  FULL_SCREEN_EFFECTS[Math.floor(id / 100)];

/**
 * Where a full-screen effect appears: distances from the middle of the targets in pixels, and an additional delay in
 * ms. Without places in the table, the effect appears once in the middle.
 */
export function placesOf({ screenCfg2Arr: places }: BattleSkActionData): [x: number, y: number, delayMs: number][] {
  if (!places?.length) return [[0, 0, 0]];
  return places.map((place) => {
    // The entry "-50,20,100" has been split into three fields, but "-50" is a single text.
    const [x, y, delayMs] = [place].flat().map(Number);
    return [x || 0, y || 0, delayMs || 0];
  });
}
