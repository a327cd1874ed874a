import {
  asList,
  fieldsOf,
  _pri_propexSelect,
  _pri_propSelect,
  _pri_rangeSelect,
  _pri_sideSelect,
  type Units,
} from './unitFilters';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import type { BattleUnitData } from './BattleUnitData';
import { randomN, randomOne } from './random';
import type { Param } from './types';

// The selectors that find the targets of skills. The skill table names them, with their parameters: "by_prop" with
// "side:2,hp:min" selects the enemy with the fewest hit points. `SkillTargetScript` runs them. They choose among
// `units`: the units of both sides that the skill can have as targets.

const { SKILL_TARGET_SIDE_WE, SKILL_TARGET_SIDE_ENEMY, UNIT_TYPE_HERO } = BattleConfig;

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

const allies = (caster: BattleUnitData, units: Units): Units =>
  _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_WE, units);
const otherAllies = (caster: BattleUnitData, units: Units): Units =>
  _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_WE, units, caster.index);
const enemies = (caster: BattleUnitData, units: Units): Units =>
  _pri_sideSelect(caster.isAtt, SKILL_TARGET_SIDE_ENEMY, units);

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

/** Selects the hero with this id, or the whole side if he is not there. */
const byHero: Selector = (_battle, units, caster, _target, [side, id]) => {
  const ofSide = _pri_sideSelect(caster.isAtt, Number(side), units);
  const hero = ofSide.find((unit) => unit.type === UNIT_TYPE_HERO && String(unit.defId) === String(id));
  return hero ? [hero] : ofSide;
};

const oneOfTeam: Selector = (battle, units, caster) =>
  asList(randomOne(otherAllies(caster, units), battle.getRamdon()));

/** All selectors by their names in the skill table. */
export const selectors: Record<string, Selector> = {
  allteam: (_battle, units, caster) => allies(caster, units),
  allenemy: (_battle, units, caster) => enemies(caster, units),
  oneteam: oneOfTeam,
  oneteamdead: oneOfTeam,
  myherodead: (_battle, units, caster) => otherAllies(caster, units).filter((unit) => unit.type === UNIT_TYPE_HERO),
  ourhasbuff: (_battle, units, caster, _target, [key]) =>
    allies(caster, units).filter((unit) => unit.isHadBuffByKey(String(key))),
  oneenemy: (battle, units, caster) => asList(randomOne(enemies(caster, units), battle.getRamdon())),
  random: (battle, units) => asList(randomOne(units, battle.getRamdon())),
  someteam: (battle, units, caster, _target, [count]) =>
    randomN(otherAllies(caster, units), Number(count), battle.getRamdon()),
  someenemy: (battle, units, caster, _target, [count]) =>
    randomN(enemies(caster, units), Number(count), battle.getRamdon()),
  enemyhasbuff: (_battle, units, caster, _target, [key]) =>
    enemies(caster, units).filter((unit) => unit.isHadBuffByKey(String(key))),
  by_prop: byConditions(_pri_propSelect),
  by_propex: byConditions(_pri_propexSelect),
  selfrange: (_battle, units, caster, _target, params) => _pri_rangeSelect(caster.isAtt, caster, params, units),
  atktargetrange: (_battle, units, caster, target, params) => _pri_rangeSelect(caster.isAtt, target, params, units),
  /** Selects the enemies in a strip from the caster towards its target. Length and width are in hundreds of pixels. */
  by_line(_battle, units, caster, target, [length, width]) {
    if (!caster.alive || !target) return [];
    return enemies(caster, units).filter((unit) =>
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
