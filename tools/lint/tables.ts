import { readdirSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { ACTIVITY_BATTLEFIELD_COLLECTION_TAB } from '../../src/core/ACTIVITY_BATTLEFIELD_COLLECTION_TAB';
import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { hasEmblem } from '../content/emblems';
import { readSchema, readTable, tableNames, type ColumnSchema, type Table, type TableSchema } from '../content/tables';

export type Tables = Record<string, Table>;

/** What the checks found: `problems` must be mended, `missing` names tables that others point to and nobody has written yet. */
interface Findings {
  problems: string[];
  missing: Set<string>;
}

const isEmpty = (cell: unknown): boolean => cell === undefined || cell === null || cell === '';
const isWhole = (text: unknown): boolean => /^-?\d+$/.test(String(text));
const isNumber = (text: unknown): boolean => !isEmpty(text) && Number.isFinite(Number(text));

const SENTENCE = /[a-z}] [a-z]{2}/;
const REWARD = /^\d+:\d+:\d+(\.\d+)?(:-?\w+)*$/;
const ATTRIBUTE = /^[a-zA-Z]\w*?(_-?\d+(\.\d+)?){1,3}$/;
const CONDITION = /^(fun|lv|plan):\d+$|^\w+:\w+:[\w,-]*$/;
const LINK = /^-?\d+(:-?\d+)?$/;
const PANELS = new Set<unknown>([
  ...[PanelManageIdx, ACTIVITY_TAB, ACTIVITY_BATTLEFIELD_COLLECTION_TAB].flatMap((ids) => Object.values(ids)),
  0,
  -1,
]);
/** Where a link may lead; -1 stays in the scene. */
const SCENES = new Set([-1, SceneType.HOME, SceneType.WMAP, SceneType.RMAP]);
/** Whoever is there already would only see a window close. */
const NEEDS_PLACE = [`${SceneType.HOME}:0`, `${SceneType.WMAP}:0`];
const PLACE = /(^|[,|])(bd_\w+|city|cityOrMAX):/;
/** Where the id of a reward leads, by its kind. */
const REWARD_TABLES: Record<string, string> = {
  [GameDataConfig.COST_TYPE_ITEM]: 'ITEM',
  [GameDataConfig.COST_TYPE_HERO]: 'HERO',
  [GameDataConfig.COST_TYPE_ARMY]: 'ARMY',
};

