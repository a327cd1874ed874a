import { ComFunConfig } from '../core/ComFunConfig';
import type { UiOf, UiComponent } from '../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import type { RankRow } from './RankingList';
import { type TotalRankDataItem, Change } from './TotalRankData';

/** The ranking with a percentage, and the position of this value in `aryParam`. */
const RANKING_WITH_SHARE = 202;
const SHARE_POSITION = 2;

type AnyRow = UiOf<'Rank/rank_row'> | UiOf<'Rank/rank_own'>;

/** Names of the text fields for the values of an entry. */
interface ValueFields {
  name: string;
  power: string;
  /** Field of any other value, by its position in `aryParam`. */
  other: (position: number) => string;
}

const CARD_FIELDS: ValueFields = { name: 'textname', power: 'textpower', other: (position) => `text${position + 1}` };
/** In a row, "text_1" shows the rank, so the first value belongs into "text_2". */
const ROW_FIELDS: ValueFields = {
  name: 'text_player',
  power: 'text_power',
  other: (position) => `text_${position + 2}`,
};

/**
 * Fills the card of one of the first three places with the values of the ranking, such as a player's name and power.
 */
export function fillCard(card: UiOf<'Rank/rank_top'>, entry: TotalRankDataItem, ranking: RankRow): void {
  writeValues(card, entry, ranking, CARD_FIELDS);
}

/** Fills the row of an entry: place, portrait, movement since yesterday, and the values of the ranking. */
export function fillRow(item: AnyRow, entry: TotalRankDataItem, ranking: RankRow): void {
  // Both kinds of rows have the same fields.
  const row = item as UiOf<'Rank/rank_row'>;
  row.getChild('text_1').text = String(entry.rank);
  const head = row.getChild('com_slot_user');
  if (head.visible) PlayerHeadFrameLogic.showHeadOf(head, entry.strPlayerHead);
  const movement = row.getChild('lod_result');
  movement.visible = entry.ch !== Change.NONE;
  movement.url = entry.ch === Change.LOWER ? 'ui://Common/icon_down' : 'ui://Common/icon_up';
  // The badge for members of the publisher's platform.
  ComFunConfig.updateBlueVipObj(row, entry.nKXBlueStr);
  writeValues(row, entry, ranking, ROW_FIELDS);
}

/** Writes the values of an entry into its text fields. The table says which of them are the name and the power. */
function writeValues(
  item: UiComponent,
  { aryParam: values }: TotalRankDataItem,
  ranking: RankRow,
  fields: ValueFields,
): void {
  // Items are reused: clears the values of the previous ranking, in the fields "text2" to "text9" or "text_2" to
  // "text_9".
  for (const child of item.children) if (/^text_?[2-9]$/.test(child.name)) child.text = '';

  const namePosition = positionOf(ranking.itsname);
  const powerPosition = positionOf(ranking.itspower);
  const power = values[powerPosition];
  setText(item, fields.name, values[namePosition] ?? '');
  setText(item, fields.power, power === undefined ? '' : ComFunConfig.frameValue2(Number(power)));
  values.forEach((value, position) => {
    if (position === namePosition || position === powerPosition) return;
    const isShare = ranking.id === RANKING_WITH_SHARE && position === SHARE_POSITION;
    setText(item, fields.other(position), isShare ? `${(100 * Number(value)).toFixed(1)}%` : value);
  });
}

/**
 * Position in `aryParam` of a column that the table names. The table counts the columns from 1, and the first one is
 * the rank, which is not in `aryParam`.
 */
const positionOf = (column: number) => column - 2;

/** Sets the text of the child `name`. Some layouts have no such child. */
export function setText(item: UiComponent, name: string, text: string): void {
  const child = item.findChild(name);
  if (child) child.text = text;
}
