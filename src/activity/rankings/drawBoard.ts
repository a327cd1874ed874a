import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { medalPage } from '../../ui/widgets/medals';
import { fillRewards } from '../../ui/widgets/rewardStrip';

type Row = UiOf<'Activity/place_row'>;

export interface Placed {
  name: string;
  value: string | number;
  /** Uid of the player whose profile opens with a tap. */
  uid?: number;
  /** Portrait as "head:frame", or "own" for the player himself. */
  head?: string;
  /** 1: has moved up in the ranking, 2: has moved down. */
  ch?: number;
  /** Membership of the host platform, shown as a badge. */
  kxBlue?: string;
}

interface Board {
  /** Titles of the columns with the names and the values. */
  titles?: readonly [string, string];
  /** Entries of the highest ranks; undefined until the server has sent them. Ranks without an entry are drawn empty. */
  places: readonly Placed[] | undefined;
  /** The player's own entry; null for a player who is not in the ranking. */
  own: (Placed & { rank: number }) | null;
  rewardsOf(place: number): string;
  /** Rewards for the leader, in rankings of legions. */
  leaderRewardsOf?(place: number): string;
}

export const MAX_RANK = 20;
const NO_REWARDS_TEXT = 105462;

/** Draws the ranks with their rewards, and the player's own rank below them. */
export function drawBoard(view: UiOf<'Activity/ranking'>, board: Board): void {
  const { places, own } = board;
  view.setPage('c_leader', board.leaderRewardsOf ? 1 : 0);
  const [names = '', values = ''] = board.titles ?? [];
  view.getChild('title_param2').text = names;
  view.getChild('title_param3').text = values;
  const list = view.getChild('lst_rank');
  list.itemRenderer = (index: number, row: Row) => drawPlace(row, index + 1, places?.[index], board);
  list.numItems = MAX_RANK;
  const unranked = { name: CharData.charName, value: '--', head: 'own' };
  drawPlace(view.getChild('com_mine'), own?.rank ?? 0, own ?? unranked, board);
}

/** Entry for the player's legion when the legion is not in the ranking. */
export const unrankedLegion = (): Placed & { rank: number } => ({
  name: LegionLogic.formatLegionName(LegionData.inst.legionID, 2) || TemplateReader.getLanguageById(Text.NO_LEGION),
  value: '--',
  rank: 0,
});

function drawPlace(row: Row, place: number, placed: Placed | undefined, board: Board): void {
  const medal = row.getChild('com_rank');
  medal.setPage('c_rank', medalPage(place));
  medal.getChild('title').text = place > 0 ? String(place) : '--';
  row.setPage('cData', placed ? 0 : 1);
  row.setPage('c_leader', board.leaderRewardsOf ? 1 : 0);
  row.setPage('c_head', placed?.head ? 1 : 0);
  if (placed?.head) PlayerHeadFrameLogic.updateHead(row.getChild('com_head'), placed.head);
  row.getChild('text_name').text = placed?.name ?? (board.places ? TemplateReader.getLanguageById(Text.NONE_YET) : '');
  row.getChild('text_value').text = placed ? String(placed.value) : '';
  ComFunConfig.updateBlueVipObj(row, placed?.kxBlue);
  const moved = row.getChild('lod_change');
  moved.visible = !!placed?.ch;
  moved.url = placed?.ch === 1 ? 'ui://Common/icon_up' : 'ui://Common/icon_down';
  const hasReward = place > 0 && place <= MAX_RANK;
  row.getChild('text_none').text = place > MAX_RANK ? TemplateReader.getLanguageById(NO_REWARDS_TEXT) : '';
  fillRewards(row.getChild('lst_rewards'), hasReward ? board.rewardsOf(place) : '');
  fillRewards(row.getChild('lst_rewards2'), hasReward ? board.leaderRewardsOf?.(place) : '');
  row.offAll(row);
  if (placed?.uid) row.onClick(row, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: placed.uid }));
}
