/*
 * Checks teams of heroes against rules written as text. `needTeam` looks up the team saved for a
 * battle type, and `admits` judges it group by group through `judge`.
 */
import { Text } from '../src/core/texts';
import { splitList } from '../src/core/splitList';
import { compare, meets } from '../src/hero/banRules';
import { type Hero, heroes, quality } from './heroes';
import type { Player } from './Player';
import { need } from './Refusal';
import { row } from './tables';
import { teamOf } from './teams';

const SIZE = 'heronum';
const BARS = 'exclude';

const judge = (hero: Hero) => ({
  row: row('HERO', hero.id),
  grade: quality(hero),
  own: { star: hero.star, lv: hero.level, rank: hero.rank },
});

/** Whether a team keeps a rule of the tables, such as "job:exclude:2;country:include:1|heronum:gte:2". */
export function admits(ban: string, team: Hero[]): boolean {
  return splitList(ban, ';').every((group) => {
    const conditions = group.split('|').map((text) => text.split(':'));
    const units = conditions.filter(([type]) => type !== SIZE);
    const size = conditions.find(([type]) => type === SIZE);
    // A group with only a size counts the whole team, whoever is in it.
    if (!units.length) return !size || compare(team.length, size[1], Number(size[2]));
    const fitting = team.filter((hero) =>
      units.every(([type, limit, value]) => meets(judge(hero), type, limit, Number(value))),
    );
    // Where all conditions exclude, one hero who does not fit breaks the rule, and a size in the
    // group is ignored.
    if (units.every(([, limit]) => limit === BARS)) return fitting.length === team.length;
    // "country:include:1|heronum:gte:2" counts fitting heroes only. Without a size, one is enough.
    return size ? compare(fitting.length, size[1], Number(size[2])) : fitting.length > 0;
  });
}

/** Refuses when the saved team of a battle type breaks the rule of a stage. */
export function needTeam(player: Player, type: number, ban: string): void {
  const team = teamOf(player, type)
    .split(',')
    .flatMap((uid) => heroes(player)[uid] ?? []);
  need(admits(ban, team), Text.AGAINST_RULES);
}
