import type { UiOf } from '../../engine/ui/UiComponent';
import { medalPage } from '../../ui/widgets/medals';
import { drawPlaceLook } from '../../ui/widgets/rankingParts';
import { fillRewards } from '../../ui/widgets/rewardStrip';

export type PrizeRow = UiOf<'Common/prize_place'>;

const NO_VALUE = '--';

export interface PrizeEntry {
  name: string;
  score: number | string;
  /** Portrait as "hero:frame", or "own" for the player himself. Undefined if the ranking has no portraits. */
  portrait?: string;
}

/** Draws a rank with its reward. `index` is the rank minus 1. */
export function drawPrizePlace(row: PrizeRow, index: number, entries: readonly PrizeEntry[], prize: string): void {
  drawEntry(row, index + 1, entries[index], prize);
  row.setPage('c_parity', index % 2);
  row.setPage('c_none', index >= entries.length);
}

/** Draws the player's own row below the list, or that of his server. `rank` is 0 if he is not in the ranking. */
export function drawOwnPrizePlace(row: PrizeRow, rank: number, entry: PrizeEntry, prize: string): void {
  drawEntry(row, rank, entry, prize, { isOwnRow: true });
}

function drawEntry(
  row: PrizeRow,
  rank: number,
  entry: PrizeEntry | undefined,
  prize: string,
  { isOwnRow = false } = {},
): void {
  drawPlaceLook(row.getChild('com_place'), { rank, name: entry?.name, portrait: entry?.portrait, isOwnRow });
  row.setPage('c_rank', medalPage(rank));
  row.getChild('text_rank').text = rank ? String(rank) : NO_VALUE;
  row.getChild('text_name').text = entry?.name ?? '';
  row.getChild('text_score').text = String(entry?.score ?? '');
  fillRewards(row.getChild('lst_rewards'), prize);
}
