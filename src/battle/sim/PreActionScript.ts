import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import type { BattleUnitData } from './BattleUnitData';
import type { Param, Row } from './types';

const { SKILL_PERCENT_D, SKILL_TARGET_SIDE_ALL, SKILL_TARGET_SIDE_WE, UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } =
  BattleConfig;

type Counter = (
  battle: BattleData,
  params: readonly Param[],
  caster: BattleUnitData,
  target: BattleUnitData | undefined,
) => number;

const property = (unit: BattleUnitData, name: Param): unknown => (unit as Row)[String(name)];

function ofSide(units: BattleUnitData[], caster: BattleUnitData, side: number): BattleUnitData[] {
  return side === SKILL_TARGET_SIDE_ALL
    ? units
    : units.filter((unit) => (unit.isAtt === caster.isAtt) === (side === SKILL_TARGET_SIDE_WE));
}

/**
 * Returns the units that the functions in `counters` examine: the target, or, without a target, the living units of a
 * side.
 */
function unitsToCount(
  battle: BattleData,
  params: readonly Param[],
  caster: BattleUnitData,
  target: BattleUnitData | undefined,
): BattleUnitData[] {
  return target ? [target] : ofSide(battle.getUnits(true, 1), caster, Number(params[1]));
}

/**
 * Counts the units of a kind ("hero", "army", "summon" or any other text for all) whose property has one of the wanted
 * values. The property "all" counts every unit of the kind.
 */
function countKind(units: BattleUnitData[], params: readonly Param[]): number {
  const [, , , , kind, propertyName, wantedValues] = params;
  return units.filter((unit) => {
    if (kind === 'hero' && (unit.type !== UNIT_TYPE_HERO || unit.isSummon)) return false;
    if (kind === 'army' && unit.type !== UNIT_TYPE_SOLDIER) return false;
    if (kind === 'summon' && !unit.isSummon) return false;
    return propertyName === 'all' || String(wantedValues).includes(String(property(unit, propertyName)));
  }).length;
}

const counters: Record<string, Counter> = {
  countsign: (battle, params, caster, target) =>
    BattleBuffLogic.getBuffTotalNumBySide(unitsToCount(battle, params, caster, target), String(params[4])),
  countprop: (battle, params, caster, target) => {
    const wanted = String(params[5]).split('_');
    return unitsToCount(battle, params, caster, target).filter((unit) =>
      BattleFormula.propJudge(property(unit, params[4]), wanted),
    ).length;
  },
  countpropnum: (battle, params, caster, target) =>
    new Set(unitsToCount(battle, params, caster, target).map((unit) => property(unit, params[4]))).size,
  countcountry: (battle, params, caster, target) =>
    unitsToCount(battle, params, caster, target).filter((unit) => BattleFormula.countryJudge(unit.country, params[4]))
      .length,
  countsex: (battle, params, caster, target) =>
    unitsToCount(battle, params, caster, target).filter((unit) => BattleFormula.sexJudge(unit.sex, params[4])).length,
  countbuffnum: (_battle, _params, caster) => caster.getBuffTypeNum(),
  countdead: (battle, params, caster) =>
    countKind(ofSide(battle.getUnits(false, 0), caster, Number(params[1])), params),
  countalive: (battle, params, caster) =>
    countKind(ofSide(battle.getUnits(true, 1), caster, Number(params[1])), params),
};

/** Computes the multiplier of a skill's hits, before its action runs. */
export class PreActionScript {
  static readonly kinds: ReadonlySet<string> = new Set([...Object.keys(counters), 'countmyhp', 'countmypower']);

  /**
   * Returns the multiplier for the effect of a skill, or undefined for an unknown `kind`. It depends on the caster's
   * hit points, on its morale, or on the number of certain units, buffs or marks.
   */
  static doScript(
    kind: string,
    params: readonly Param[],
    battle: BattleData,
    caster: BattleUnitData,
    target?: BattleUnitData,
  ): number | undefined {
    if (kind === 'countmyhp') return multiplierByHitPoints(caster, params);
    if (kind === 'countmypower') return multiplierByMorale(caster, params);
    const counter = Object.hasOwn(counters, kind) ? counters[kind] : undefined;
    return counter && multiplierByCount(counter(battle, params, caster, target), params);
  }
}

/**
 * The parameter 8000 gives a caster with all its hit points (10000) a multiplier of 1.25. The lowest multiplier is 1.
 */
function multiplierByHitPoints({ hp, maxhp }: BattleUnitData, [, hpRateForOne]: readonly Param[]): number {
  const hpRate = Math.floor((hp / maxhp) * SKILL_PERCENT_D);
  return Math.max(1, hpRate / Number(hpRateForOne));
}

/** The parameter 500 gives a caster with 1000 points of morale a multiplier of 2. The lowest multiplier is 1. */
function multiplierByMorale({ mp: morale }: BattleUnitData, [, moraleForOne]: readonly Param[]): number {
  return Math.max(1, Math.floor(morale / Number(moraleForOne)));
}

/** The parameters 100 and 5, which are percentages, turn a count of five into 1.25. */
function multiplierByCount(count: number, [, , percent, percentForEach]: readonly Param[]): number {
  return (Number(percent) + Math.max(0, count) * Number(percentForEach)) / 100;
}
