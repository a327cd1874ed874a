import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { IN_WINDOW, LegionNameForm } from '../../legion/legionNames';
import { CharData } from '../../player/CharData';
import { placeNumber } from '../../ui/widgets/medals';
import { drawPlaceLook, showWinner } from '../../ui/widgets/rankingParts';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { rowById } from '../activityRows';
import { PLACE_ROWS } from '../rowRules';

type Row = UiOf<'Activity/place_row'>;

/** Pages of the controller `cData`. */
enum RankingRow {
  ENTRY,
  NOBODY,
}

export interface Placed {
  name: string;
  value: string | number;
  /** Uid of the player whose profile opens with a tap. */
  uid?: number;
  /** Portrait as "head:frame", or "own" for the player himself. */
  head?: string;
  /** Uid of the legion, whose flag is shown. */
  legion?: number;
  /** 1: has moved up in the ranking, 2: has moved down. */
  movement?: number;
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

/** Number of ranks that are listed and rewarded. */
export const MAX_RANK = 20;
/** Value of `movement` for an entry that has risen. */
const MOVED_UP = 1;
const NO_REWARDS_TEXT = 105462;
/** Titles of the columns with the names and the scores. */
const USUAL_TITLES: TextId[] = [Text.NAME, 105216];

/** Draws the ranks with their rewards, and the player's own rank below them. */
export function drawBoard(view: UiOf<'Activity/ranking'>, board: Board): void {
  const { places, own } = board;
  view.setPage('c_leader', !!board.leaderRewardsOf);
  const [names, values] = board.titles ?? USUAL_TITLES.map((title) => TemplateReader.getLanguageById(title));
  view.getChild('title_param2').text = names;
  view.getChild('title_param3').text = values;
  const list = view.getChild('lst_rank');
  list.itemRenderer = (index: number, row: Row) => drawPlace(row, index + 1, places?.[index], board);
  list.numItems = MAX_RANK;
  const unranked = { name: CharData.charName, value: '--', head: 'own' };
  drawPlace(view.getChild('com_mine'), own?.rank ?? 0, own ?? unranked, board, { isOwnRow: true });
}

/** Shows the first of the places beside the board. `places` is undefined until the server has sent them. */
export function drawWinner(panel: UiOf<'Common/rank_winner'>, places: readonly Placed[] | undefined): void {
  if (!places) return;
  const [first] = places;
  const flag = LegionData.getLegionSimpleInfo(first?.legion ?? 0)?.strFlagInfo;
  showWinner(panel, first && { name: first.name, score: first.value, portrait: first.head, flag });
}

/** Entry for the player's legion when the legion is not in the ranking. */
export const unrankedLegion = (): Placed & { rank: number } => ({
  name:
    LegionLogic.formatLegionName(LegionData.inst.legionID, LegionNameForm.TAG_AND_NAME) ||
    TemplateReader.getLanguageById(Text.NO_LEGION),
  value: '--',
  rank: 0,
  legion: LegionData.inst.legionID,
});

/** Rewards for the ranks of a legion ranking, for members and for the leader. */
export function rewardsByPlace(activity: ActivityInfo): Required<Pick<Board, 'rewardsOf' | 'leaderRewardsOf'>> {
  const rowOf = (place: number) => rowById(activity, PLACE_ROWS + place);
  return {
    rewardsOf: (place) => String(rowOf(place)?.rewards ?? ''),
    leaderRewardsOf: (place) => String(rowOf(place)?.rewards_leader ?? ''),
  };
}

/**
 * Draws a row of a ranking with the rewards for its rank. `place` is 0 for a player who is not ranked. A rank without
 * an entry, because no player has reached it yet, shows its rewards too.
 */
function drawPlace(row: Row, place: number, entry: Placed | undefined, board: Board, { isOwnRow = false } = {}): void {
  drawFace(row, place, entry, isOwnRow);
  row.getChild('text_rank').text = place > 0 ? placeNumber(place) : '--';
  row.setPage('cState', (place + 1) % 2);
  row.setPage('cData', entry ? RankingRow.ENTRY : RankingRow.NOBODY);
  row.setPage('c_leader', !!board.leaderRewardsOf);
  // The places stay empty until the server has answered.
  const vacant = board.places ? TemplateReader.getLanguageById(Text.NONE_YET) : '';
  drawEntry(row, entry, vacant);
  const hasReward = place > 0 && place <= MAX_RANK;
  row.getChild('text_none').text = place > MAX_RANK ? TemplateReader.getLanguageById(NO_REWARDS_TEXT) : '';
  fillRewards(row.getChild('lst_rewards'), hasReward ? board.rewardsOf(place) : '');
  fillRewards(row.getChild('lst_rewards2'), hasReward ? board.leaderRewardsOf?.(place) : '');
  row.offAll(row);
  if (entry?.uid) row.onClick(row, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: entry.uid }));
}

/** Draws the background of a row, and the portrait of the player or the flag of the legion. */
function drawFace(row: Row, rank: number, entry: Placed | undefined, isOwnRow: boolean): void {
  const legion = LegionData.getLegionSimpleInfo(entry?.legion ?? 0);
  const flag = row.getChild('com_flag');
  flag.visible = !!legion;
  if (legion) LegionLogic.updateLeginFlag(flag, legion.strFlagInfo, IN_WINDOW, legion.nUID);
  // The entry of a player without a legion has the legion 0.
  const hasInitial = !legion && entry?.legion !== 0;
  const name = hasInitial ? entry?.name : '';
  const isOwnLegion = !!legion && legion.nUID === LegionData.inst.legionID;
  drawPlaceLook(row.getChild('com_place'), {
    rank,
    name,
    portrait: entry?.head,
    isHeld: !!entry,
    isOwn: isOwnLegion || entry?.head === 'own',
    isOwnRow,
  });
}

/** Draws the player or legion that holds a rank, or the text `vacant` if none holds it. */
function drawEntry(row: Row, entry: Placed | undefined, vacant: string): void {
  row.getChild('text_name').text = entry?.name ?? vacant;
  row.getChild('text_value').text = entry ? String(entry.value) : '';
  ComFunConfig.updateBlueVipObj(row, entry?.kxBlue);
  const arrow = row.getChild('lod_change');
  arrow.visible = !!entry?.movement;
  arrow.url = entry?.movement === MOVED_UP ? 'ui://Common/icon_up' : 'ui://Common/icon_down';
}
