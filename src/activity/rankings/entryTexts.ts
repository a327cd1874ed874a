import { ComFunConfig } from '../../core/ComFunConfig';
import type { TableRows } from '../../core/TableRows';
import type { ActivityRankItem } from '../ActivityRankItem';
import type { Placed } from './drawBoard';

// Each ranking of `ActivityRank` has its own columns, such as player, legion and power. The board shows a name and a
// value.

/** A ranking's row in the table: the titles of its columns, and which of them contain the name and the value. */
export type RankingTab = TableRows['OpenRank_1'];

/** Column with the rank, for which there is a title but no text in the entries. */
const RANK_COLUMN = 1;
/** Column of the first text that the server sends for an entry. */
const FIRST_COLUMN = 2;

/** Titles of the board's two columns. `param` contains those of all the ranking's columns: "rank:name:…:value". */
export const titlesOf = (tab: RankingTab): [string, string] => nameAndValue(tab, tab.param.split(':'), RANK_COLUMN);

/** Name and value of an entry, from the texts that the server sends for it, and the badge of a platform membership. */
export function entryOf(tab: RankingTab, { aryParam: texts, kxBlue }: ActivityRankItem): Placed {
  const [name, value] = nameAndValue(tab, texts);
  return { name, value: tab.itspower ? ComFunConfig.frameValue2(Number(value)) : value, kxBlue };
}

/**
 * Joins the texts of an entry to a name and a value, because the board has only these two columns. Example: "Ann",
 * "Wolves", "120" become "Ann · Wolves" and "120". Without a column for the value, "Ann" and "Wolves · 120".
 */
function nameAndValue(
  { itsname: nameColumn, itspower: valueColumn }: RankingTab,
  texts: readonly string[],
  columnOfFirstText = FIRST_COLUMN,
): [string, string] {
  const textIn = (column: number) => texts[column - columnOfFirstText] ?? '';
  // The board shows the rank itself.
  const columnsShownSeparately = [RANK_COLUMN, nameColumn, valueColumn];
  const otherTexts = texts.filter((_text, index) => !columnsShownSeparately.includes(columnOfFirstText + index));
  const nameAndOthers = nameColumn ? [textIn(nameColumn), ...otherTexts] : otherTexts;
  if (valueColumn) return [joined(nameAndOthers), textIn(valueColumn)];
  const [name = '', ...others] = nameAndOthers;
  return [name, joined(others)];
}

const joined = (texts: readonly string[]): string => texts.filter(Boolean).join(' · ');
