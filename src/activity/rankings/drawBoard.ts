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
  /** Whose profile a press opens. */
  uid?: number;
  /** "head:frame", or "own". */
  head?: string;
  /** 1 has risen, 2 has fallen. */
  ch?: number;
  /** The mark that the host platform has given the player. */
  kxBlue?: string;
}

interface Board {
  /** Above the names and the values. */
  titles?: readonly [string, string];
  /** The first places, as far as they are taken. */
  places: readonly Placed[];
  /** Without it the player stands there, who has no place. */
  own: (Placed & { rank: number }) | null;
  rewardsOf(place: number): string;
  /** For the leader, where legions are ranked. */
  leaderRewardsOf?(place: number): string;
}

export const MAX_RANK = 20;
const NO_REWARDS_TEXT = 105462;

/** The places of a ranking with what each brings, and the own one below. */
export function drawBoard(view: UiOf<'Activity/ranking'>, board: Board): void {
  const { places, own } = board;
  view.setPage('c_leader', board.leaderRewardsOf ? 1 : 0);
  const [names = '', values = ''] = board.titles ?? [];
  view.getChild('title_param2').text = names;
  view.getChild('title_param3').text = values;
  const list = view.getChild('lst_rank');
  list.itemRenderer = (index: number, row: Row) => drawPlace(row, index + 1, places[index], board);
  list.numItems = MAX_RANK;
  const unranked = { name: CharData.charName, value: '--', head: 'own' };
  drawPlace(view.getChild('com_mine'), own?.rank ?? 0, own ?? unranked, board);
}

/** The player's legion while it has no place. */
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
  row.getChild('text_name').text = placed?.name ?? TemplateReader.getLanguageById(Text.NONE_YET);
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
