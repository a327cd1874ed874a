import { numbersIn, rowsOf } from './rows';
import type { Tables } from './tables';

/** What awakening adds to the number of a hero's skill. */
const AWAKENED = 5_000_000;
/** Tables that hold skills name one another, but no row counts for itself. */
const SKILL_TABLES = ['Skill', 'ArmySkill'];
/** Gifts for whoever fights the boss of the realm, and the decree of a king who has yet to take the field. */
const BY_RULES = ['100040', '100050', '100060', '7000011'];
const UNREAD = new Set(['id', 'icon', 'desc', 'name']);

/** Skills that no hero, troop, item or other skill names never happen. */
export function lintSkillUse(tables: Tables): string[] {
  const named = new Set(BY_RULES);
  for (const [name, { key, data }] of Object.entries(tables)) {
    const isSkills = SKILL_TABLES.includes(name);
    for (const row of data)
      key.forEach((column, i) => {
        if (!isSkills || !UNREAD.has(column)) for (const number of numbersIn(row[i])) named.add(number);
      });
  }
  return SKILL_TABLES.flatMap((name) =>
    rowsOf(tables, name).flatMap(({ id, name: title }) => {
      const names = [id, Number(id) - AWAKENED, ...(name === 'ArmySkill' ? [Math.floor(Number(id) / 100)] : [])];
      return names.some((one) => named.has(String(one)))
        ? []
        : [`content/tables/${name}.json, row ${id} (${title}): nobody has this skill`];
    }),
  );
}

const EFFECTS = ['eff', 'releff', 'bulleteff', 'fulleff', 'confulleff'];
const STRIKES = ['atk', 'atk_by_remove', 'lastatk'];

/** Whoever is struck by a skill sees more than a number. */
export function lintStrikes(tables: Tables): string[] {
  return SKILL_TABLES.flatMap((name) =>
    rowsOf(tables, name)
      .filter((row) => STRIKES.includes(String(row.action)) && !EFFECTS.some((column) => row[column]))
      .map(({ id, name: title }) => `content/tables/${name}.json, row ${id} (${title}): it strikes without any effect`),
  );
}
