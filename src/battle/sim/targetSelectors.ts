import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import type { BattleUnitData } from './BattleUnitData';
import { randomN, randomOne } from './random';
import type { Param, Row } from './types';

// The selectors that find the targets of skills. The skill table names them, with their parameters: "by_prop" with
// "side:2,hp:min" selects the enemy with the fewest hit points. `SkillTargetScript` runs them.

const { SKILL_TARGET_SIDE_ALL, SKILL_TARGET_SIDE_WE, SKILL_TARGET_SIDE_ENEMY, PIXEL_PER_DIS, UNIT_TYPE_HERO } =
  BattleConfig;

type Units = BattleUnitData[];
/**
 * Returns those of `units` that are targets. Undefined means that the cast has no targets. If the list is empty, the
 * skill's fallback selector (`postobj`) is used.
 */
export type Selector = (
  battle: BattleData,
  units: Units,
  caster: BattleUnitData,
  target: BattleUnitData | undefined,
  params: readonly Param[],
) => Units | undefined;

const onSide = (unit: BattleUnitData, isAtt: boolean, side: number): boolean =>
  side === SKILL_TARGET_SIDE_ALL || (side === SKILL_TARGET_SIDE_WE) === (unit.isAtt === isAtt);

/** Selects the units of a side: 0 is both, 1 the side `isAtt`, 2 its enemies. */
function _pri_sideSelect(isAtt: boolean, side: number, units: Units | undefined, excluded?: string): Units {
  return (units ?? []).filter((unit) => onSide(unit, isAtt, side) && unit.index !== excluded);
}

/**
 * Selects units by one condition: "hp:min" is the living unit with the fewest hit points, "hasbuff:fire" are all
 * burning units, "job:15" are the units with job 1 or 5.
 */
function _pri_propSelect(condition: Param, units: Units | undefined): Units {
  if (!units || units.length === 0) return [];
  const [property, value] = fieldsOf(condition);
  if (value === 'min' || value === 'max') return asList(unitWithExtreme(value, property, units)) ?? [];
  switch (property) {
    case 'summon':
      return units.filter((unit) => unit.isSummon === (value === '1'));
    case 'hasbuff':
      return units.filter((unit) => unit.isHadBuffByKey(value));
    case 'hasnobuff':
      return units.filter((unit) => !unit.isHadBuffByKey(value));
    default: {
      // Each digit of the value is allowed: "15" means 1 or 5.
      const allowedDigits = value;
      return units.filter((unit) => allowedDigits?.includes(String((unit as Row)[property])));
    }
  }
}

/** The living unit with the lowest or highest value of a property. */
function unitWithExtreme(extreme: 'min' | 'max', property: string, units: Units): BattleUnitData | undefined {
  let best: BattleUnitData | undefined;
  let bestValue = 0;
  for (const unit of units) {
    if (!unit.alive) continue;
    const value = Number((unit as Row)[property]);
    const isBetter = extreme === 'min' ? value < bestValue : value > bestValue;
    if (!best || isBetter) {
      best = unit;
      bestValue = value;
    }
  }
  return best;
}

/** Selects units by a comparison, such as "hprate:<:5000". */
function _pri_propexSelect(condition: Param, units: Units | undefined): Units {
  const [property, operator, value] = fieldsOf(condition);
  const wanted = Number.parseInt(value, 10);
  return (units ?? []).filter((unit) => BattleFormula.operatorDeal(operator, Number((unit as Row)[property]), wanted));
}

/**
 * Selects the units near another one, the `centre`. The parameters are their side, 0 if the centre itself is selected
 * too, and the range in hundreds of pixels.
 */
function _pri_rangeSelect(
  isAtt: boolean,
  centre: BattleUnitData | undefined,
  params: readonly Param[],
  units: Units | undefined,
): Units {
  if (!centre || !units || units.length === 0) return [];
  const [side, centreFlag, range] = params;
  const rangeInPixels = Number.parseInt(String(range), 10) * PIXEL_PER_DIS;
  const near = units.filter(
    (unit) =>
      unit !== centre &&
      onSide(unit, isAtt, Number(side)) &&
      BattleFormula.calcDistance(centre.x, centre.y, unit.x, unit.y) < rangeInPixels,
  );
  const includesCentre = Number(centreFlag) === 0;
  return includesCentre ? [centre, ...near] : near;
}

