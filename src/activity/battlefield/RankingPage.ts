import { sendGetReward } from '../claims';
import { explain } from '../../core/explain';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { LegionData } from '../../legion/LegionData';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMED, WAITING } from '../ActivityItemInfo';
import type { ActivityRankItem } from '../ActivityRankItem';
import type { ActivityRow } from '../activityRows';
import { drawBoard, unrankedLegion } from '../rankings/drawBoard';
import { onClickCreateLegion } from '../rankings/onClickCreateLegion';
import { PLACE_ROWS } from '../rowRules';
import { type RowState, stateOf } from '../rowStates';
import { drawStateButton } from '../stateButton';
import { BattlefieldPage } from './BattlefieldPage';
import { knownPlaces, nextTarget, type Place } from './battlefieldPlaces';

const ALL_CLAIMED_TEXT = 108312;
/** Value of `type` in rows with a target score. */
const TARGET_ROW = 2;

/**
 * Ranking of legions in a battlefield event, and the targets of the player's own legion. While the event runs,
 * subclasses provide the current ranking (`placesOf`). Afterwards the page shows the final one (`finalPlaces`).
 */
export abstract class RankingPage extends BattlefieldPage<'ActivityOpen/LegionRank' | 'ActivityOpen/BattlefieldRank'> {
  constructor(component: 'ActivityOpen/LegionRank' | 'ActivityOpen/BattlefieldRank', about: TextId) {
    super(component);
    const { view } = this;
    const help = view.getChild('btn_tips1');
    help.onClick(this, () => explain(about, help));
    view.getChild('com_target').getChild('btn_text').onClick(this, onClickCreateLegion);
  }

  /** Draws the current ranking, or the final one after the event, with the rewards for members and leaders. */
  refresh(activity: ActivityInfo): void {
    const { runningEvent, rows } = this;
    this.updateScore(activity);
    const places = runningEvent ? this.placesOf(runningEvent) : this.finalPlaces(activity);
    const rewardRow = (rank: number): ActivityRow | undefined => rows.find(({ id }) => id === PLACE_ROWS + rank);
    drawBoard(this.view.getChild('com_board'), {
      places,
      own: this.ownPlace(places) ?? unrankedLegion(),
      rewardsOf: (rank) => String(rewardRow(rank)?.rewards ?? ''),
      leaderRewardsOf: (rank) => String(rewardRow(rank)?.rewards_leader ?? ''),
    });
  }

  /**
   * Shows the score of the player's legion, and the next target with its reward. After the event, shows the final
   * score, whose rewards can no longer be claimed.
   */
  private updateScore(activity: ActivityInfo): void {
    // The event while it is running, otherwise null.
    const { runningEvent } = this;
    const targets = this.targetsOf(runningEvent);
    const finalScore = this.resultsOf(activity)?.mapOtherInfo.warScore ?? 0;
    const unclaimed = targets.find(({ status }) => status !== CLAIMED) ?? targets.at(-1);
    const target = runningEvent ? unclaimed : nextTarget(targets, finalScore);
    if (!target) return;

    const area = this.view.getChild('com_target');
    area.getChild('text_target').text = `${runningEvent ? target.count : finalScore}/${target.goal}`;
    fillRewards(area.getChild('lst_target_rewards'), String(target.row.rewards));

    const button = area.getChild('btn_target_ok');
    button.visible = !!runningEvent;
    if (!runningEvent) return;
    drawStateButton(button, target.status, { go: null }, () => sendGetReward(runningEvent.activityId, target.id));
    // The next target is a claimed one only if all targets are claimed.
    if (target.status === CLAIMED) button.text = TemplateReader.getLanguageById(ALL_CLAIMED_TEXT);
  }

  /** The scores that legions get rewards for, with the player's progress while the event is running. */
  private targetsOf(runningEvent: ActivityInfo | null): RowState[] {
    const rows = this.rows.filter(({ type }) => Number(type) === TARGET_ROW);
    return rows.map((row) => ({
      ...(runningEvent ? stateOf(runningEvent, row) : emptyState(row)),
      // Some tables have the goals in the column `target`, others in `ranking`.
      goal: Number(row.target || row.ranking),
    }));
  }

  /** The current ranking of an event that is running. */
  protected abstract placesOf(activity: ActivityInfo): readonly Place[];

  /** The ranking's entry for the player's own legion. */
  protected ownPlace(places: readonly Place[]): Place | undefined {
    return places.find((place) => place.legion === LegionData.inst.m_nID);
  }

  /** The final ranking of an event that is over. */
  protected finalPlaces(activity: ActivityInfo): Place[] {
    return knownPlaces((this.resultsOf(activity)?.aryRank ?? []).map((entry) => this.finalScore(entry)));
  }

  /** Reads the score of a legion from an entry of the final ranking. */
  protected abstract finalScore(entry: ActivityRankItem): Parameters<typeof knownPlaces>[0][0];

  /** The results of an event that is over, once the server has sent them. */
  private resultsOf(activity: ActivityInfo) {
    return activity.resultInfo.mapResultRecord.get(this.actDefineID);
  }

  protected override isSettled(activity: ActivityInfo): boolean {
    return super.isSettled(activity) && !!this.resultsOf(activity);
  }

  protected showTime(text: string): void {
    this.view.getChild('com_board').getChild('text_time').text = text;
  }
}

/** State of a target without progress, because the server no longer sends the progress of a past event. */
const emptyState = (row: ActivityRow): RowState => ({ id: row.id, row, status: WAITING, count: 0, goal: 0, left: 0 });
