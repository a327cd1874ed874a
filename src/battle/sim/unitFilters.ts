import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import type { BattleUnitData } from './BattleUnitData';
import type { Param, Row } from './types';

// Choose units by their side, by a condition such as "hp:min", by a comparison such as "hprate:<:5000", or by their
// distance. `targetSelectors` combines these filters.

const { SKILL_TARGET_SIDE_ALL, SKILL_TARGET_SIDE_WE, PIXEL_PER_DIS } = BattleConfig;

export type Units = BattleUnitData[];

const onSide = (unit: BattleUnitData, isAtt: boolean, side: number): boolean =>
  side === SKILL_TARGET_SIDE_ALL || (side === SKILL_TARGET_SIDE_WE) === (unit.isAtt === isAtt);

/** Selects the units of a side: 0 is both, 1 the side `isAtt`, 2 its enemies. */
export function _pri_sideSelect(isAtt: boolean, side: number, units: Units | undefined, excluded?: string): Units {
  return (units ?? []).filter((unit) => onSide(unit, isAtt, side) && unit.index !== excluded);
}

/**
 * Selects units by one condition: "hp:min" is the living unit with the fewest hit points, "hasbuff:fire" are all
 * burning units, "job:15" are the units with job 1 or 5.
 */
export function _pri_propSelect(condition: Param, units: Units | undefined): Units {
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
export function _pri_propexSelect(condition: Param, units: Units | undefined): Units {
  const [property, operator, value] = fieldsOf(condition);
  const wanted = Number.parseInt(value, 10);
  return (units ?? []).filter((unit) => BattleFormula.operatorDeal(operator, Number((unit as Row)[property]), wanted));
}

/**
 * Selects the units near another one, the `centre`. The parameters are their side, 0 if the centre itself is selected
 * too, and the range in hundreds of pixels.
 */
export function _pri_rangeSelect(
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

/** The parts of a condition: "hp:min" or ["hp", "min"]. */
export const fieldsOf = (param: Param): string[] => (Array.isArray(param) ? param : String(param).split(':'));

export const asList = (unit: BattleUnitData | undefined): Units | undefined => (unit ? [unit] : undefined);
