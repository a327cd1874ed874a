import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import {
  contributorsOf,
  leadersOf,
  REPORT_LEADERS,
  type Contributor,
  type Leader,
  type ServerDay,
  serversByPoints,
} from './dailyReport';
import { HISTORY, kindOf, periodOf, type Progress, progressOf, SCOPES, SEASON, SETTLED } from './seasonRules';

const { API } = Proto;
/** Numbers by their keys, for example progress by mission type. */
export type Values = Record<string, number>;
/** Values by their kind or period, see `kindOf` and `periodOf`. */
export type Kinds = Record<string, Values>;

/** Scopes of the data that this class keeps: progress of the player, and of all four servers together. */
const [OWN, , ALL] = SCOPES;
const ALL_SERVERS_SCOPE = 3;
/** Value of `time`: progress is not limited to some days of the season. */
const NO_TIME_SPAN = '';
/** Values of `reset`: whether progress and claims count forever or for one season. */
const COUNTS_FOREVER = '11';
const COUNTS_FOR_SEASON = '22';
/** Progress and history of one scope. */
type Update = Reply<'ProtoFourWar_FourWarWgbyReq'>['dts'][number];

/**
 * Creates an object without a prototype, so that a key from the server, such as "constructor", finds no inherited
 * member.
 */
const newRecord = <T>(): Record<string, T> => Object.create(null) as Record<string, T>;

/**
 * Progress in the missions of a season (contest of four servers), and the rewards that the player has claimed. The
 * server sends both after the login and after each change (`wgbyResp`); windows ask with `getProc` and `checkGotten`.
 *
 * Progress is stored by scope, kind and key: `analytics.own.season['10105_12']` is the number of monsters of level 12
 * that the player has defeated in this season. The scopes are "own", "server" and "all"; "all" also has the data of the
 * daily report (`dailyReport`). Claims are stored by period: `rwdHistory.season.mis_3`, or `ach_10101` for an
 * achievement.
 */
export class FourWarWgbyLogic {
  static readonly SCOPEARR = SCOPES;

  // What the server has sent

  /** Progress by scope, kind and key: the player's, his server's and that of all four servers. */
  static analytics = newRecord<Kinds>();
  /** Rewards that the player has claimed, for example "mis_3" or "ach_10101", by their period. */
  static rwdHistory = newRecord<Values>();
  /** Final progress in the shared goals of the four servers, after these were settled. */
  static serHistory = newRecord<Values>();

  // The daily report, which `reOrganizeReport` computes from `analytics.all`

  /** Time of the computation. 0 if new data has arrived since, so that the report must be computed again. */
  static lastReportTime = 0;
  /** The servers with their points, the best first. */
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

  /** Number of full teams that can be formed from all heroes in the game. */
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
      logic.storeProgress(update, cover);
      const { k: scope } = update;
      // How far all four servers together have come in goals that are over.
      if (scope === ALL) mergeHistory(logic.serHistory, update, cover);
      // The rewards that the player has claimed. Without `cover`, the update has only those of his last claim.
      if (scope === OWN) {
        mergeHistory(logic.rwdHistory, update, cover);
        if (!cover) showNewClaims(update);
      }
    }
    GameEventManager.eventMsg(API.ProtoFourWar_FourWarWgbyReq);
  }

  /** Stores the progress of one scope. With `cover` it replaces the stored progress. */
  private static storeProgress({ k: scope, records }: Update, cover: boolean): void {
    const { analytics } = FourWarWgbyLogic;
    if (cover || !analytics[scope]) analytics[scope] = newRecord();
    const progress = analytics[scope];
    for (const { tk: kind, k: key, v: value } of records) {
      (progress[kind] ??= newRecord())[key] = value;
      // The daily report must be computed again.
      if (kind === REPORT_LEADERS) FourWarWgbyLogic.lastReportTime = 0;
    }
  }

  /**
   * Progress of a mission or an achievement. The first five arguments are columns of its row. `type` and `target` say what
   * is counted, and `scope` whose progress: 1 the player's, 2 his server's, 3 that of all four servers. `time` or `reset`
   * says in which period. `fromHistory`: the final progress of a goal that all four servers have reached together.
   */
  static getProc(
    type: number,
    target: string | number,
    scope: number,
    time: string | number = NO_TIME_SPAN,
    reset: string | number = COUNTS_FOREVER,
    fromHistory = false,
  ): Progress[] {
    const { SCOPEARR, analytics, serHistory, maxTeam } = FourWarWgbyLogic;
    const valuesOfScope = analytics[SCOPEARR[scope - 1]];
    const values = fromHistory ? serHistory[HISTORY] : valuesOfScope?.[kindOf(time, reset)];
    return progressOf(type, target, (key) => values?.[key] ?? 0, maxTeam);
  }

  /** Claims the rewards of a group of missions ("mis") or of an achievement ("ach"). */
  static sendFourWarWgByGetRewardsReq(kind: 'mis' | 'ach', id: number): void {
    Requests.send(API.ProtoFourWar_FourWarWgbyReq, { type: kind, id }, { once: `${kind}_${id}` });
  }

  /** Whether the player has claimed the rewards of a group of missions ("mis") or of an achievement ("ach"). */
  static checkGotten(kind: 'mis' | 'ach', id: number, reset: string | number = COUNTS_FOREVER): boolean {
    return !!FourWarWgbyLogic.rwdHistory[periodOf(reset, 1)]?.[`${kind}_${id}`];
  }

  /**
   * Whether the missions that all four servers complete together have ended. `serHistory` then has their final
   * progress.
   */
  static checkEnd(): boolean {
    return !!FourWarWgbyLogic.serHistory[HISTORY]?.[SETTLED];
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
    return FourWarWgbyLogic.getProc(type, amount, ALL_SERVERS_SCOPE, NO_TIME_SPAN, COUNTS_FOR_SEASON, hasEnded);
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
function mergeHistory(stored: Kinds, { history }: Update, cover: boolean): void {
  if (cover) for (const period of [SEASON, HISTORY]) delete stored[period];
  for (const [period, { his: values }] of Object.entries(history))
    Object.assign((stored[period] ??= newRecord() as Values), values);
}

/** Shows the rewards that the player has just claimed. */
function showNewClaims({ history }: Update): void {
  for (const claim of Object.values(history).flatMap(({ his }) => Object.keys(his))) {
    const row = rowOfClaim(claim);
    if (row) showRewards(row.rewards);
    GameEventManager.event(GameEventType.FOURWAR_WGBY_GET_REWARDS);
  }
}

/** The row with the reward of a claim: "ach_10101" for an achievement, "mis_3" for the third group of missions. */
function rowOfClaim(claim: string) {
  const [kind, id] = claim.split('_');
  if (kind === 'ach') return TemplateReader.getTemplateById(TemplateReader.CROSSS_ACHIEVE, id);
  // The reward of a group is in the row of its first mission, such as 301.
  const firstMission = Number(id) * 100 + 1;
  return TemplateReader.getTemplateArray(TemplateReader.CROSSS_MISSION).find(
    ({ missionid }) => missionid === firstMission,
  );
}
