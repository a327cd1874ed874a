import { rowsOf } from './rows';
import type { Tables } from './tables';

/** The talk before the battle that the tutorial shows. No stage names it. */
const TUTORIAL_TALK = 11;

/** Checks that every talk that a stage names exists, and that every talk is used. */
export function lintTalks(tables: Tables): string[] {
  const stages = ['FBCity_A', 'FBCityHero'].flatMap((table) => rowsOf(tables, table).map((row) => ({ table, row })));
  const named = stages.flatMap(({ table, row }) =>
    [row.lan_1, row.lan_2].flatMap((group) =>
      group ? [{ group, place: `content/tables/${table}.json, row ${row.id}` }] : [],
    ),
  );
  const written = new Set(rowsOf(tables, 'Conversation_A').map(({ gp }) => gp));
  const usedTalks = new Set<unknown>([TUTORIAL_TALK, ...named.map(({ group }) => group)]);
  return [
    ...named
      .filter(({ group }) => !written.has(group))
      .map(({ group, place }) => `${place}: there is no talk ${group}`),
    ...[...written]
      .filter((group) => !usedTalks.has(group))
      .map((group) => `content/tables/Conversation_A.json: no stage uses talk ${group}`),
  ];
}
