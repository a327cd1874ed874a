import { Text } from '../../src/core/texts';
import { admits, type Judged } from '../../src/hero/teams/banRules';
import { type Hero, heroesOf, qualityOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { teamOf } from '../heroes/teams';
import type { Troop } from '../troops/troops';

/** Converts a hero to the form that team rules check. */
export const judgeHero = (hero: Hero): Judged => ({
  row: row('HERO', hero.id),
  grade: qualityOf(hero),
  own: { star: hero.star, lv: hero.level, rank: hero.rank },
});

export function judgeTroop({ id }: Troop): Judged {
  const template = row('ARMY', id);
  return { row: template, grade: Number(template?.quality) };
}

/** The heroes of a team text, in the form that team rules check. */
export const judgeTeam = (player: Player, team: string): Judged[] =>
  team
    .split(',')
    .flatMap((uid) => heroesOf(player)[uid] ?? [])
    .map(judgeHero);

/** Refuses when the saved team of a battle type breaks the rule of a stage. */
export function needTeam(player: Player, type: number, ban: string): void {
  need(admits(ban, judgeTeam(player, teamOf(player, type))), Text.AGAINST_RULES);
}
