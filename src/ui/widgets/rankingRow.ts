import { ComSlot } from './ComSlot';
import type { CommonRankingItem } from './CommonRankingItem';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { UiOf } from '../../engine/ui/UiComponent';
import { openPanel } from '../../core/openPanel';
import { splitList } from '../../core/splitList';
import { drawPlaceLook } from './rankingParts';

// A row of the ranking table `CommonRanking`. The kind of ranking (`nType`) decides what the row shows.

type Row = UiOf<'Common/rank_row'>;

const NO_VALUE = '--';
/** Kinds of rankings that also show ranks that no player has reached. */
const WITH_EMPTY_ROWS: readonly number[] = [5, 6, 8];
const TYPE_WITH_HEADS = 6;
/** Ranks servers instead of players. */
const TYPE_OF_SERVERS = 8;
/** In rankings with a `nType` from 1 to this one, each name has the flag of a legion. */
const LAST_TYPE_WITH_FLAG = 6;
const OWN_ROW_PAGE = 0;
/** Page of "rank" without a medal. The first three pages show the medals of the first three ranks. */
const NO_MEDAL = 3;

/**
 * Shows a rank with the name, score and rewards of its player. `rank` is 0 for a player without a rank. `isOwnRow` is the
 * player's own row below the list, and `isOwnRank` his entry in the list.
 */
export function drawRankingRow(
  row: Row,
  item: CommonRankingItem,
  rank: number,
  nType: number,
  { isOwnRow = false, isOwnRank = false } = {},
): void {
  const [nameText = '', score = '', rewards = ''] = item.aryParam;
  const isRankFree = WITH_EMPTY_ROWS.includes(nType) && !nameText;
  // Two backgrounds alternate in the list.
  const background = (rank - 1) % 2;
  row.setPage('rowType', isOwnRow ? OWN_ROW_PAGE : background);
  row.setPage('c_type', nType);
  row.setPage('c_none', isRankFree);
  const hasMedal = rank >= 1 && rank <= 3;
  row.setPage('rank', hasMedal ? rank - 1 : NO_MEDAL);
  row.getChild('text_rank').text = rank < 1 ? NO_VALUE : String(rank);
  row.getChild('text_name').text = playerName(nameText, nType);
  const [, , portrait] = nameText.split(',');
  drawPlaceLook(row.getChild('com_place'), {
    rank,
    name: nameText && playerName(nameText, nType),
    portrait: isOwnRow && nType !== TYPE_OF_SERVERS ? 'own' : portrait,
    isOwn: isOwnRank,
    isOwnRow,
  });
  if (isOwnRow) row.getChild('com_player').visible = false;
  else drawHead(row, item, nType);
  row.getChild('text_score').text = score || NO_VALUE;

  const rewardEntries = splitList(rewards);
  const list = row.getChild('lst_item');
  list.itemRenderer = (index, cell) => {
    const [type, itemID, itemValue] = rewardEntries[index].split(':').map(Number);
    ComSlot.createEx(cell, { type, itemID, itemValue, isClick: true });
  };
  list.numItems = rewardEntries.length;
}

/** The player's name, with the flag of his legion if `nameText` has the form "name,flag". */
export function playerName(nameText: string, nType: number): string {
  if (!nameText) return NO_VALUE;
  const [name, flag] = nameText.split(',');
  const hasFlag = (nType >= 1 && nType <= LAST_TYPE_WITH_FLAG) || flag !== undefined;
  return hasFlag ? ManageBasis.LegionLogic.formatLegionFlagName(name, flag) : nameText;
}

/** Shows the player's head in rankings that have one. A tap on it opens his profile. */
function drawHead(row: Row, item: CommonRankingItem, nType: number): void {
  // "name,flag,portrait" in rankings with heads.
  const [player = ''] = item.aryParam;
  const head = row.getChild('com_player');
  // List rows are reused: remove the previous player's head.
  head.offAll(row);
  head.visible = !!player;
  const hasHeads = nType === TYPE_WITH_HEADS;
  if (!hasHeads || !player) return;
  const [, , portrait] = player.split(',');
  ManageBasis.classes.PlayerHeadFrameLogic.showHeadOf(head, portrait);
  const uid = item.additionaParam?.playerUID;
  if (uid) head.onClick(row, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid }));
}
