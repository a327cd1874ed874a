import { ACTIVITY_BATTLEFIELD_COLLECTION_TAB } from '../../src/core/ACTIVITY_BATTLEFIELD_COLLECTION_TAB';
import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { hasEmblem } from '../content/emblems';
import { type ColumnSchema } from '../content/tables';

// Checks single cells of tables by the type of their column in schema.json, such as "int", "reward" or "id:HERO".

/** Returns what is wrong with a cell, or null. */
export const problemIn = (cell: unknown, column: ColumnSchema, context: CellContext): string | null =>
  checkCell(column.type, context, column, cell) ?? notAmongChoices(column, cell);

/** Checks formats such as "0 or 1", which list all allowed values. */
function notAmongChoices({ format = '' }: ColumnSchema, cell: unknown): string | null {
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
/** Scenes to which links may lead; -1 stays in the current scene. */
const SCENES = new Set([-1, SceneType.HOME, SceneType.WMAP, SceneType.RMAP]);
/**
 * Links that open a scene without a window. Each of them must name a place in the scene. Otherwise a player who is
 * already in the scene would only see a window close.
 */
const LINKS_WITH_PLACE = [`${SceneType.HOME}:0`, `${SceneType.WMAP}:0`];
const PLACE = /(^|[,|])(bd_\w+|city|cityOrMAX):/;
/** The table that the id of a reward refers to, by the kind of the reward. */
const REWARD_TABLES: Record<string, string> = {
  [GameDataConfig.COST_TYPE_ITEM]: 'ITEM',
  [GameDataConfig.COST_TYPE_HERO]: 'HERO',
  [GameDataConfig.COST_TYPE_ARMY]: 'ARMY',
};

/** What the check of a cell needs to know in addition to the cell itself. */
export interface CellContext {
  /** Names of all attributes. */
  attributes: ReadonlySet<string>;
  /** The parameters (`pl_param`) of the link in the same row. */
  parameters: string;
  /** Whether a table has a row with this id. */
  exists(table: string, id: string): boolean;
}

/** Returns what is wrong with a cell, or null. `text` is the cell as text. */
type CellCheck = (text: string, context: CellContext, column: ColumnSchema, cell: unknown) => string | null;

/** The checks by the type of the column. All other types are checked as texts. */
const CELL_CHECKS: Record<string, CellCheck> = {
  int: (text) => (isWhole(text) ? null : `"${text}" is not a whole number`),
  number: (text) => (isNumber(text) ? null : `"${text}" is not a number`),
  language: (text, { exists }) => (text === '0' || exists('LANGUAGE', text) ? null : `there is no text ${text}`),
  list: (text, context, column) =>
    first(text.split(','), (entry) => checkCell(column.of ?? 'text', context, column, entry)),
  groups: (text, context, column, cell) =>
    column.of && typeof cell === 'string'
      ? first(text.split('|'), (entry) => checkCell(column.of!, context, column, entry))
      : checkText(text, context, column, cell),
  reward: (text, { exists }) =>
    first(text.split(/[,|;]/), (entry) => {
      if (isEmpty(entry)) return null;
      if (!REWARD.test(entry)) return `"${entry}" is not a reward (type:id:count)`;
      const [kind, id] = entry.split(':');
      const table = REWARD_TABLES[kind];
      return !table || exists(table, id) ? null : `the reward names row ${id} of ${table}, which does not exist`;
    }),
  attribute: (text, { attributes }) =>
    first(text.split(/[,|;]/), (entry) => {
      if (isEmpty(entry)) return null;
      if (!ATTRIBUTE.test(entry)) return `"${entry}" is not an attribute (key_per10000_flat)`;
      const [key] = entry.split('_');
      return attributes.has(key.replace(/^(Dif|Hero)|Per$/g, ''))
        ? null
        : `neither Property nor PropertyS names the attribute "${key}"`;
    }),
  condition: (text, { exists }) =>
    first(text.split(/[|;]/), (entry) => {
      if (isEmpty(entry) || entry === '0') return null;
      if (!CONDITION.test(entry)) return `"${entry}" is not a condition (fun:id, lv:n or type:limit:value)`;
      return !entry.startsWith('fun:') || exists('FUNCTION_LV', entry.slice(4))
        ? null
        : `there is no function ${entry.slice(4)}`;
    }),
  emblem: (text) => (hasEmblem(text) ? null : `there is no emblem "${text}"; game-icons.net shows them all`),
  link(text, { parameters }) {
    if (!LINK.test(text)) return `"${text}" is not a link (scene:panel)`;
    if (!SCENES.has(parseInt(text))) return `no link may lead to scene ${parseInt(text)}`;
    if (LINKS_WITH_PLACE.includes(text) && !PLACE.test(parameters)) return `"${text}" names no place (pl_param)`;
    return PANELS.has(Number(text.split(':').pop())) ? null : `there is no panel ${text.split(':').pop()}`;
  },
};

const checkText: CellCheck = (text, _context, column, cell) => {
  if (typeof cell !== 'string') return `${text} is a number where the column holds texts`;
  return column.words !== undefined || !SENTENCE.test(text)
    ? null
    : `"${text}" reads like a text for players. Add "words" to this column in schema.json, so that it is translated`;
};

/** Returns what is wrong with one value of this type, or null. An empty cell is always valid. */
function checkCell(type: string, context: CellContext, column: ColumnSchema, cell: unknown): string | null {
  if (isEmpty(cell) || column.none?.some((none) => String(none) === String(cell))) return null;
  const text = String(cell);
  if (!type.startsWith('id:')) return (CELL_CHECKS[type] ?? checkText)(text, context, column, cell);
  const table = type.slice(3);
  return text === '0' || text === '-1' || context.exists(table, text) ? null : `${table} has no row ${text}`;
}
