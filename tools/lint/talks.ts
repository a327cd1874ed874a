import { rowsOf } from './rows';
import type { Tables } from './tables';

/** Before the battle that the tutorial shows. */
const TUTORIAL = 11;

/** Every talk that a stage names is written, and every talk is heard somewhere. */
export function lintTalks(tables: Tables): string[] {
  const stages = ['FBCity_A', 'FBCityHero'].flatMap((table) => rowsOf(tables, table).map((row) => ({ table, row })));
  const named = stages.flatMap(({ table, row }) =>
    [row.lan_1, row.lan_2].flatMap((group) =>
      group ? [{ group, place: `content/tables/${table}.json, row ${row.id}` }] : [],
    ),
  );
  const written = new Set(rowsOf(tables, 'Conversation_A').map(({ gp }) => gp));
  const heard = new Set<unknown>([TUTORIAL, ...named.map(({ group }) => group)]);
  return [
    ...named
      .filter(({ group }) => !written.has(group))
      .map(({ group, place }) => `${place}: there is no talk ${group}`),
    ...[...written]
      .filter((group) => !heard.has(group))
      .map((group) => `content/tables/Conversation_A.json: nobody hears talk ${group}`),
  ];
}
