import { BattleConfig } from '../BattleConfig';
import type { Param } from '../types';

/**
 * The formulas that a game may choose freely. Every run of a battle (screen, skip, server) must use the same ones, or their
 * results no longer agree.
 */

/** ms between two normal attacks. */
export function calAtkSpd(atkspd: number): number {
  return Math.max(200, Math.round(1_000_000 / Math.max(atkspd, 1)));
}

/** Figures of a soldier group that stand at a share of its hit points. */
export function getArmyAliveNum(percentLeft: number, hp: number, figures: number): number {
  if (hp <= 0) return 0;
  return Math.min(figures, Math.max(1, Math.ceil((percentLeft / 100) * figures)));
}

export function skillHurt(
  atk: number,
  def: number,
  _unused: number,
  ignoreDefRate: number,
  hurtRate: number,
  value: number,
  jobAdd: number,
): number {
  const scaled = atk > 0 ? ((atk * atk) / (atk + Math.max(0, def * (1 - ignoreDefRate)))) * hurtRate * (1 + jobAdd) : 0;
  return scaled + value;
}

function falls(
  own: number,
  ownFactor: number,
  other: number,
  otherFactor: number,
  correct: number,
  random: number,
): boolean {
  return random < BattleConfig.SKILL_PERCENT_D * (correct + ownFactor * own - otherFactor * other);
}
export const isHit = falls;
export const isCrit = falls;

/** More damage for the side with more combat power. */
export function getPowerCorrect(ownPower: number, enemyPower: number, factor: number, max: number): number {
  if (!(enemyPower > 0)) return 1;
  return 1 + Math.min(max, factor * Math.max(0, ownPower / enemyPower - 1));
}

export function calBattleStar(heroNum: number, aliveHeroNum: number): number {
  return Math.max(1, 3 - Math.max(0, heroNum - aliveHeroNum));
}

/** Raises the parameters at the 1-based places of "place:step" entries by step × (level - 1). */
export function lvadd(params: Param[], steps: (string | string[])[], level: number, _skillId: number): void {
  for (const entry of steps) {
    const place = Number(entry[0]) - 1;
    const step = Number(entry[1]);
    const old = params[place];
    if (old === undefined || Array.isArray(old) || Number.isNaN(step)) continue;
    params[place] = Number(old) + step * (Math.max(level, 1) - 1);
  }
}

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

/** 0 among the wanted values stands for any. */
export function propJudge(value: unknown, wanted: readonly string[]): boolean {
  return wanted.includes('0') || wanted.includes(String(value));
}
export function countryJudge(country: number, wanted: Param): boolean {
  return propJudge(country, String(wanted).split('_'));
}
export const sexJudge = countryJudge;
