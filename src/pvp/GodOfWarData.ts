import { num } from '../core/num';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { CommonBattleTeamData } from '../hero/teams/CommonBattleTeamData';
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { gradeOf, isReached, MissionType, readTeams, TEAMS } from './godOfWarRules';

type MissionRow = RowOf<typeof TemplateReader.GOD_RANK_MISSION>;
export type GradeRow = RowOf<typeof TemplateReader.GOD_RANK>;
type SeasonRow = RowOf<typeof TemplateReader.RANK_AWARD>;

export enum MissionState {
  OPEN,
  READY,
  TAKEN,
}
export interface ContestMission {
  row: MissionRow;
  state: MissionState;
}

interface RankedFighter {
  icon: string;
  name: string;
  brief: string;
  score: number;
  playerUid: number;
}

export interface Enemy {
  playerUid: number;
  name: string;
  power: number;
  score: number;
  icon: string;
  infos: { power: number; info: Messages['ProtoClash.EmbattleHeroInfo'][] }[];
  showAnimation: boolean;
}

const SEASON_REWARD_TYPE = 22;
/** Sort key by state: missions to claim come first, claimed ones last. */
const STATE_ORDER = [1, 0, 2];

/** The player's data in the God of War contest: score, three teams, missions and current opponent. */
export class GodOfWarData {
  private static _inst: GodOfWarData | null = null;

  static get inst(): GodOfWarData {
    return (GodOfWarData._inst ??= new GodOfWarData());
  }

  /** 1 until the client has sent its first request for this data, then 0. */
  static IS_LOGIN_REQ = 1;
  /** The fights of a match are being shown: its window cannot be closed. */
  static IS_PLAY_BATTLE_ANI = false;

  datainit = false;
  /** The player has not opened the rewards since the login. */
  loginRedP = true;
  season = 1;
  selfScore = 1;
  /** Place in the ranking; 0 for none. */
  selfRank = 0;
  selfRatio = '';
  challengeTimes = 0;
  winTimes = 0;
  highScore = 0;
  /** The score that the player saw last. The main window shows how the score has changed since then. */
  integralChange = 0;
  /** End of the God of War contest's current season in server seconds; undefined until the server has sent it. */
  endTime: number | undefined;
  strHeroTeam = '';
  /** Uids of the heroes by team; -1 for an empty place. */
  MapHero: Record<number, { heros: number[] }> = {};
  rankInfo: RankedFighter[] = [];
  enemyInfo: Enemy | null = null;
  enemyPower3team = 0;
  aryMission_Day: ContestMission[] = [];
  aryMission_Grades: ContestMission[] = [];
  /** Tabs of the reward window on which something can be claimed. */
  aryRedRewards: number[] = [];

  receiveLogin(): void {}

  clearData(): void {
    GodOfWarData._inst = null;
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
  }

  init(reply: Reply<'ProtoClash_ClashGetBaseInfoReq'>): void {
    this.datainit = true;
    this.strHeroTeam = reply.embattle;
    this.MapHero = {};
    // A new season of the contest has begun: an opponent from the last season can no longer be fought.
    if (reply.season !== this.season) this.enemyInfo = null;
    this.season = reply.season;
    this.selfRatio = `${Math.ceil(Math.round(reply.ratio * 1e6) / 1e4)}%`;
    this.selfScore = reply.score;
    this.rankInfo = reply.infos.map((info) => ({ ...copyOf(info), playerUid: num(info.playerUid) }));
    this.selfRank = reply.rank;
    this.challengeTimes = reply.challengeTimes;
    this.winTimes = reply.winTimes;
    this.highScore = reply.highScore;
    this.integralChange = reply.integralChange;
    this.endTime = reply.nextRefreshTime;
    this.updateTeamHero();
    this.updateRewards(reply.map);
  }

  updateTeamHero(text = this.strHeroTeam): void {
    for (const [index, heros] of readTeams(text).entries()) this.MapHero[index] = { heros };
  }

  initEnemy(reply: Reply<'ProtoClash_ClashMatchPlayerReq'>): void {
    const infos = reply.infos.map(({ power, info }) => ({ power: num(power), info }));
    const { playerUid, power, name, score, icon, showAnimation } = reply;
    this.enemyInfo = { playerUid: num(playerUid), power: num(power), name, score, icon, infos, showAnimation };
    this.enemyPower3team = infos.reduce((sum, team) => sum + team.power, 0);
  }

  static isStart(): boolean {
    const { endTime } = GodOfWarData.inst;
    return endTime === undefined || endTime >= CharData.time;
  }

  /** `taken` holds the ids of claimed missions by mission type. */
  updateRewards(taken: Record<number, string>): void {
    const grades = TemplateReader.getTemplateArray(TemplateReader.GOD_RANK);
    const progress = { fought: this.challengeTimes, won: this.winTimes, highScore: this.highScore };
    const missions = (...types: MissionType[]): ContestMission[] =>
      types
        .flatMap((type) =>
          TemplateReader.getTemplateArray(TemplateReader.GOD_RANK_MISSION).filter((row) => row.type === type),
        )
        .map((row) => ({
          row,
          state: splitList(taken[row.type]).includes(String(row.id))
            ? MissionState.TAKEN
            : isReached(row, grades, progress)
              ? MissionState.READY
              : MissionState.OPEN,
        }))
        .sort((a, b) => STATE_ORDER[a.state] - STATE_ORDER[b.state]);
    this.aryMission_Day = missions(MissionType.WON, MissionType.FOUGHT);
    this.aryMission_Grades = missions(MissionType.GRADE);
    this.aryRedRewards = [this.aryMission_Day, this.aryMission_Grades].flatMap((list, tab) =>
      list.some(({ state }) => state === MissionState.READY) ? [tab] : [],
    );
  }

  get aryMission_Season(): SeasonRow[] {
    return TemplateReader.getRankAwardArr(SEASON_REWARD_TYPE) ?? [];
  }

  getselfPower(): number {
    return Object.values(this.MapHero).reduce(
      (sum, { heros }) => sum + HeroData.getTeamPower(heros.map(HeroData.getHeroByUid)),
      0,
    );
  }

  /** Whether each team in the team window has five heroes. `showsMessage` says so if not. */
  checkTeamNum(showsMessage = true): boolean {
    return CommonBattleTeamData.inst.checkTeamNum(showsMessage, TEAMS);
  }

  static getTemGrades(score = GodOfWarData.inst.selfScore): GradeRow {
    return gradeOf(TemplateReader.getTemplateArray(TemplateReader.GOD_RANK), score);
  }
}
