import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import { BattleState } from './states';

// The end of a battle, and the stars that the attacker gets.

/** Type of campaign battles on the world map, as in `BattleType`. */
const COMBAT_TYPE_ZX = 100;
const ALL_STARS = 3;

export function isBattleEnd(battle: BattleData): boolean {
  return battle.loopcount >= battle.loopmax || battle.atkBaseNow.aliveNum === 0 || battle.defBaseNow.aliveNum === 0;
}

/** Ends the battle and sets its stars. */
export function battleEnd(battle: BattleData): void {
  battle.state = BattleState.ENDED;
  const star = starsOf(battle);
  const isAlwaysWon = battle.diswin === 1;
  const isCampaignWithWaves = battle.type === COMBAT_TYPE_ZX && battle.mul_battle;
  // Both kinds of battles give all stars, even after a defeat.
  const givesAllStars = isAlwaysWon || isCampaignWithWaves;
  battle.star = givesAllStars ? ALL_STARS : star;
  if (BattleLog.OPEN) {
    battle.addStatInfo();
    BattleLog.logHurtPersec(battle.statInfoPerSec);
    BattleLog.logSKillHurt(battle);
  }
}

/**
 * Stars of the attacker: 0 if he has lost or the time is over, otherwise 1 to 3. If the server has sent its result, the
 * stars in that one count.
 */
function starsOf(battle: BattleData): number {
  const { atkBaseNow: attacker, quickResult: serverResult } = battle;
  const isTimeOver = battle.loopcount >= battle.loopmax;
  const hasLost = isTimeOver || attacker.aliveNum === 0;
  const star = hasLost ? 0 : BattleFormula.calBattleStar(attacker.heroNum, attacker.aliveHeroNum);
  if (!serverResult) return star;
  const serverStar = Number(serverResult.split('|')[0]);
  if (serverStar !== star) BattleLog.error(`战斗星级计算不一致${battle.type}|${battle.instId} ${battle.mask}`);
  return serverStar;
}
