import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { medalPage } from '../../ui/widgets/medals';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityQALogic as Quiz, QUIZ_RANK_AWARDS } from './ActivityQALogic';
import type { QA_RankInfo } from './quizRecords';

const POINTS_TEXT = 105642;

type Row = UiOf<'QuestionsAnswer/rank_row'>;
type Entry = Omit<QA_RankInfo, 'init'>;

/** Draws the ranking of all players, with the player's own row below it. */
export function drawRanking(list: UiList, mine: Row): void {
  list.itemRenderer = (index: number, row: Row) => refItem(row, index + 1, Quiz.rankDt[index]);
  list.numItems = Math.max(numberSetting(Setting.QUIZ_PLACES), Quiz.rankDt.length);
  refItem(mine, Quiz.myRank, {
    playerUid: CharData.playerUid,
    defId: CharData.getHeadId,
    name: CharData.charName,
    point: Quiz.myPoint,
    factionId: LegionData.inst.legionID,
  });
}

/** Shows the player's points and the best three players on the button that opens the ranking. */
export function drawLeaders(button: UiOf<'QuestionsAnswer/QuestionsAnswer.btn_rank'>): void {
  button.getChild('text_count').text = TemplateReader.getLanguageById2(Text.MY_POINTS, Quiz.myPoint);
  for (const rank of [1, 2, 3] as const) {
    const player = Quiz.simpleRankDt[rank - 1];
    const row = button.getChild(`com_place${rank}`);
    row.setPage('c_none', !player);
    if (player) PlayerHeadFrameLogic.showHeadOf(row.getChild('com_head'), `${player.defId}`);
    const nameText = row.getChild('text_name');
    const pointsText = row.getChild('text_count');
    nameText.text = player?.name ?? TemplateReader.getLanguageById(Text.NONE_YET);
    pointsText.text = player ? TemplateReader.getLanguageById2(POINTS_TEXT, player.point) : '';
    nameText.color = pointsText.color = inkOf(player);
  }
}

/** Text color of an entry. The player's own entry is highlighted. */
const inkOf = (entry: { playerUid: number } | undefined): string =>
  entry?.playerUid === CharData.playerUid ? GameDataConfig.RGB_C_Yellow : GameDataConfig.RGB_C_CREAM;

/** Draws a rank with its player and its reward. `place` is 0 for a player without a rank. */
function refItem(row: Row, place: number, entry: Entry | undefined): void {
  row.setPage('c_none', !entry);
  row.setPage('c_rank', medalPage(place));
  row.getChild('text_rank').text = place ? String(place) : '-';
  row.getChild('text_name').text = entry ? nameWithFlag(entry) : TemplateReader.getLanguageById(Text.NONE_YET);
  row.getChild('text_name').color = inkOf(entry);
  row.getChild('text_count').text = entry ? TemplateReader.getLanguageById2(Text.PLAIN_POINTS, entry.point) : '';
  const head = row.getChild('com_head');
  if (entry) PlayerHeadFrameLogic.showHeadOf(head, `${entry.defId}`);
  head.offAll(head);
  head.onClick(head, () => entry && openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: entry.playerUid }));
  fillRewards(row.getChild('lst_item'), place ? TemplateReader.getRankAward(QUIZ_RANK_AWARDS, place) : '');
}

/** Name of a player with the flag of his legion, if the client knows the legion. */
function nameWithFlag({ factionId, name }: Entry): string {
  const legion = LegionData.getLegionSimpleInfo(factionId);
  return legion ? ComFunConfig.getFormatName(legion.strIconName, name) : name;
}
