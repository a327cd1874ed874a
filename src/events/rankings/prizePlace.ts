import type { UiOf } from '../../engine/ui/UiComponent';
import { medalPage, placeNumber } from '../../ui/widgets/medals';
import { fillRewards } from '../../ui/widgets/rewardStrip';

export type PrizeRow = UiOf<'Common/prize_place'>;

const FIRST_INDEX_WITHOUT_MEDAL = 3;
const NO_VALUE = '--';
/** Looks of a row. The values are those of the UI controller `c_none`. */
enum Look {
  ENTRY,
  NOBODY,
  UNRANKED,
}

interface Entry {
  name: string;
  score: number | string;
}

/** Draws a rank with its reward. `index` is the rank minus 1. Without an `entry`, no player holds the rank. */
export function drawPrizePlace(row: PrizeRow, index: number, entry: Entry | null | undefined, prize: string): void {
  row.setPage('c_parity', index % 2);
  row.setPage('c_none', entry ? Look.ENTRY : Look.NOBODY);
  const rank = index + 1;
  row.setPage('c_rank', medalPage(rank));
  row.getChild('text_rank').text = placeNumber(rank);
  row.getChild('text_name').text = entry?.name ?? '';
  row.getChild('text_score').text = String(entry?.score ?? '');
  fillRewards(row.getChild('lst_rewards'), prize);
}

/** Draws the row of a player who is not in the ranking. */
export function drawUnranked(row: PrizeRow, name: string): void {
  drawPrizePlace(row, FIRST_INDEX_WITHOUT_MEDAL, { name, score: NO_VALUE }, '');
  row.setPage('c_none', Look.UNRANKED);
  row.getChild('text_rank').text = NO_VALUE;
}
