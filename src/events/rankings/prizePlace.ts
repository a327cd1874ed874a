import type { UiOf } from '../../engine/ui/UiComponent';
import { medalPage, placeNumber } from '../../ui/widgets/medals';
import { fillRewards } from '../../ui/widgets/rewardStrip';

export type PrizeRow = UiOf<'Common/prize_place'>;

const MEDALS = 3;
const NONE = '--';
enum Look {
  ENTRY,
  NOBODY,
  UNRANKED,
}

interface Entry {
  name: string;
  score: number | string;
}

/** Draws a rank with its reward. Without an `entry`, no player holds the rank. */
export function drawPrizePlace(row: PrizeRow, index: number, entry: Entry | null | undefined, prize: string): void {
  row.setPage('c_parity', index % 2);
  row.setPage('c_none', entry ? Look.ENTRY : Look.NOBODY);
  row.setPage('c_rank', medalPage(index + 1));
  row.getChild('text_rank').text = placeNumber(index + 1);
  row.getChild('text_name').text = entry?.name ?? '';
  row.getChild('text_score').text = String(entry?.score ?? '');
  fillRewards(row.getChild('lst_rewards'), prize);
}

/** Draws the row of a player who is not in the ranking. */
export function drawUnranked(row: PrizeRow, name: string): void {
  drawPrizePlace(row, MEDALS, { name, score: NONE }, '');
  row.setPage('c_none', Look.UNRANKED);
  row.getChild('text_rank').text = NONE;
}
