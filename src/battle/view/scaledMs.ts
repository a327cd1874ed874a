import { BattleConfig } from '../sim/BattleConfig';

/** Times that follow the pace of the battle. */
export const scaledMs = (ms: number): number => Math.ceil(ms / BattleConfig.PLAY_SPEED_NOW);
