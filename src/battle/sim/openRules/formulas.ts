import { BattleConfig } from '../BattleConfig';
import type { Param } from '../types';

/**
 * Formulas that can be changed to balance the game. Client and server must get a change together, otherwise their
 * battle results differ.
 */

/** Time in ms between two normal attacks. */
export function calAtkSpd(atkspd: number): number {
  return Math.max(200, Math.round(1_000_000 / Math.max(atkspd, 1)));
}

/** Number of soldiers in a group that are still shown alive, by the group's remaining hit points. */
export function getArmyAliveNum(percentLeft: number, hp: number, figures: number): number {
  if (hp <= 0) return 0;
  return Math.min(figures, Math.max(1, Math.ceil((percentLeft / 100) * figures)));
}

/**
 * The damage of a skill before the bonuses of `BattleFormula.finalHurt`. The more defence the target has compared with
 * the attack, the less of the attack remains: half of it if both are equal. `jobAdd` is a bonus against certain jobs.
 */
export function skillHurt(
  atk: number,
  def: number,
  _unused: number,
  ignoreDefRate: number,
  hurtRate: number,
  value: number,
  jobAdd: number,
): number {
  const fromAttack =
    atk > 0 ? ((atk * atk) / (atk + Math.max(0, def * (1 - ignoreDefRate)))) * hurtRate * (1 + jobAdd) : 0;
  return fromAttack + value;
}

/**
 * Whether an attack hits, or is critical. The attacker's attribute raises the chance, the target's lowers it. `random`
 * is a number from 0 to 9999.
 */
function isRollSuccessful(
  ownValue: number,
  ownFactor: number,
  otherValue: number,
  otherFactor: number,
  baseChance: number,
  random: number,
): boolean {
  // 0 means never, 1 always.
  const chance = baseChance + ownFactor * ownValue - otherFactor * otherValue;
  return random < BattleConfig.SKILL_PERCENT_D * chance;
}
export const isHit = isRollSuccessful;
export const isCrit = isRollSuccessful;

/** Damage factor of a side: above 1 if it has more combat power than the enemy. */
export function getPowerCorrect(ownPower: number, enemyPower: number, factor: number, max: number): number {
  if (!(enemyPower > 0)) return 1;
  return 1 + Math.min(max, factor * Math.max(0, ownPower / enemyPower - 1));
}

export function calBattleStar(heroNum: number, aliveHeroNum: number): number {
  return Math.max(1, 3 - Math.max(0, heroNum - aliveHeroNum));
}

/**
 * Raises parameters with the level. An entry "place:step" adds step × (level - 1) to one parameter; places count from
 * 1.
 */
export function lvadd(params: Param[], steps: (string | string[])[], level: number, _skillId: number): void {
  for (const entry of steps) {
    const place = Number(entry[0]) - 1;
    const step = Number(entry[1]);
    const old = params[place];
    if (old === undefined || Array.isArray(old) || Number.isNaN(step)) continue;
    params[place] = Number(old) + step * (Math.max(level, 1) - 1);
  }
}

/** Compares two numbers with an operator from the tables, such as ">=". */
export function operatorDeal(operator: string, a: number, b: number): boolean {
  switch (operator) {
    case '>':
      return a > b;
    case '<':
      return a < b;
    case '>=':
      return a >= b;
    case '<=':
      return a <= b;
    case '=':
      return a === b;
    case '!=':
      return a !== b;
    default:
      return false;
  }
}

export const OPERATORS = ['>', '<', '>=', '<=', '=', '!='];

export function rateJudge(chance: number, random: number): boolean {
  return random < chance;
}

/** A 0 among the wanted values accepts any value. */
export function propJudge(value: unknown, wanted: readonly string[]): boolean {
  return wanted.includes('0') || wanted.includes(String(value));
}
export function countryJudge(country: number, wanted: Param): boolean {
  return propJudge(country, String(wanted).split('_'));
}
export const sexJudge = countryJudge;
