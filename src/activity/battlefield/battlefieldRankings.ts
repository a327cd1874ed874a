import { sendGetActivityUpdateResultInfo } from '../runningActivities';
import { sendGetRankInfo } from '../rankings/rankingRequests';
import { Text } from '../../core/texts';
import type { ActivityInfo } from '../ActivityInfo';
import { type ActivityRankData, onRanking } from '../ActivityRankData';
import type { ActivityRankItem } from '../ActivityRankItem';
import type { BattlefieldCollectionParam } from './BattlefieldCollectionParam';
import { knownPlaces, type Place } from './battlefieldPlaces';
import { RankingPage } from './RankingPage';

/** Number under which the server sends the ranking of legions. */
const LEGION_RANKING = -203;

const placeOf = ({ rank, playerUID, aryParam: [name, value] }: ActivityRankItem): Place => ({
  rank,
  legion: playerUID,
  name,
  value,
});

/** Ranks legions by the points that their members earn with daily tasks. */
export class ActivityBattlefieldCollectionLegionRank extends RankingPage {
  private ranking: ActivityRankData | null = null;

  constructor() {
    super('ActivityOpen/LegionRank', Text.LEGION_RANKING_HELP);
  }

  /** Opens the page, and draws the ranking as soon as the server has sent it. */
  override onDisplay(record: BattlefieldCollectionParam): boolean {
    this.ranking = null;
    if (!super.onDisplay(record)) return false;
    onRanking(this, (type, ranking) => {
      if (type !== LEGION_RANKING) return;
      this.ranking = ranking;
      this.binding.refreshView();
    });
    this.onNewDay();
    return true;
  }

  protected override onNewDay(): void {
    if (this.runningEvent) sendGetRankInfo(LEGION_RANKING);
  }

  protected placesOf(): Place[] {
    return (this.ranking?.aryRank ?? []).map(placeOf);
  }

  /** `aryParam` holds the score, or a name and the score. */
  protected finalScore({ playerUID, aryParam, rank }: ActivityRankItem) {
    return { factionId: playerUID, score: Number(aryParam[1] ?? aryParam[0]), rank };
  }

  protected override ownPlace(places: readonly Place[]): Place | undefined {
    const ownEntry = this.runningEvent && this.ranking?.own;
    return ownEntry ? placeOf(ownEntry) : super.ownPlace(places);
  }
}

/** Ranks legions by the battles that their members win. */
export class ActivityBattlefieldCollectionBattlefieldRank extends RankingPage {
  constructor() {
    super('ActivityOpen/BattlefieldRank', Text.BATTLEFIELD_RANKING_HELP);
  }

  override onDisplay(record: BattlefieldCollectionParam): boolean {
    const isShown = super.onDisplay(record);
    this.onNewDay();
    return isShown;
  }

  protected override onNewDay(): void {
    if (this.runningEvent) sendGetActivityUpdateResultInfo(this.runningEvent.activityId);
  }

  protected finalScore({ playerUID, aryParam }: ActivityRankItem) {
    return { factionId: playerUID, score: Number(aryParam[0]) };
  }

  protected placesOf(event: ActivityInfo): Place[] {
    const scores = [...event.resultInfo.mapFactionScore.values()];
    // Of two legions with the same score, the one that reached it first is ahead.
    return knownPlaces(scores.sort((a, b) => b.score - a.score || a.ts - b.ts));
  }
}
