import { rowsOf } from './rows';
import type { Tables } from './tables';

/** The talk before the battle that the tutorial shows. No stage names it. */
const TUTORIAL_TALK = 11;

/** Checks the talks between heroes before a battle: each talk that a stage names exists, and each talk is used. */
export function lintTalks(tables: Tables): string[] {
  const stages = ['FBCity_A', 'FBCityHero'].flatMap((table) => rowsOf(tables, table).map((row) => ({ table, row })));
  const namedTalks = stages.flatMap(({ table, row }) =>
    [row.lan_1, row.lan_2].flatMap((group) =>
      group ? [{ group, place: `content/tables/${table}.json, row ${row.id}` }] : [],
    ),
  );
  const writtenTalks = new Set(rowsOf(tables, 'Conversation_A').map(({ gp }) => gp));
  const usedTalks = new Set<unknown>([TUTORIAL_TALK, ...namedTalks.map(({ group }) => group)]);
  return [
    ...namedTalks
      .filter(({ group }) => !writtenTalks.has(group))
      .map(({ group, place }) => `${place}: there is no talk ${group}`),
    ...[...writtenTalks]
      .filter((group) => !usedTalks.has(group))
      .map((group) => `content/tables/Conversation_A.json: no stage uses talk ${group}`),
  ];
}
