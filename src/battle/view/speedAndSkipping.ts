import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { PlayType } from '../sim/states';

// How fast a battle may be played, and who can skip it.

/** Key under which the browser stores the play speed that the player chose last, as an index of `PLAY_SPEED`. */
export const SPEED_KEY = 'BATTLE_SPEED_INDEX';

/** The highest play speed that a player may use, as an index of `PLAY_SPEED`. */
export function getBattleSpeed(hasCard: boolean, level: number): number {
  if (hasCard) return 2;
  return level >= BattleConfig.PLAY_SPEED2_LEVEL ? 1 : 0;
}

/**
 * Whether everybody can skip the battle now. Watched battles can always be skipped, the tutorial's battle after some
 * seconds. For other battles their type decides: at once (`skipA`, `skipD`), after 30 seconds (`skipB`) or not.
 */
export function jumpJudge(battle: BattleData, _level?: number, _vip?: number): boolean {
  const { playType, skipA, skipB, skipD } = battle;
  const seconds = battle.timePass();
  if (playType === PlayType.SANDBOX || playType === PlayType.WATCH) return true;
  if (Number(skipA) === 1 || Number(skipD) === 1) return true;
  if (playType === PlayType.TUTORIAL && seconds >= BattleConfig.PLAY_GUIDE_JUMP_TIME) return true;
  return Number(skipB) === 1 && seconds >= 30;
}

export function jumpJudgeVip(battle: BattleData, vip = 0): boolean {
  return vip >= Number(battle.skipF);
}
