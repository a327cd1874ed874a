import { attributeHelps } from '../../src/core/attributeScope';
import type { Prop } from '../../src/core/readProps';
import { INBORN } from '../../src/hero/heroes/rules';
import type { Player } from '../core/Player';
import { row } from '../core/tables';
import { supportOfHero } from '../troops/troopSupport';
import { sharedBonuses, allBonuses, propsOf } from './heroBonuses';
import { type Hero, valueRowOf } from './heroes';
import { troopsOf } from '../troops/troops';

// The attributes of heroes in battle. A hero's level and his template give him his own values, to which `heroBonuses`
// and the troop type that he leads add.

export type Values = Record<string, number>;

/** Battle attributes of a hero with all bonuses. */
export const heroAttributes = (hero: Hero, player: Player, shared?: Prop[]): Values =>
  strengthOf(hero, player, shared).values;

/**
 * Battle attributes of a hero with all bonuses: (own value + fixed bonuses) × (1 + relative bonuses). Also returns the
 * sums of the relative bonuses, 0.1 for 10 percent.
 */
export function strengthOf(
  hero: Hero,
  player: Player,
  shared = sharedBonuses(player),
): { values: Values; relativeBonuses: Values } {
  // Attributes that every hero has, replaced by those of his template and increased by his level.
  const values: Values = { ...INBORN };
  for (const { key, flat } of propsOf(valueRowOf(hero)?.prop)) values[key] = flat;
  const level = row('HEROLV', hero.level);
  for (const name of ['atk', 'def', 'maxhp'] as const) values[name] = (values[name] ?? 0) + (level?.[name] ?? 0);

  const relativeBonuses: Values = {};
  const template = row('HERO', hero.id);
  for (const { key, share: per10000, flat: fixedBonus, kind } of allBonuses(hero, player, shared).flat()) {
    // Some bonuses only help heroes of another job, country or sex.
    if (!template || !attributeHelps(kind, template)) continue;
    values[key] = (values[key] ?? 0) + fixedBonus;
    relativeBonuses[key] = (relativeBonuses[key] ?? 0) + per10000 / 10000;
  }
  const bonusesOfTroop = hero.troop ? supportOfHero(troopsOf(player)[hero.troop], hero.id) : {};
  for (const [name, bonus] of Object.entries(bonusesOfTroop))
    relativeBonuses[name] = (relativeBonuses[name] ?? 0) + bonus;

  for (const [name, bonus] of Object.entries(relativeBonuses)) values[name] *= 1 + bonus;
  for (const name of Object.keys(values)) values[name] = Math.floor(values[name]);
  return { values, relativeBonuses };
}
