import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import type { CommonRanking } from '../../ui/widgets/CommonRanking';
import { CommonRankingItem } from '../../ui/widgets/CommonRankingItem';
import { ActivityQALogic, QUIZ_RANK_AWARDS } from './ActivityQALogic';
import { QA_RankInfo } from './quizRecords';

/** Kind of ranking, for the common ranking window. */
const QUIZ_RANKING = 6;

const TITLES = [105113, 105213, 105140, 105637] as const;
const ENDED_TEXT: TextId = 108383;
const LEADS_TEXT: TextId = 108381;
const NOBODY_YET_TEXT: TextId = 108382;

/** Pages of the controller `c_text` in the ranking window: whether it shows `tipOf`. */
export enum RankingText {
  HIDDEN,
  SHOWN,
}

/**
 * Opens the ranking of the quiz in the common ranking window. With `RankingText.SHOWN`, the window also names the
 * leader or, with `isOver`, says that the quiz is over.
 */
export function doOpenRank(textState: number, isOver = false): void {
  const { rankDt } = ActivityQALogic;
  const rowCount = Math.max(numberSetting(Setting.QUIZ_PLACES), rankDt.length);
  const ranking = {
    nType: QUIZ_RANKING,
    aryTitle: TITLES.map((title) => TemplateReader.getLanguageById(title)),
    aryItem: Array.from({ length: rowCount }, (_, index) => rankingItem(index + 1, rankDt[index])),
    nOwnRank: rankDt.findIndex(({ playerUid }) => playerUid === CharData.playerUid) + 1,
  };
  const hasText = textState !== RankingText.HIDDEN;
  const showText = ({ view }: CommonRanking) => {
    view.setPage('c_text', textState);
    if (hasText) view.getChild('text_tips').text = tipOf(isOver);
  };
  openPanel(PanelManageIdx.COMMON_RANKING, ranking, Callback.of(null, showText));
}

/** A row of the common ranking window. A rank that no player has reached is empty, but shows its reward. */
function rankingItem(rank: number, entry: QA_RankInfo | undefined): CommonRankingItem {
  const reward = TemplateReader.getRankAward(QUIZ_RANK_AWARDS, rank);
  const item = new CommonRankingItem();
  if (!entry) return Object.assign(item, { aryParam: ['', '', reward] });
  const legionFlag = LegionData.getLegionSimpleInfo(entry.factionId)?.strIconName ?? '';
  // "name,legion flag,portrait:frame"
  const player = `${entry.name},${legionFlag},${entry.defId}:0`;
  const points = TemplateReader.getLanguageById2(Text.PLAIN_POINTS, entry.point);
  return Object.assign(item, { aryParam: [player, points, reward], additionaParam: { playerUID: entry.playerUid } });
}

/** Text that names the leader, or says that the quiz is over. */
export function tipOf(isOver: boolean): string {
  const [first] = ActivityQALogic.rankDt;
  if (isOver) return TemplateReader.getLanguageById(ENDED_TEXT);
  return TemplateReader.getLanguageById2(first ? LEADS_TEXT : NOBODY_YET_TEXT, first?.name ?? '');
}
