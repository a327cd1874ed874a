import { BattleConfig } from '../sim/BattleConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleZhanguData } from '../sim/BattleZhanguData';
import { TemplateReader } from '../../core/TemplateReader';
import { splitList } from '../../core/splitList';

// The attributes that a side's war drum raises, and the texts that show them over the units.

interface Gain {
  attribute: string;
  /** Share of the unit's own value, in parts of 10,000. */
  per10000: number;
  /** Points that every unit gains in addition. */
  points: number;
  beats: number;
}

/**
 * What a drum raises. `prop` is "atk_300_20,…": 3 percent more attack, plus 20 points. `propani` is "1:2,2:3": two
 * beats for the first attribute, three for the second.
 */
export function gainsOf({ prop, propani }: BattleZhanguData): Gain[] {
  const beatsOfAttributes = entries(propani, ':').map(([, beats]) => Number(beats));
  // A single number counts for both: "atk_300" is 3 percent more, plus 300 points.
  return entries(prop, '_').map(([attribute, per10000, points = per10000], i) => ({
    attribute,
    per10000: Number(per10000),
    points: Number(points),
    beats: beatsOfAttributes[i] || 0,
  }));
}

const entries = (text: string, separator: string): string[][] => splitList(text).map((entry) => entry.split(separator));

/**
 * The texts for a unit. Each gain is divided by its beats: attack +30 in three beats appears as three times "Attack
 * +10".
 */
export function gainTexts(unit: BattleUnitData, gains: readonly Gain[]): string[] {
  return gains.flatMap(({ attribute, per10000, points, beats }) => {
    const ownValue = Number((unit as BattleUnitData & Record<string, unknown>)[attribute]) || 0;
    const gain = points + Math.round((ownValue * per10000) / BattleConfig.SKILL_PERCENT_D);
    const text = `${TemplateReader.getPropertyToName(attribute)} +${Math.round(gain / beats)}`;
    return Array.from({ length: beats }, () => text);
  });
}
