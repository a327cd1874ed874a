import { killsBeforeFatigue, tired, weakness } from '../../src/citywar/war/lineRules';
import type { Condition, Fighter } from './Fighter';

// How a duel between two troop groups in front of a city ends, and what it costs the winner.

/** `cz` of a fresh group: it makes three kills before it begins to tire, and its fatigue is 0 percent. */
const FRESH_FATIGUE_CODE = 3000;

/** Condition of a group that has not fought in this war yet. `fatigue`: what it brings from other wars, in percent. */
export const freshCondition = (power: number, fatigue = 0): Condition => ({
  left: power,
  kills: 0,
  cz: FRESH_FATIGUE_CODE + fatigue,
});

/** Share of the winner's strength that a duel against an equal opponent costs. */
const LOSS_AGAINST_EQUAL = 0.5;

/**
 * Decides a duel. The loser is left without strength. The winner loses some, and after some victories he becomes tired
 * (`cz`). `strengthFactor`: how the skills of his legion change a group's strength.
 */
export function decideDuel(
  attacker: Fighter,
  defender: Fighter,
  strengthFactor: (fighter: Fighter) => number,
): { winner: Fighter; loser: Fighter } {
  const strengthOf = (fighter: Fighter) =>
    fighter.left * (1 - weakness(fighter.kills, fighter.cz) / 100) * strengthFactor(fighter);
  // Twice the strength means four times the chance.
  const attackChance = strengthOf(attacker) ** 2;
  const defenceChance = strengthOf(defender) ** 2;
  const hasAttackerWon = Math.random() * (attackChance + defenceChance) < attackChance;
  const [winner, loser] = hasAttackerWon ? [attacker, defender] : [defender, attacker];

  const relativeStrength = Math.min(1, loser.left / winner.left);
  winner.left = Math.max(1, winner.left * (1 - LOSS_AGAINST_EQUAL * relativeStrength));
  winner.kills++;
  if (winner.kills > killsBeforeFatigue(winner.cz)) winner.cz = tired(winner.cz);
  loser.left = 0;
  return { winner, loser };
}
