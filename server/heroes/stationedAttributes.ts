import { GameDataConfig } from '../../src/core/GameDataConfig';
import { fieldValues, stationedBonus, SkillList } from '../../src/hero/heroes/rules';
import { row } from '../core/tables';
import { onBonus } from '../player/bonuses';
import { type Hero, heroesOf, valueRowOf } from './heroes';
import { skillIds } from './heroSkills';

// What heroes do outside battles: they march and gather on the field map, and strengthen the city while they are
// stationed there.

/** Bonuses for the city in ten-thousandths: production, building speed and research speed. */
export const CITY_ATTRIBUTES = ['mfood', 'mmoney', 'mwood', 'mstone', 'miron', 'bt', 'rt'];
export const percentageKey = (name: string) => name + GameDataConfig.PROPERTY_VALUE_TYPE_PERCENTAGE;

/** What the hero does outside battles: marching and gathering on the field map, and strengthening the city. */
export function stationedAttributes(hero: Hero): Record<string, number> {
  const values = fieldValues(valueRowOf(hero) ?? { inte: 0, cmd: 0 }, hero.level);
  for (const [name, value] of stationedSkills(hero)) {
    const key = CITY_ATTRIBUTES.includes(name) ? percentageKey(name) : name;
    values[key] = (values[key] ?? 0) + value;
  }
  return values;
}

/** Bonuses of the stationed skills that the hero has learned. */
const stationedSkills = (hero: Hero): [name: string, value: number][] =>
  skillIds(hero, SkillList.STATIONED).flatMap((id, i) =>
    hero.stationed[i] > 0 ? Object.entries(stationedBonus(row('SKILLS', id)?.prop)) : [],
  );

onBonus('city', (player) =>
  Object.values(heroesOf(player))
    .flatMap(stationedSkills)
    .filter(([name]) => CITY_ATTRIBUTES.includes(name))
    .map(([name, share]) => `${name}_${share}_0`)
    .join(),
);
