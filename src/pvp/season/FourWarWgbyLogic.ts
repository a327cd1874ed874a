import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import {
  contributorsOf,
  leadersOf,
  REPORT_LEADERS,
  type Contributor,
  type Leader,
  type ServerDay,
  serversByPoints,
} from './dailyReport';
import {
  claimPeriod,
  progressPeriod,
  type Progress,
  progressOf,
  SCOPES,
  SEASON,
  SETTLED_AT,
  SHARED_GOALS,
} from './seasonRules';

const { API } = Proto;
/** Numbers by their keys, for example progress by mission type. */
export type Values = Record<string, number>;
/** The same by the period for which they count: "forever", "season", or some days of a season. */
export type ValuesByPeriod = Record<string, Values>;

/** Scopes, which say whose progress is counted: the player's, his server's, or that of all four servers together. */
const [OWN, _SERVER, ALL] = SCOPES;
/** `ALL` as the tables write it. They number the scopes from 1. */
const ALL_IN_TABLES = 3;
/** Value of `time`: progress is not limited to some days of the season. */
const NO_TIME_SPAN = '';
/** Values of `reset`: whether progress and claims count forever or for one season. */
const COUNTS_FOREVER = '11';
const COUNTS_FOR_SEASON = '22';
/** New values of one scope. `records` has progress, `history` the claims or the final progress of shared goals. */
type Update = Reply<'ProtoFourWar_FourWarWgbyReq'>['dts'][number];

/**
 * Creates an object without a prototype, so that a key from the server, such as "constructor", finds no inherited
 * member.
 */
const newRecord = <T>(): Record<string, T> => Object.create(null) as Record<string, T>;

/**
 * Progress in the missions and achievements of a season (contest of four servers), and the rewards that the player has
 * claimed. The server sends both after the login and after each change (`wgbyResp`); windows ask with `getProc` and
 * `checkGotten`.
 *
 * Progress is stored by scope and period: `analytics.own.season['10105_12']` is the number of monsters of level 12 that
 * the player himself has defeated in this season. Claims are stored by period: `rwdHistory.season.mis_3` for the third
 * group of missions, `ach_10101` for an achievement.
 */
export class FourWarWgbyLogic {
  static readonly SCOPEARR = SCOPES;

  // What the server has sent

  /** Progress by scope and period. `analytics.all` also has the data of the daily report, such as `dayrank`. */
  static analytics = newRecord<ValuesByPeriod>();
  /** Rewards that the player has claimed, by the period for which they stay claimed. */
  static rwdHistory = newRecord<Values>();
  /** Final progress in the goals that the four servers reach together, after these have ended (`SHARED_GOALS`). */
  static serHistory = newRecord<Values>();

  // The daily report, which `reOrganizeReport` computes from `analytics.all`

  /** When the report was computed. 0 if new data has arrived since, so that it must be computed again. */
  static lastReportTime = 0;
  /** The servers by their points of today, the best first, with their places of yesterday. */
  static lastDayRankDt: ServerDay[] = [];
  /** The first player of each ranking. */
  static lastDayFirRank: Leader[] = [];
  /** The players who have earned the most points for this server. */
  static contriRankDt: Contributor[] = [];

  /** Result of `maxTeam`; -1 until it is first computed. */
  private static maxTeams = -1;

  static receiveLogin(): void {}

  /** Forgets everything when the player logs out. */
  static clearData(): void {
    const logic = FourWarWgbyLogic;
    logic.analytics = newRecord();
    logic.rwdHistory = newRecord();
    logic.serHistory = newRecord();
    logic.lastReportTime = 0;
    logic.lastDayRankDt = [];
    logic.lastDayFirRank = [];
    logic.contriRankDt = [];
  }

  /** Number of full teams that can be formed from all heroes. A mission for the best team compares so many teams. */
  static get maxTeam(): number {
    if (FourWarWgbyLogic.maxTeams < 0) {
      const shown = TemplateReader.getTemplateArray(TemplateReader.HERO).filter(({ isShow }) => isShow > 0);
      FourWarWgbyLogic.maxTeams = Math.floor(shown.length / MAX_TEAM_HEROES);
    }
    return FourWarWgbyLogic.maxTeams;
  }

  /**
   * Stores progress and claimed rewards. The server sends them after the login, after each change and after a claim.
   * With `cover` they replace the stored ones.
   */
  static wgbyResp({ cover, dts: updates }: Reply<'ProtoFourWar_FourWarWgbyReq'>): void {
    const logic = FourWarWgbyLogic;
    for (const update of updates) {
      const { k: scope } = update;
      logic.storeProgress(update, cover);
      // How far all four servers together have come in goals that are over.
      if (scope === ALL) mergeHistory(logic.serHistory, update, cover);
      if (scope !== OWN) continue;
      // The rewards that the player has claimed. Without `cover`, the update has only those of his last claim.
      mergeHistory(logic.rwdHistory, update, cover);
      if (!cover) showClaims(Object.values(update.history).flatMap(({ his: claims }) => Object.keys(claims)));
    }
    GameEventManager.eventMsg(API.ProtoFourWar_FourWarWgbyReq);
  }

