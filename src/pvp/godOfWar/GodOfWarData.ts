import { num } from '../../core/num';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CommonBattleTeamData } from '../../hero/teams/CommonBattleTeamData';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import type { Reply } from '../../proto/Proto';
import { copyOf } from '../../proto/codec';
import { gradeOf, MissionType, readTeams, TEAMS } from './godOfWarRules';
import { type ContestMission, MissionState, missionsOf } from './godOfWarMissions';

export type GradeRow = RowOf<typeof TemplateReader.GOD_RANK>;
type SeasonRow = RowOf<typeof TemplateReader.RANK_AWARD>;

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
/**
 * The player's data in the God of War contest. In a match, his three teams fight against those of an opponent whom the
 * server has found (`enemyInfo`). Victories raise his score, and the score his grade. Missions ask for matches or for a
 * grade.
 *
 * `GodOfWarLogic` sends the requests. `init` stores everything when the server has sent it; `updateTeamHero`,
 * `initEnemy` and `updateRewards` store single parts that have changed.
 */
export class GodOfWarData {
  private static _inst: GodOfWarData | null = null;

  static get inst(): GodOfWarData {
    return (GodOfWarData._inst ??= new GodOfWarData());
  }

  /** 1 until the client has sent its first request for this data, then 0. */
  static IS_LOGIN_REQ = 1;
  /** The fights of a match are being shown: its window cannot be closed. */
  static IS_PLAY_BATTLE_ANI = false;

  /** Whether the server has sent the player's data. */
  datainit = false;

  // The season

  season = 1;
  /** End of the God of War contest's current season in server seconds; undefined until the server has sent it. */
  endTime: number | undefined;
  /** The first players of the ranking. */
  rankInfo: RankedFighter[] = [];

  // The player's results

  selfScore = 1;
  /** The player's highest score in this season. The missions for grades count it. */
  highScore = 0;
  /** The score that the player saw last. The main window shows how the score has changed since then. */
  integralChange = 0;
  /** Place in the ranking; 0 for none. */
  selfRank = 0;
  /** Share of matches that the player has won in this season, such as "54%". */
  selfRatio = '';
  /** Matches fought and won today. The daily missions count them. */
  challengeTimes = 0;
  winTimes = 0;

  // The teams of the next match

  /** The player's three saved teams, as the server sends them (see `readTeams`). `MapHero` has the same teams. */
  strHeroTeam = '';
  /** Uids of the heroes by team; -1 for an empty place. */
  MapHero: Record<number, { heros: number[] }> = {};
  /** Opponent of the player's next match; null until the server has found one. */
  enemyInfo: Enemy | null = null;
  /** Power of the opponent's three teams together. */
  enemyPower3team = 0;

  // Missions and their rewards

  /** The player has not opened the rewards since the login. */
  loginRedP = true;
  /** Missions for matches that are fought or won. */
  aryMission_Day: ContestMission[] = [];
  /** Missions for reaching a grade. */
  aryMission_Grades: ContestMission[] = [];
  /** Tabs of the reward window on which something can be claimed. */
  aryRedRewards: number[] = [];

  receiveLogin(): void {}

  clearData(): void {
    GodOfWarData._inst = null;
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
  }

  /** Stores the player's results, teams and missions in the current season, and the ranking. */
  init(reply: Reply<'ProtoClash_ClashGetBaseInfoReq'>): void {
    this.datainit = true;
    this.strHeroTeam = reply.embattle;
    const isNewSeason = reply.season !== this.season;
    // An opponent from the last season can no longer be fought.
    if (isNewSeason) this.enemyInfo = null;
    this.season = reply.season;
    // Removes rounding errors: 100 * 0.07 is slightly above 7, and `ceil` would make it 8.
    const winPercent = Math.round(reply.ratio * 1e6) / 1e4;
    this.selfRatio = `${Math.ceil(winPercent)}%`;
    this.selfScore = reply.score;
    this.rankInfo = reply.infos.map((info) => ({ ...copyOf(info), playerUid: num(info.playerUid) }));
    this.selfRank = reply.rank;
    this.challengeTimes = reply.challengeTimes;
    this.winTimes = reply.winTimes;
    this.highScore = reply.highScore;
    this.integralChange = reply.integralChange;
    this.endTime = reply.nextRefreshTime;

    // Reads the teams from `strHeroTeam`.
    this.MapHero = {};
    this.updateTeamHero();
    const { map: claimedMissions } = reply;
    this.updateRewards(claimedMissions);
  }

  /** Reads the player's saved teams from `strHeroTeam`. */
  updateTeamHero(text = this.strHeroTeam): void {
    for (const [team, heros] of readTeams(text).entries()) this.MapHero[team] = { heros };
  }

  /** Stores the opponent whom the server has found for the player's next match, with his three teams. */
  initEnemy(reply: Reply<'ProtoClash_ClashMatchPlayerReq'>): void {
    const teams = reply.infos.map(({ power, info }) => ({ power: num(power), info }));
    const { playerUid, power, name, score, icon, showAnimation } = reply;
    this.enemyInfo = { playerUid: num(playerUid), power: num(power), name, score, icon, infos: teams, showAnimation };
    this.enemyPower3team = teams.reduce((sum, team) => sum + team.power, 0);
  }

  /** Whether the season is running. Also true while the server has not sent its end yet. */
  static isStart(): boolean {
    const { endTime: seasonEnd } = GodOfWarData.inst;
    return seasonEnd === undefined || seasonEnd >= CharData.time;
  }

  /**
   * Updates the missions and the red dots of the reward window. `claimedIds` are the missions whose rewards the player
   * has claimed, by mission type, as "1,2,…".
   */
  updateRewards(claimedIds: Record<number, string>): void {
    const progress = { fought: this.challengeTimes, won: this.winTimes, highScore: this.highScore };
    this.aryMission_Day = missionsOf([MissionType.WON, MissionType.FOUGHT], progress, claimedIds);
    this.aryMission_Grades = missionsOf([MissionType.GRADE], progress, claimedIds);
    const missionsByTab = [this.aryMission_Day, this.aryMission_Grades];
    const hasReward = (missions: ContestMission[]) => missions.some(({ state }) => state === MissionState.READY);
    this.aryRedRewards = missionsByTab.flatMap((missions, tab) => (hasReward(missions) ? [tab] : []));
  }

  /** The rewards for the places at the end of the season. */
  get aryMission_Season(): SeasonRow[] {
    return TemplateReader.getRankAwardArr(SEASON_REWARD_TYPE) ?? [];
  }

  /** Power of the player's three saved teams together. */
  getselfPower(): number {
    const teamPowers = Object.values(this.MapHero).map(({ heros }) =>
      HeroData.getTeamPower(heros.map(HeroData.getHeroByUid)),
    );
    return teamPowers.reduce((sum, power) => sum + power, 0);
  }

  /** Whether each team in the team window has five heroes. `showsMessage` says so if not. */
  checkTeamNum(showsMessage = true): boolean {
    return CommonBattleTeamData.inst.checkTeamNum(showsMessage, TEAMS);
  }

  /** The grade for a score, by default for the player's own. */
  static getTemGrades(score = GodOfWarData.inst.selfScore): GradeRow {
    return gradeOf(TemplateReader.getTemplateArray(TemplateReader.GOD_RANK), score);
  }
}
