import { GameDataConfig } from '../core/GameDataConfig';
import { ceilSafe } from '../core/num';
import type { TextId } from '../core/texts';
import { HeroData } from '../hero/heroes/HeroData';
import { BuildData } from '../home/BuildData';
import { decodeLevel } from '../home/city/buildingEffects';
import { EquipData } from '../items/EquipData';
import { LegionData } from '../legion/LegionData';
import { PropertySLogic } from './PropertySLogic';
import { getLegionJobAttr, getMinisterAttr } from './officeBonuses';

const TECHNOLOGY_TEXT = 709063;
const LEGION_TEXT = 709064;
const EQUIPMENT_TEXT = 709065;
const HEROES_TEXT = 709066;
const LEGION_JOB_TEXT = 709067;
const MINISTER_TEXT = 601454;
const BUILDINGS_TEXT = 709068;
const { PROPERTY_VALUE_TYPE_PERCENTAGE: PER } = GameDataConfig;

/** Converts ten-thousandths, which the server and the tables have. */
const toPercent = (tenThousandths: number): number => PropertySLogic.getPercentage(tenThousandths);

/** The bonus from the levels of the city's buildings, in per cent. */
function fromBuildings(keys: readonly string[]): number {
  const attributes = BuildData.instance
    .getLandList()
    .flatMap(({ id, level }) => Object.values(decodeLevel(id, level).propertys));
  const wanted = attributes.filter(({ type }) => keys.includes(type + PER));
  return toPercent(wanted.reduce((sum, { percentageValue }) => sum + percentageValue, 0));
}

/** The bonus from the player's equipment, in per cent. Equipment has fractions, and keys without the ending "Per". */
function fromEquipment(keys: readonly string[]): number {
  const fractionOf = (key: string) => EquipData.inst.getEquipProp(key.replaceAll(PER, ''))?.Per ?? 0;
  return ceilSafe(100 * keys.reduce((sum, key) => sum + fractionOf(key), 0));
}

/** The bonus from all technologies, of the player or of his legion, in per cent. */
function fromTechnologies(technologies: Record<string, Record<string, number>>, keys: readonly string[]): number {
  const sumIn = (attributes: Record<string, number>) => keys.reduce((sum, key) => sum + (attributes[key] ?? 0), 0);
  return toPercent(Object.values(technologies).reduce((sum, attributes) => sum + sumIn(attributes), 0));
}

/**
 * The part of a bonus that each source adds, in per cent. `keyOfAll` is the attribute for all resources, `keyOfOne` that
 * for a single resource or "". `fromHeroes` is the sum of all heroes' parts in ten-thousandths.
 */
export function bonusSources(
  keyOfAll: string,
  keyOfOne: string,
  fromHeroes: number,
): [name: TextId, percent: number][] {
  const keys = [keyOfAll, keyOfOne].filter(Boolean);
  const { mapTech: ownTechnologies, mapFaction: legionTechnologies } = PropertySLogic.data;
  // A position in a legion has bonuses only for single resources.
  const fromLegionJob = toPercent(getLegionJobAttr(keyOfOne));
  const fromCourt = toPercent(getMinisterAttr(keyOfAll, keyOfOne));
  const sources: [TextId, number][] = [
    [TECHNOLOGY_TEXT, fromTechnologies(ownTechnologies, keys)],
    [BUILDINGS_TEXT, fromBuildings(keys)],
    [EQUIPMENT_TEXT, fromEquipment(keys)],
    [HEROES_TEXT, toPercent(fromHeroes)],
    [LEGION_TEXT, LegionData.isHaveLegion() ? fromTechnologies(legionTechnologies, keys) : 0],
  ];
  // Few players have a position in a legion or at court, so these rows are left out without a bonus.
  if (fromLegionJob > 0) sources.push([LEGION_JOB_TEXT, fromLegionJob]);
  if (fromCourt > 0) sources.push([MINISTER_TEXT, fromCourt]);
  return sources;
}

/** The whole bonus from all sources, in per cent. */
export function bonusPercent(type: string, object = ''): number {
  const fromHeroes = Object.values(HeroData.getHero()).reduce(
    (sum, { attributes }) => sum + (attributes[type] || 0) + (attributes[object] || 0),
    0,
  );
  const percent = bonusSources(type, object, fromHeroes).reduce((sum, [, part]) => sum + part, 0);
  return Math.round(100 * percent) / 100;
}