  /** Stores the progress of one scope. With `cover` it replaces the stored progress. */
  private static storeProgress({ k: scope, records }: Update, cover: boolean): void {
    const { analytics } = FourWarWgbyLogic;
    if (cover || !analytics[scope]) analytics[scope] = newRecord();
    const progress = analytics[scope];
    for (const { tk: period, k: key, v: value } of records) {
      (progress[period] ??= newRecord())[key] = value;
      // A new daily report comes with the progress, under this name in place of a period.
      if (period === REPORT_LEADERS) FourWarWgbyLogic.lastReportTime = 0;
    }
  }

  /**
   * Progress of a mission or an achievement. The first five arguments are columns of its row: `type` and `target` say
   * what is counted, `scope` whose progress (from 1, see `SCOPEARR`), `time` and `reset` in which period. `hasEnded`: the
   * goal was one of all four servers together, and its final progress is wanted.
   */
  static getProc(
    type: number,
    target: string | number,
    scope: number,
    time: string | number = NO_TIME_SPAN,
    reset: string | number = COUNTS_FOREVER,
    hasEnded = false,
  ): Progress[] {
    const { SCOPEARR, analytics, serHistory, maxTeam } = FourWarWgbyLogic;
    const progressOfScope = analytics[SCOPEARR[scope - 1]];
    const values = hasEnded ? serHistory[SHARED_GOALS] : progressOfScope?.[progressPeriod(time, reset)];
    return progressOf(type, target, (key) => values?.[key] ?? 0, maxTeam);
  }

  /** Claims the rewards of a group of missions ("mis") or of an achievement ("ach"). */
  static sendFourWarWgByGetRewardsReq(kind: 'mis' | 'ach', id: number): void {
    Requests.send(API.ProtoFourWar_FourWarWgbyReq, { type: kind, id }, { once: `${kind}_${id}` });
  }

  /** Whether the player has claimed the rewards of a group of missions ("mis") or of an achievement ("ach"). */
  static checkGotten(kind: 'mis' | 'ach', id: number, reset: string | number = COUNTS_FOREVER): boolean {
    return !!FourWarWgbyLogic.rwdHistory[claimPeriod(reset)]?.[`${kind}_${id}`];
  }

  /**
   * Whether the goals that all four servers reach together have ended. `serHistory` then has their final progress.
   */
  static checkEnd(): boolean {
    return !!FourWarWgbyLogic.serHistory[SHARED_GOALS]?.[SETTLED_AT];
  }

  /**
   * Progress of a goal that all four servers reach together; `goal` counts from 0. Such a goal asks for two kinds of
   * work; `which` selects one.
   */
  static getMissionVal(goal: number, which: 0 | 1): Progress[] {
    // "1,2;3,4;…": two types of work for each goal.
    const typesByGoal = TemplateReader.getGameConfig(Setting.SEASON_GOAL_TYPES).split(';');
    const type = Number(typesByGoal[goal]?.split(',')[which]);
    // How much of this work is needed. Consecutive settings, two for each goal.
    const amountSetting = (Setting.SEASON_GOALS + 2 * goal + which) as typeof Setting.SEASON_GOALS;
    const amount = TemplateReader.getGameConfig(amountSetting);

    const hasEnded = FourWarWgbyLogic.checkEnd();
    return FourWarWgbyLogic.getProc(type, amount, ALL_IN_TABLES, NO_TIME_SPAN, COUNTS_FOR_SEASON, hasEnded);
  }

  // Daily report

  /** Whether the server has sent a daily report. */
  static hasReport(): boolean {
    return !!FourWarWgbyLogic.analytics[ALL]?.[REPORT_LEADERS];
  }

  /** Computes the daily report from the latest data, unless that was done already. `CrossReport` shows it. */
  static reOrganizeReport(): void {
    const logic = FourWarWgbyLogic;
    if (logic.lastReportTime) return;
    const report = logic.analytics[ALL] ?? {};
    logic.lastDayRankDt = serversByPoints(report);
    logic.lastDayFirRank = leadersOf(report);
    logic.contriRankDt = contributorsOf(report);
    logic.lastReportTime = TimeUtil.curStimeStamp;
  }
}

/**
 * Adds the history in an update to the stored one. With `cover`, it replaces the stored one, which may be from the
 * previous season. Only what counts forever (`FOREVER`) is kept.
 */
function mergeHistory(stored: ValuesByPeriod, { history }: Update, cover: boolean): void {
  if (cover) for (const period of [SEASON, SHARED_GOALS]) delete stored[period];
  for (const [period, { his: values }] of Object.entries(history))
    Object.assign((stored[period] ??= newRecord() as Values), values);
}

/** Shows the rewards that the player has just claimed. */
function showClaims(claims: readonly string[]): void {
  for (const claim of claims) {
    const row = rowOfClaim(claim);
    if (row) showRewards(row.rewards);
    GameEventManager.event(GameEventType.FOURWAR_WGBY_GET_REWARDS);
  }
}

/** The table row with the reward of a claim: "ach_10101" for an achievement, "mis_3" for the third group of missions. */
function rowOfClaim(claim: string) {
  const [kind, id] = claim.split('_');
  if (kind === 'ach') return TemplateReader.getTemplateById(TemplateReader.CROSSS_ACHIEVE, id);
  // The reward of a group is in the row of its first mission, such as 301.
  const firstMission = Number(id) * 100 + 1;
  return TemplateReader.getTemplateArray(TemplateReader.CROSSS_MISSION).find(
    ({ missionid }) => missionid === firstMission,
  );
}
