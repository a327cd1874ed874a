import { GameDataConfig } from '../../src/core/GameDataConfig';
import { numbersIn, type Row, rowsOf } from './rows';
import type { Tables } from './tables';

/** Tables of skills. Their rows may name other skills, but a row's own id does not mean that the skill is used. */
const SKILL_TABLES = ['Skill', 'ArmySkill'];
/**
 * Skills that the game's rules give without a table: those for fighters against the boss of the realm, and a king's
 * decree.
 */
const GIVEN_BY_RULES = ['100040', '100050', '100060', '7000011'];
/** Columns in which a skill has its own id, its picture and its texts, but no other skill. */
const OWN_COLUMNS = new Set(['id', 'icon', 'desc', 'name']);

/**
 * All numbers in the tables. Many columns name skills, so a skill counts as unused only if its id is not among these
 * numbers. The row of the skill itself does not make it a used one.
 */
function numbersInTables(tables: Tables): Set<string> {
  const numbers = new Set<string>();
  for (const [name, { key: columns, data }] of Object.entries(tables)) {
    const isSkillTable = SKILL_TABLES.includes(name);
    for (const row of data)
      columns.forEach((column, i) => {
        if (isSkillTable && OWN_COLUMNS.has(column)) return;
        for (const number of numbersIn(row[i])) numbers.add(number);
      });
  }
  return numbers;
}

/** Finds skills that no hero, troop, item or other skill names. Such skills never happen in the game. */
export function lintSkillUse(tables: Tables): string[] {
  const namedIds = new Set([...GIVEN_BY_RULES, ...numbersInTables(tables)]);
  return SKILL_TABLES.flatMap((table) =>
    rowsOf(tables, table)
      .filter(({ id }) => !idsThatName(table, Number(id)).some((used) => namedIds.has(String(used))))
      .map(({ id, name }) => `content/tables/${table}.json, row ${id} (${name}): nothing uses this skill`),
  );
}

/** The ids by which rows can name a skill. */
function idsThatName(table: string, id: number): number[] {
  // Heroes name only the plain form of a skill, such as 1401001 for the awakened 6401001.
  const plainForm = id - GameDataConfig.HERO_UP_SKILL;
  // Troops name the skills of their refinement without the last two digits, such as 121 for 12101 and 12102.
  const baseId = Math.floor(id / 100);
  return table === 'ArmySkill' ? [id, plainForm, baseId] : [id, plainForm];
}

/** Columns that change what players see of a skill, but not what it does. */
const APPEARANCE_COLUMNS = new Set(['id', 'name', 'icon', 'desc', 'tips', 'eff', 'audio', 'nxt']);

/** Checks that awakening a skill changes what it does. */
export function lintAwakening(tables: Tables): string[] {
  const skills = new Map(rowsOf(tables, 'Skill').map((row) => [Number(row.id), row]));
  /** What a skill does, together with the skills that follow it (`nxt`), as one text for comparisons. */
  const effectsOf = (row: Row): string => {
    const ownEffects = Object.entries(row).filter(([column]) => !APPEARANCE_COLUMNS.has(column));
    const nextSkills = numbersIn(row.nxt).map((id) => skills.get(Number(id)));
    const nextEffects = nextSkills.map((next) => (next ? effectsOf(next) : ''));
    return JSON.stringify(ownEffects) + nextEffects.join(',');
  };
  return [...skills].flatMap(([id, row]) => {
    const awakened = skills.get(id + GameDataConfig.HERO_UP_SKILL);
    return awakened && effectsOf(awakened) === effectsOf(row)
      ? [
          `content/tables/Skill.json, row ${awakened.id} (${awakened.name}): it does no more than the skill before awakening`,
        ]
      : [];
  });
}

const EFFECT_COLUMNS = ['eff', 'releff', 'bulleteff', 'fulleff', 'confulleff'];
const ATTACK_ACTIONS = ['atk', 'atk_by_remove', 'lastatk'];

/** Checks that every attack shows a visual effect and not only a number. */
export function lintStrikes(tables: Tables): string[] {
  return SKILL_TABLES.flatMap((name) =>
    rowsOf(tables, name)
      .filter((row) => ATTACK_ACTIONS.includes(String(row.action)) && !EFFECT_COLUMNS.some((column) => row[column]))
      .map(
        ({ id, name: title }) =>
          `content/tables/${name}.json, row ${id} (${title}): it attacks without a visual effect`,
      ),
  );
}
