import { GameDataConfig } from '../core/GameDataConfig';
import { ceilSafe } from '../core/num';
import type { TextId } from '../core/texts';
import { HeroData } from '../hero/heroes/HeroData';
import { BuildData } from '../home/BuildData';
import { decodeLevel } from '../home/buildingEffects';
import { EquipData } from '../items/EquipData';
import { LegionData } from '../legion/LegionData';
import { PropertySLogic } from './PropertySLogic';

const TECHNOLOGY_TEXT = 709063;
const LEGION_TEXT = 709064;
const EQUIPMENT_TEXT = 709065;
const HEROES_TEXT = 709066;
const LEGION_JOB_TEXT = 709067;
const MINISTER_TEXT = 601454;
const BUILDINGS_TEXT = 709068;
const { PROPERTY_VALUE_TYPE_PERCENTAGE: PER } = GameDataConfig;

/** The bonus from the levels of the city's buildings, in ten-thousandths. */
const fromBuildings = (keys: readonly string[]): number =>
  BuildData.instance
    .getLandList()
    .flatMap(({ id, level }) => Object.values(decodeLevel(id, level).propertys))
    .reduce((sum, { type, percentageValue }) => sum + (keys.includes(type + PER) ? percentageValue : 0), 0);

/** The part of a bonus that each source adds, in per cent. `heroes` is the sum of all heroes' parts. */
export function bonusSources(type: string, object: string, heroes: number): [text: TextId, percent: number][] {
  const keys = [type, object].filter(Boolean);
  const { mapTech, mapFaction } = PropertySLogic.data;
  const sumOf = (maps: Record<string, Record<string, number>>) =>
    PropertySLogic.getPercentage(
      Object.values(maps).reduce((sum, map) => sum + keys.reduce((part, key) => part + (map[key] ?? 0), 0), 0),
    );
  const worn = keys.reduce((sum, key) => sum + (EquipData.inst.getEquipProp(key.replaceAll(PER, ''))?.Per ?? 0), 0);
  const job = PropertySLogic.getLegionJobAttr(object);
  const minister = PropertySLogic.getMinisterAttr(type, object);
  const rows: [TextId, number][] = [
    [TECHNOLOGY_TEXT, sumOf(mapTech)],
    [BUILDINGS_TEXT, PropertySLogic.getPercentage(fromBuildings(keys))],
    [EQUIPMENT_TEXT, ceilSafe(100 * worn)],
    [HEROES_TEXT, PropertySLogic.getPercentage(heroes)],
    [LEGION_TEXT, LegionData.isHaveLegion() ? sumOf(mapFaction) : 0],
  ];
  if (job > 0) rows.push([LEGION_JOB_TEXT, PropertySLogic.getPercentage(job)]);
  if (minister > 0) rows.push([MINISTER_TEXT, PropertySLogic.getPercentage(minister)]);
  return rows;
}

/** The whole bonus from all sources, in per cent. */
export function bonusPercent(type: string, object = ''): number {
  const heroes = Object.values(HeroData.getHero()).reduce(
    (sum, { attributes }) => sum + (attributes[type] || 0) + (attributes[object] || 0),
    0,
  );
  const sum = bonusSources(type, object, heroes).reduce((total, [, percent]) => total + percent, 0);
  return Math.round(100 * sum) / 100;
}
