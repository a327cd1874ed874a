import { sendGetActivityUpdateResultInfo } from '../runningActivities';
import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventType } from '../../core/GameEventType';
import { Text } from '../../core/texts';
import { LegionData } from '../../legion/LegionData';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';
import { timeLeft } from '../timeLeft';
import { drawBoard, drawWinner, rewardsByPlace, unrankedLegion } from './drawBoard';
import { onClickCreateLegion } from './onClickCreateLegion';

/** Rank of the player's legion, from 1; 0 if the legion is not in the ranking. */
const getOwnRank = (scores: readonly { factionId: number }[]): number =>
  scores.findIndex(({ factionId }) => factionId === LegionData.inst.legionID) + 1;

/** Ranks legions by their score in battles. If scores are equal, the legion that reached its score first is ahead. */
export class ActivityBattlefieldRank extends ActivityWindow<'LegionRank/BattlefieldRank'> {
  protected override readonly ignoresEarlyTaps = true;

  constructor() {
    super('LegionRank/BattlefieldRank', [GameEventType.ACTIVITY_RESULTINFO_UPDATE]);
    const { view } = this;
    view.getChild('btn_tips1').onClick(this, () => explain(Text.BATTLEFIELD_RANKING_HELP, view.getChild('btn_tips1')));
    view.getChild('btn_text').onClick(this, onClickCreateLegion);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!super.onDisplay(record)) return false;
    this.requestRanking();
    return true;
  }

  protected override onNewDay(): void {
    this.requestRanking();
  }

  private requestRanking(): void {
    sendGetActivityUpdateResultInfo(this.binding.m_activityId);
  }

  /** Draws the ranking. Of two legions with the same score, the one that reached it first is ahead. */
  refresh(activity: ActivityInfo): void {
    const scores = [...activity.resultInfo.mapFactionScore.values()].sort((a, b) => b.score - a.score || a.ts - b.ts);
    const placed = ({ factionId, score }: (typeof scores)[number]) => ({
      name: LegionData.getLegionSimpleInfo(factionId)?.strName ?? '',
      value: score,
      legion: factionId,
    });
    const ownRank = getOwnRank(scores);
    const places = scores.map(placed);
    drawWinner(this.view.getChild('com_winner'), places);
    drawBoard(this.view.getChild('com_board'), {
      places,
      own: ownRank ? { ...placed(scores[ownRank - 1]), rank: ownRank } : unrankedLegion(),
      ...rewardsByPlace(activity),
    });
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('com_board').getChild('text_time').text = timeLeft(activity);
  }
}