export function lintTables(tables: Tables, schema: Record<string, TableSchema>): Findings {
  const problems: string[] = [];
  const missing = new Set<string>();
  const byFile = new Map(
    Object.values(schema).flatMap((one) => [one.file, ...(one.family ?? [])].map((file) => [file, one] as const)),
  );
  const keys = new Map(
    Object.entries(tables).map(([name, table]) => [name, new Set(table.data.map((row) => String(row[0])))]),
  );

  const cells = (table: string, column: string) =>
    tables[table]?.data.map((row) => String(row[tables[table].key.indexOf(column)])) ?? [];
  const attributes = new Set([...cells('Property', 'prop'), ...cells('PropertyS', 'source')]);

  let current = '';
  /** Of the row's link. */
  let parameters = '';
  const exists = (table: string, id: string): boolean => {
    const file = schema[table]?.file ?? table;
    const known = keys.get(file);
    if (!known) missing.add(file);
    // A table with the columns of another one points to its own rows.
    return !known || known.has(id) || (byFile.get(current)?.like === table && keys.get(current)!.has(id));
  };

  /** What is wrong with one value of this type; an empty cell is never wrong. */
  const check = (type: string, column: ColumnSchema, cell: unknown): string | null => {
    if (isEmpty(cell) || column.none?.some((none) => String(none) === String(cell))) return null;
    const text = String(cell);
    if (type.startsWith('id:'))
      return text === '0' || text === '-1' || exists(type.slice(3), text)
        ? null
        : `${type.slice(3)} has no row ${text}`;
    switch (type) {
      case 'int':
        return isWhole(text) ? null : `"${text}" is no whole number`;
      case 'number':
        return isNumber(text) ? null : `"${text}" is no number`;
      case 'language':
        return text === '0' || exists('LANGUAGE', text) ? null : `there is no text ${text}`;
      case 'list':
        return first(text.split(','), (entry) => check(column.of ?? 'text', column, entry));
      case 'reward':
        return first(text.split(/[,|;]/), (entry) => {
          if (isEmpty(entry)) return null;
          if (!REWARD.test(entry)) return `"${entry}" is no reward (type:id:count)`;
          const [kind, id] = entry.split(':');
          const table = REWARD_TABLES[kind];
          return !table || exists(table, id) ? null : `the reward names row ${id} of ${table}, which does not exist`;
        });
      case 'attribute':
        return first(text.split(/[,|;]/), (entry) => {
          if (isEmpty(entry)) return null;
          if (!ATTRIBUTE.test(entry)) return `"${entry}" is no attribute (key_per10000_flat)`;
          const [key] = entry.split('_');
          return attributes.has(key.replace(/^(Dif|Hero)|Per$/g, ''))
            ? null
            : `neither Property nor PropertyS names the attribute "${key}"`;
        });
      case 'condition':
        return first(text.split(/[|;]/), (entry) => {
          if (isEmpty(entry) || entry === '0') return null;
          if (!CONDITION.test(entry)) return `"${entry}" is no condition (fun:id, lv:n or type:limit:value)`;
          return !entry.startsWith('fun:') || exists('FUNCTION_LV', entry.slice(4))
            ? null
            : `there is no function ${entry.slice(4)}`;
        });
      case 'emblem':
        return hasEmblem(text) ? null : `there is no emblem "${text}"; game-icons.net shows them all`;
      case 'link':
        if (!LINK.test(text)) return `"${text}" is no link (scene:panel)`;
        if (!SCENES.has(parseInt(text))) return `no link may lead to scene ${parseInt(text)}`;
        if (NEEDS_PLACE.includes(text) && !PLACE.test(parameters)) return `"${text}" names no place (pl_param)`;
        return PANELS.has(Number(text.split(':').pop())) ? null : `there is no panel ${text.split(':').pop()}`;
      case 'groups':
        return column.of && typeof cell === 'string'
          ? first(text.split('|'), (entry) => check(column.of!, column, entry))
          : check('text', column, cell);
      default:
        if (typeof cell !== 'string') return `${text} is a number where the column holds texts`;
        return column.words !== undefined || !SENTENCE.test(text)
          ? null
          : `"${text}" reads like a text for players: schema.json must say "words", or nobody translates it`;
    }
  };

  for (const [name, table] of Object.entries(tables)) {
    const known = byFile.get(name);
    current = name;
    const file = `content/tables/${name}.json`;
    if (!known) {
      problems.push(`${file}: schema.json does not know this table`);
      continue;
    }
    const columns = { ...(known.like ? schema[known.like].columns : {}), ...known.columns };
    if (table.key[0] !== known.key) problems.push(`${file}: the first column must be "${known.key}"`);
    table.key.forEach((column, at) => {
      if (!columns[column]) problems.push(`${file}: schema.json does not know the column "${column}"`);
      if (table.key.indexOf(column) !== at) problems.push(`${file}: the column "${column}" stands there twice`);
    });
    const seen = new Set<string>();
    for (const row of table.data) {
      const place = `${file}, row ${row[0]}`;
      if (row.length !== table.key.length)
        problems.push(`${place}: ${row.length} cells for ${table.key.length} columns`);
      if (seen.has(String(row[0]))) problems.push(`${place}: this key stands there twice`);
      seen.add(String(row[0]));
      parameters = String(row[table.key.indexOf('pl_param')]);
      table.key.forEach((column, at) => {
        const known = columns[column];
        const wrong = known && (check(known.type, known, row[at]) ?? offChoice(known, row[at]));
        if (wrong) problems.push(`${place}, ${column}: ${wrong}`);
      });
    }
  }
  return { problems, missing };
}

/** Formats such as "0 or 1" name all there is to choose from. */
function offChoice({ format = '' }: ColumnSchema, cell: unknown): string | null {
  const choice = /^\d+(, \d+)* or \d+$/.test(format) ? format.split(/, | or /) : null;
  return !choice || isEmpty(cell) || choice.includes(String(cell)) ? null : `${cell} is not ${format}`;
}

function first<T>(entries: T[], check: (entry: T) => string | null): string | null {
  for (const entry of entries) {
    const wrong = check(entry);
    if (wrong) return wrong;
  }
  return null;
}

/** Every file beside this one may export `lint…(tables)`, which answers one line for each thing that is wrong. */
async function topics(): Promise<((tables: Tables) => string[])[]> {
  const files = readdirSync(import.meta.dirname).filter(
    (file) => file.endsWith('.ts') && !file.endsWith('.test.ts') && file !== 'tables.ts',
  );
  const modules = await Promise.all(
    files.map(
      (file) => import(pathToFileURL(`${import.meta.dirname}/${file}`).href) as Promise<Record<string, unknown>>,
    ),
  );
  return modules.flatMap((module) =>
    Object.entries(module)
      .filter(([name]) => name.startsWith('lint'))
      .map(([, check]) => check as (tables: Tables) => string[]),
  );
}

if (process.argv[1]?.endsWith('tables.ts')) {
  const tables = Object.fromEntries(tableNames().map((name) => [name, readTable(name)]));
  const { problems, missing } = lintTables(tables, readSchema());
  for (const check of await topics()) problems.push(...check(tables));
  if (missing.size)
    console.log(`Not checked, since these tables are not written yet: ${[...missing].sort().join(', ')}`);
  for (const problem of problems) console.log(problem);
  process.exit(problems.length ? 1 : 0);
}
