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
   * Returns the multiplier, or undefined for an unknown `kind`. Most kinds count something, such as living heroes: 100
   * percent plus 5 percent for each hero gives 1.25 for five heroes.
   */
  static doScript(
    kind: string,
    params: readonly Param[],
    battle: BattleData,
    caster: BattleUnitData,
    target?: BattleUnitData,
  ): number | undefined {
    if (kind === 'countmyhp') {
      // With 8000, a caster that has all its hit points (10000) gets the multiplier 1.25.
      const hpRate = Math.floor((caster.hp / caster.maxhp) * SKILL_PERCENT_D);
      const rateForOne = Number(params[1]);
      return Math.max(1, hpRate / rateForOne);
    }
    if (kind === 'countmypower') {
      const moraleForOne = Number(params[1]);
      return Math.max(1, Math.floor(caster.mp / moraleForOne));
    }
    const counter = Object.hasOwn(counters, kind) ? counters[kind] : undefined;
    if (!counter) return undefined;
    const count = Math.max(0, counter(battle, params, caster, target));
    const [, , percentWithoutUnits, percentPerUnit] = params.map(Number);
    return (percentWithoutUnits + count * percentPerUnit) / 100;
  }
}
