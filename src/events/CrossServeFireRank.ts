import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { EventTab } from '../core/panelTabs';
import { DynastyLogic } from '../court/DynastyLogic';
import { ResouMapData } from '../fieldmap/ResouMapData';
import { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import type { ScoreInfo } from '../fieldmap/ScoreInfo';
import { Family } from '../fieldmap/sides';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { drawPlace, drawServer, PlaceOf, type PlaceRow } from './crossPlace';

// In a season, four servers compete. On certain evenings they fight a duel on a map of the king war.
// This page shows the ranking of the servers in this evening's duel, with a countdown to it.
//
// `updateEachSecond` notices when the duel begins or ends, and then requests the scores that are needed (`listScores`).
// The reply calls `drawRanking`.

const { API } = Proto;
const SERVERS = 4;
/** Setting: seconds from the beginning of a season (contest of four servers) to its first duel. */
const FIRST_DUEL_SETTING = 1022067;
/** Values for `getFactionScoreInfoArr`: the map that is shown, and the duel that is being fought. */
const SHOWN_MAP = -1;
const CURRENT_DUEL = 0;

/**
 * Seconds between two requests for the scores. The server sends them by itself only to players on the map of the war.
 */
const SECONDS_BETWEEN_REQUESTS = 10;

/** What the ranking lists. */
enum Scores {
  /** The duel has not begun. */
  NONE,
  /** The duel is being fought. */
  CURRENT,
  LATEST_RESULT,
}

/** Pages of the controller `c_state`: what the page shows above the ranking. */
enum Notice {
  COUNTDOWN,
  FIGHTING,
  OVER,
}

/** Ranking of the servers in this evening's duel. */
export class CrossServeFireRank extends Page<'Rise/Rise_ServerFire'> {
  private listedScores = Scores.NONE;
  /** When the scores were requested last. */
  private requestedAt = 0;

  constructor() {
    super('Rise/Rise_ServerFire');
    this.view.getChild('lst_rank').setRenderer(this, this.drawRow);
    this.view
      .getChild('btn_jump')
      .onClick(this, () => openPanel(PanelManageIdx.AC_EVENT, { tab: EventTab.WAR_OF_SERVERS }));
  }

  /** Shows the ranking, and keeps it up to date while the duel is fought. */
  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.DYNASTY_HISSCORE_UPDATE, this, this.drawRanking);
    GameEventManager.onMsg(API.ProtoFactionKing_FactionKingScoreInfoReq, this, this.drawRanking);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateEachSecond);
    this.listScores(this.scoresToList());
    this.showTime();
    return true;
  }

  private updateEachSecond(): void {
    const scores = this.scoresToList();
    if (scores !== this.listedScores) this.listScores(scores);
    else if (scores === Scores.CURRENT && CharData.time >= this.requestedAt + SECONDS_BETWEEN_REQUESTS)
      this.requestScores();
    this.showTime();
  }

  private scoresToList(): Scores {
    const { inst } = DynastyLogic;
    const now = CharData.time;
    if (now < inst.getStarTime()) return Scores.NONE;
    return now > inst.getEndTime() ? Scores.LATEST_RESULT : Scores.CURRENT;
  }

  /** Requests these scores, and lists them as far as they are known. */
  private listScores(scores: Scores): void {
    this.listedScores = scores;
    if (scores === Scores.LATEST_RESULT) ResouMapLogic.sendGetFactionKingHisScore(Family.SEASON);
    if (scores === Scores.CURRENT) this.requestScores();
    this.drawRanking();
  }

  private requestScores(): void {
    this.requestedAt = CharData.time;
    ResouMapLogic.sendScoreInfo(Family.SEASON);
  }

  /** Shows the countdown to the duel, or that it is being fought or over. */
  private showTime(): void {
    const now = CharData.time;
    // Before the first duel of a season there is no activity yet, so its start is calculated.
    const start = this.duelActivity ? DynastyLogic.inst.getStarTime() : firstDuelStart();
    if (now < start) {
      this.view.setPage('c_state', Notice.COUNTDOWN);
      this.view.getChild('text_time').text = ComFunConfig.frameTime(start - now);
      return;
    }
    const isFighting = !!this.duelActivity && now <= DynastyLogic.inst.getEndTime();
    this.view.setPage('c_state', isFighting ? Notice.FIGHTING : Notice.OVER);
  }

  /** Activity of the duels; null before the first duel of a season. */
  private get duelActivity(): ActivityInfo | null {
    return ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE);
  }

  private drawRanking(): void {
    this.view.getChild('lst_rank').numItems = SERVERS;
  }

  private drawRow(index: number, row: PlaceRow): void {
    drawPlace(row, PlaceOf.DUEL, index + 1, GameDataConfig.RANK_AWARD_TYPE_116);
    const entry = this.ranking[index];
    if (entry) drawServer(row, entry.factionUid, entry.ownScore);
  }

  /** The `listedScores` of the four servers, the highest first. */
  private get ranking(): ScoreInfo[] {
    if (this.listedScores === Scores.NONE) return [];
    // Past duels are numbered from 1.
    const latestDuel = Math.max(1, ResouMapData.FactionScoreHisArr.length);
    const duel = this.listedScores === Scores.CURRENT ? CURRENT_DUEL : latestDuel;
    const ofAllGroups = true;
    return ResouMapData.getFactionScoreInfoArr(SHOWN_MAP, duel, ofAllGroups);
  }
}

/** Start of the season's first duel. */
function firstDuelStart(): number {
  const season = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING);
  return (season?.startTime ?? 0) + Number(TemplateReader.getGameConfig(FIRST_DUEL_SETTING));
}
