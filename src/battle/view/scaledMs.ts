import { BattleConfig } from '../sim/BattleConfig';

/** Converts a duration to the current play speed of the battle. */
export const scaledMs = (ms: number): number => Math.ceil(ms / BattleConfig.PLAY_SPEED_NOW);