const fieldsOf = (param: Param): string[] => (Array.isArray(param) ? param : String(param).split(':'));

/**
 * Creates a selector with several conditions, such as "side:2,hp:min". A "side" selects all units of a side, seen from
 * the caster: 1 is its own side, 2 the enemies. Each other condition filters the units that were selected before.
 */
function byConditions(filter: (condition: Param, units: Units | undefined) => Units): Selector {
  return (_battle, units, caster, _target, params) => {
    let selected: Units = [];
    for (const condition of params) {
      const [name, value] = fieldsOf(condition);
      if (name === 'side') selected = _pri_sideSelect(caster.isAtt, Number(value), units);
      else selected = filter(condition, selected);
    }
    return selected;
  };
}

const byHero: Selector = (_battle, units, caster, _target, [side, id]) => {
  const ofSide = _pri_sideSelect(caster.isAtt, Number(side), units);
  const hero = ofSide.find((unit) => unit.type === UNIT_TYPE_HERO && String(unit.defId) === String(id));
  return hero ? [hero] : ofSide;
};

const oneOfTeam: Selector = (battle, units, caster) =>
  asList(randomOne(_pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_WE, units, caster.index), battle.getRamdon()));

const asList = (unit: BattleUnitData | undefined): Units | undefined => (unit ? [unit] : undefined);

/** All selectors by their names in the skill table. */
export const selectors: Record<string, Selector> = {
  allteam: (_battle, units, caster) => _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_WE, units),
  allenemy: (_battle, units, caster) => _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_ENEMY, units),
  oneteam: oneOfTeam,
  oneteamdead: oneOfTeam,
  myherodead: (_battle, units, caster) =>
    _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_WE, units, caster.index).filter(
      (unit) => unit.type === UNIT_TYPE_HERO,
    ),
  ourhasbuff: (_battle, units, caster, _target, [key]) =>
    _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_WE, units).filter((unit) => unit.isHadBuffByKey(String(key))),
  oneenemy: (battle, units, caster) =>
    asList(randomOne(_pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_ENEMY, units), battle.getRamdon())),
  random: (battle, units) => asList(randomOne(units, battle.getRamdon())),
  someteam: (battle, units, caster, _target, [count]) =>
    randomN(
      _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_WE, units, caster.index),
      Number(count),
      battle.getRamdon(),
    ),
  someenemy: (battle, units, caster, _target, [count]) =>
    randomN(_pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_ENEMY, units), Number(count), battle.getRamdon()),
  enemyhasbuff: (_battle, units, caster, _target, [key]) =>
    _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_ENEMY, units).filter((unit) => unit.isHadBuffByKey(String(key))),
  by_prop: byConditions(_pri_propSelect),
  by_propex: byConditions(_pri_propexSelect),
  selfrange: (_battle, units, caster, _target, params) => _pri_rangeSelect(caster.isAtt, caster, params, units),
  atktargetrange: (_battle, units, caster, target, params) => _pri_rangeSelect(caster.isAtt, target, params, units),
  /** Selects the enemies in a strip from the caster towards its target. Length and width are in hundreds of pixels. */
  by_line(_battle, units, caster, target, [length, width]) {
    if (!caster.alive || !target) return [];
    return _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_ENEMY, units).filter((unit) =>
      BattleFormula.IsPointInRectangle(
        caster.x,
        caster.y,
        target.x,
        target.y,
        unit.x,
        unit.y,
        Number(length) * 100,
        Number(width) * 100,
      ),
    );
  },
  by_hero: byHero,
  by_pos: byHero,
  /** Selects the unit of a side that is farthest from the caster. */
  farthester(_battle, units, caster, _target, [side]) {
    let farthest: BattleUnitData | undefined;
    let farthestSq = 0;
    for (const unit of _pri_sideSelect(caster.isAtt, Number(side), units, caster.index)) {
      const distanceSq = BattleFormula.calDisSquare(caster.x, caster.y, unit.x, unit.y);
      if (distanceSq > farthestSq) {
        farthest = unit;
        farthestSq = distanceSq;
      }
    }
    return farthest ? [farthest] : [];
  },
};
