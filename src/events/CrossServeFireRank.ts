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
import { DynastyLogic } from '../court/DynastyLogic';
import { ResouMapData } from '../fieldmap/ResouMapData';
import { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import type { ScoreInfo } from '../fieldmap/ScoreInfo';
import { Family } from '../fieldmap/sides';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { drawPlace, drawServer, PlaceOf, type PlaceRow } from './crossPlace';

const { API } = Proto;
const SERVERS = 4;
/** Setting: seconds from the beginning of a season (contest of four servers) to its first duel. */
const FIRST_DUEL_SETTING = 1022067;
const WAR_EVENT_ID = 8;
/**
 * Seconds between two requests for the scores. The server sends them by itself only to players on the map of the war.
 */
const SECONDS_BETWEEN_REQUESTS = 10;
enum Phase {
  BEFORE,
  AFTER,
  DURING,
}
/** What the ranking shows. The values are the states of its UI controller `c_state`. */
enum State {
  AHEAD,
  FIGHTING,
  OVER,
}

/** Ranking of the servers in this evening's duel. */
export class CrossServeFireRank extends Page<'Rise/Rise_ServerFire'> {
  private phase = Phase.BEFORE;
  private askedAt = 0;

  constructor() {
    super('Rise/Rise_ServerFire');
    this.view.getChild('lst_rank').setRenderer(this, this.drawPlace);
    this.view.getChild('btn_jump').onClick(this, () => openPanel(PanelManageIdx.AC_EVENT, { tab: WAR_EVENT_ID }));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.DYNASTY_HISSCORE_UPDATE, this, this.update);
    GameEventManager.onMsg(API.ProtoFactionKing_FactionKingScoreInfoReq, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    this.enter(this.findPhase());
    this.showTime();
    return true;
  }

  private get duel(): ActivityInfo | null {
    return ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE);
  }

  private findPhase(): Phase {
    const { inst } = DynastyLogic;
    const now = CharData.time;
    if (now < inst.getStarTime()) return Phase.BEFORE;
    return now > inst.getEndTime() ? Phase.AFTER : Phase.DURING;
  }

  private enter(phase: Phase): void {
    this.phase = phase;
    if (phase === Phase.AFTER) ResouMapLogic.sendGetFactionKingHisScore(Family.SEASON);
    if (phase === Phase.DURING) this.askScores();
    this.update();
  }

  private askScores(): void {
    this.askedAt = CharData.time;
    ResouMapLogic.sendScoreInfo(Family.SEASON);
  }

  private tick(): void {
    const phase = this.findPhase();
    if (phase !== this.phase) this.enter(phase);
    else if (phase === Phase.DURING && CharData.time >= this.askedAt + SECONDS_BETWEEN_REQUESTS) this.askScores();
    this.showTime();
  }

  private showTime(): void {
    const now = CharData.time;
    const { duel } = this;
    const season = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING);
    const first = (season?.startTime ?? 0) + Number(TemplateReader.getGameConfig(FIRST_DUEL_SETTING));
    const [start, end] = duel ? [DynastyLogic.inst.getStarTime(), DynastyLogic.inst.getEndTime()] : [first, first];
    if (now < start) {
      this.view.setPage('c_state', State.AHEAD);
      this.view.getChild('text_time').text = ComFunConfig.frameTime(start - now);
    } else this.view.setPage('c_state', duel && now <= end ? State.FIGHTING : State.OVER);
  }

  private get ranking(): ScoreInfo[] {
    if (this.phase === Phase.BEFORE) return [];
    if (this.phase === Phase.DURING) return ResouMapData.getFactionScoreInfoArr(-1, 0, true);
    return ResouMapData.getFactionScoreInfoArr(-1, Math.max(1, ResouMapData.FactionScoreHisArr.length), true);
  }

  private update(): void {
    this.view.getChild('lst_rank').numItems = SERVERS;
  }

  private drawPlace(index: number, row: PlaceRow): void {
    drawPlace(row, PlaceOf.DUEL, index + 1, GameDataConfig.RANK_AWARD_TYPE_116);
    const entry = this.ranking[index];
    if (entry) drawServer(row, entry.factionUid, entry.ownScore);
  }
}
