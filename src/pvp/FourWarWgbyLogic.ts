import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { CrossServerLogic } from './CrossServerLogic';
import {
  HISTORY,
  kindOf,
  LAST_POINTS,
  periodOf,
  POINTS,
  type Progress,
  progressOf,
  SCOPES,
  SEASON,
  SETTLED,
} from './seasonRules';

const { API } = Proto;
type Values = Record<string, number>;
type Kinds = Record<string, Values>;

/** A server's points of today by category, its points of yesterday, and its place of yesterday. */
export interface ServerDay extends Values {
  sid: number;
}

export interface Leader {
  ranktype: number;
  playerUid: number;
  name: string;
  icon: string;
}

interface Contributor {
  playerUid: number;
  name: string;
  icon: string;
  val: number;
}

const [OWN, , ALL] = SCOPES;
const ALL_SERVERS_SCOPE = 3;
const HEROES_PER_TEAM = 5;

/**
 * Creates an object without a prototype, so that a key from the server, such as "constructor", finds no inherited
 * member.
 */
const newRecord = <T>(): Record<string, T> => Object.create(null) as Record<string, T>;

/**
 * Reads "uid_name_icon…". The name may contain "_" too, so `behind` says how many fields there are from the icon to the
 * end.
 */
function readPerson(key: string, behind: number): { playerUid: number; name: string; icon: string } {
  const fields = key.split('_');
  const end = fields.length - behind;
  return { playerUid: Number(fields[0]), name: fields.slice(1, end).join('_'), icon: fields[end] };
}

/**
 * Progress in the missions of a season (contest of four servers): the player's, his server's and that of all four
 * servers. Also the rewards that the player has claimed.
 */
export class FourWarWgbyLogic {
  static readonly SCOPEARR = SCOPES;
  static analytics = newRecord<Kinds>();
  static rwdHistory = newRecord<Values>();
  static serHistory = newRecord<Values>();
  /**
   * Time at which the daily report was last computed. 0 if new data has arrived since, so that the report must be
   * computed again.
   */
  static lastReportTime = 0;
  static lastDayRankDt: ServerDay[] = [];
  static lastDayFirRank: Leader[] = [];
  static contriRankDt: Contributor[] = [];
  private static maxTeams = -1;

  static receiveLogin(): void {}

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
      FourWarWgbyLogic.maxTeams = Math.floor(shown.length / HEROES_PER_TEAM);
    }
    return FourWarWgbyLogic.maxTeams;
  }

  static wgbyResp({ cover, dts }: Reply<'ProtoFourWar_FourWarWgbyReq'>): void {
    const logic = FourWarWgbyLogic;
    for (const { k: scope, records, history } of dts) {
      if (cover || !logic.analytics[scope]) logic.analytics[scope] = newRecord();
      for (const { tk, k, v } of records) {
        (logic.analytics[scope][tk] ??= newRecord())[k] = v;
        if (tk === 'dayrank') logic.lastReportTime = 0;
      }
      if (scope !== OWN && scope !== ALL) continue;
      const name = scope === OWN ? 'rwdHistory' : 'serHistory';
      // With `cover`, the reply replaces the claimed rewards of the season (contest of four servers): the stored ones
      // may be from the previous season. Claims that are allowed only once (`FOREVER`) remain.
      if (cover) for (const period of [SEASON, HISTORY]) delete logic[name][period];
      for (const [period, { his }] of Object.entries(history)) {
        Object.assign((logic[name][period] ??= newRecord() as Values), his);
        if (scope === OWN && !cover) for (const key of Object.keys(his)) logic.showClaimedRewards(key);
      }
    }
    GameEventManager.eventMsg(API.ProtoFourWar_FourWarWgbyReq);
  }

  private static showClaimedRewards(key: string): void {
    const [kind, id] = key.split('_');
    const row =
      kind === 'ach'
        ? TemplateReader.getTemplateById(TemplateReader.CROSSS_ACHIEVE, id)
        : TemplateReader.getTemplateArray(TemplateReader.CROSSS_MISSION).find(
            ({ missionid }) => missionid === Number(id) * 100 + 1,
          );
    if (row) showRewards(row.rewards);
    GameEventManager.event(GameEventType.FOURWAR_WGBY_GET_REWARDS);
  }

  static getProc(
    type: number,
    target: string | number,
    scope: number,
    time: string | number = '',
    reset: string | number = '11',
    fromHistory = false,
  ): Progress[] {
    const logic = FourWarWgbyLogic;
    const values = fromHistory
      ? logic.serHistory[HISTORY]
      : logic.analytics[logic.SCOPEARR[scope - 1]]?.[kindOf(time, reset)];
    return progressOf(type, target, (key) => values?.[key] ?? 0, logic.maxTeam);
  }

  /** Claims the rewards of a group of missions ("mis") or of an achievement ("ach"). */
  static sendFourWarWgByGetRewardsReq(kind: 'mis' | 'ach', id: number): void {
    Requests.send(API.ProtoFourWar_FourWarWgbyReq, { type: kind, id }, { once: `${kind}_${id}` });
  }

  static checkGotten(kind: 'mis' | 'ach', id: number, reset: string | number = '11'): boolean {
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
   * Progress of a mission that all four servers complete together. Such a mission has two goals; `which` selects one.
   */
  static getMissionVal(tab: number, which: 0 | 1): Progress[] {
    const type = TemplateReader.getGameConfig(Setting.SEASON_GOAL_TYPES).split(';')[tab]?.split(',')[which];
    const target = TemplateReader.getGameConfig(
      (Setting.SEASON_GOALS + 2 * tab + which) as typeof Setting.SEASON_GOALS,
    );
    return FourWarWgbyLogic.getProc(Number(type), target, ALL_SERVERS_SCOPE, '', '22', FourWarWgbyLogic.checkEnd());
  }

  static hasReport(): boolean {
    return !!FourWarWgbyLogic.analytics[ALL]?.dayrank;
  }

  static reOrganizeReport(): void {
    const logic = FourWarWgbyLogic;
    if (logic.lastReportTime) return;
    const totals = logic.analytics[ALL] ?? {};
    const days = Object.keys(CrossServerLogic.inst.mapServerInfo)
      .map(Number)
      .sort((a, b) => a - b)
      .map((sid): ServerDay => ({ [POINTS]: 0, [LAST_POINTS]: 0, ...totals[`s${sid}_ldrank`], sid }));
    days.sort((a, b) => b[LAST_POINTS] - a[LAST_POINTS]);
    days.forEach((day, i) => {
      if (day[LAST_POINTS] > 0) day.lastRank = i + 1;
    });
    logic.lastDayRankDt = days.sort((a, b) => b[POINTS] - a[POINTS]);
    const leaders = Object.entries(totals.dayrank ?? {});
    logic.lastDayFirRank = [...TemplateReader.getTemplateArray(TemplateReader.CROSSS_RANK)]
      .filter(({ mark, enable }) => !mark && enable === 1)
      .sort((a, b) => a.ranktype - b.ranktype)
      .map(({ ranktype }) => {
        const key = leaders.findLast(([, led]) => led === ranktype)?.[0];
        return { ranktype, ...(key ? readPerson(key, 2) : { playerUid: 0, name: '', icon: '' }) };
      });
    logic.contriRankDt = Object.entries(totals.contrirank ?? {})
      .map(([key, val]) => ({ ...readPerson(key, 1), val }))
      .sort((a, b) => b.val - a.val);
    logic.lastReportTime = TimeUtil.curStimeStamp;
  }
}
