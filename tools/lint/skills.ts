import { numbersIn, type Row, rowsOf } from './rows';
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

/** What players see of a skill, not what it does. */
const LOOKS = new Set(['id', 'name', 'icon', 'desc', 'tips', 'eff', 'audio', 'nxt']);

/** Stars that awaken a skill are worth it. */
export function lintAwakening(tables: Tables): string[] {
  const skills = new Map(rowsOf(tables, 'Skill').map((row) => [Number(row.id), row]));
  const doings = (row: Row): string =>
    JSON.stringify(Object.entries(row).filter(([column]) => !LOOKS.has(column))) +
    numbersIn(row.nxt).map((id) => {
      const next = skills.get(Number(id));
      return next ? doings(next) : '';
    });
  return [...skills].flatMap(([id, row]) => {
    const awakened = skills.get(id + AWAKENED);
    return awakened && doings(awakened) === doings(row)
      ? [`content/tables/Skill.json, row ${awakened.id} (${awakened.name}): it does no more than before it awoke`]
      : [];
  });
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
