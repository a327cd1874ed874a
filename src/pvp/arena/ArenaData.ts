import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { num } from '../../core/num';
import { HeroData } from '../../hero/heroes/HeroData';
import type { Messages } from '../../generated/proto/messages';
import type { Reply } from '../../proto/Proto';
import { copyOf } from '../../proto/codec';
import { VipData } from '../../shop/vip/VipData';
import type { PeakReport, RankedPlayer } from './arenaRecords';
import { LAST_PLACE, UNRANKED } from './arenaRules';
import { arenaHeroes, type RefreshUser, refreshUser, vacantPlace } from './RefreshUser';

const SEEN_PEAK_REPORTS_KEY = 'arenaPeakReports';
/** Column of the VIP table with the most purchases of arena attempts in a day. */
export const ATTEMPTS_ALLOWED = 'buyArenaTimes';
const NO_PLACE_SIGN = '--';

const placeOrUnranked = (ranking: number) => ranking || UNRANKED;

/**
 * The player's place and stage (league) in the arena, his five opponents, and the rankings received so far.
 * `ArenaLogic` sends the requests, and stores the replies here.
 *
 * Places count from 1; a player without a place has `UNRANKED`. In the names here, "rank" means the place. In the
 * server's messages, `rank` is the stage, and `ranking` the place. Some functions are called through `inst`, others on
 * the class; all use the same data.
 */
export class ArenaData {
  private static _inst: ArenaData | null = null;

  static get inst(): ArenaData {
    return (ArenaData._inst ??= new ArenaData());
  }

  static readonly maxLengthRank = LAST_PLACE;

  // The player in his stage

  static stage = 1;
  /** His place, and the best place that he has had in this stage. */
  static Rank = UNRANKED;
  static BestRank = UNRANKED;
  /** How many places he has gained since he last saw the arena; below 0 if he has lost places. */
  static RankChange = 0;
  /** Number of defeats of his defence team that he has not seen yet. */
  static m_deFeat = 0;
  /** The defence team has lost since the server last sent his place and his opponents, so both may have changed. */
  static isOutdated = false;

  // Earlier places, with which windows compare the present ones

  /** `Rank` before the last update. After a promotion: his final place in the old stage. */
  static previewRank = UNRANKED;
  /**
   * `BestRank` when the last battle began. If that battle has made his best place good enough for the next stage, the
   * main window offers the promotion.
   */
  static lastRank = 0;

  // Windows for a single player, the rank shop and the reports

  /** The stage of the player whose team `ArenaLogic.SendSinglePlayer` has requested last. */
  static selectStageIdx = 1;
  /** Whether the rank shop can show a red dot. False as soon as the player has opened a shop since the login. */
  static showShopRed = true;
  /** The latest battles for the first places, by stage. */
  static battleDFReport = new Map<number, PeakReport[]>();

  private static opponents: RefreshUser[] = [];
  /** The players in the ranking by stage and place. */
  private static rankings = new Map<number, Map<number, RankedPlayer>>();

  receiveLogin(): void {}

  /** Forgets everything when the player logs out. */
  clearData(): void {
    ArenaData.Rank = UNRANKED;
    ArenaData.BestRank = UNRANKED;
    ArenaData.RankChange = 0;
    ArenaData.m_deFeat = 0;
    ArenaData.isOutdated = false;
    ArenaData.stage = 1;
    ArenaData.previewRank = UNRANKED;
    ArenaData.lastRank = 0;
    ArenaData.selectStageIdx = 1;
    ArenaData.showShopRed = true;
    ArenaData.battleDFReport = new Map();
    ArenaData.opponents = [];
    ArenaData.rankings = new Map();
  }

  // Storing what the server has sent

  /** Stores the player's place and stage, and his opponents. */
  init(reply: Reply<'ProtoCampaign_CampaignArenaInfoReq'>): void {
    const { ranking: place, highestHhistory: bestPlace, rankChange: placesGained, rank: stage } = reply;
    // After a promotion, `ArenaLayer` needs the player's final place in the old stage.
    ArenaData.previewRank = ArenaData.Rank;
    ArenaData.Rank = placeOrUnranked(place);
    ArenaData.BestRank = placeOrUnranked(bestPlace);
    ArenaData.RankChange = Number(placesGained) || 0;
    ArenaData.m_deFeat = reply.defeat;
    ArenaData.isOutdated = false;
    ArenaData.stage = stage || 1;
    this.initRefreshLst(reply.refreshUserList);
  }

  /** Stores the player's opponents. */
  initRefreshLst(list: Messages['ProtoCampaign.RefreshUser'][]): void {
    ArenaData.opponents = list.map(refreshUser);
  }

  /** Stores the player's new place after a victory. */
  initSelfRank(reply: Reply<'ProtoCampaign_CampaignRankingInfoReq'>): void {
    const { arenaRankUser: ownEntry, highestHhistory: bestPlace, rankChange: placesGained, rank: stage } = reply;
    ArenaData.Rank = placeOrUnranked(ownEntry?.ranking ?? 0);
    ArenaData.BestRank = placeOrUnranked(bestPlace);
    ArenaData.RankChange = Number(placesGained) || 0;
    ArenaData.stage = stage || ArenaData.stage;
    GameEventManager.event(GameEventType.ARENA_RANK_REFRESH);
  }

  /** Stores the new stage after a promotion. The player begins it without an earlier best place. */
  static refreshStageAndRank(reply: Reply<'ProtoCampaign_CampaignArenaUpgradeRankReq'>): void {
    const { rank: newStage, ranking: place } = reply;
    ArenaData.previewRank = ArenaData.Rank;
    ArenaData.stage = newStage;
    ArenaData.Rank = ArenaData.BestRank = placeOrUnranked(place);
    ArenaData.RankChange = ArenaData.lastRank = 0;
  }

  /** Stores the best players of a stage by their places. */
  static initRank(stage: number, list: Messages['ProtoCampaign.ArenaRankUser'][]): void {
    const places = list.map((user): [number, RankedPlayer] => [
      user.ranking,
      {
        id: num(user.playerUid),
        name: user.name,
        power: num(user.power),
        ranking: user.ranking,
        rank: user.ranking,
        headFrame: user.headFrame,
        level: user.level,
        heroInfo: arenaHeroes(user.heroInfo),
      },
    ]);
    ArenaData.rankings.set(stage, new Map(places));
  }

  /** Stores the latest battles for the first places of each stage. */
  initDFReport({ mapPeakWarReports }: Reply<'ProtoCampaign_CampaignPeakWarReportReq'>): void {
    ArenaData.battleDFReport = new Map(
      Object.entries(mapPeakWarReports).map(([stage, { peakWarReports }]) => [
        Number(stage),
        peakWarReports.map((report) => ({
          ...copyOf(report),
          attackHeroInfo: arenaHeroes(report.attackHeroInfo),
          defenseHeroInfo: arenaHeroes(report.defenseHeroInfo),
          attackPower: num(report.attackPower),
          defensePower: num(report.defensePower),
          battTime: num(report.battTime),
          attackRanking: num(report.attackRanking),
          defenseRanking: num(report.defenseRanking),
        })),
      ]),
    );
  }

  // Opponents and rankings

  /** The opponent with this index, from 0. */
  getRefreshList(index: number): RefreshUser {
    return (ArenaData.opponents[index] ??= vacantPlace());
  }

  /** The holder of a place. For a vacant place, an entry with `id` 0 that the ranking can show. */
  static getRankData(place: number, stage = ArenaData.stage): RankedPlayer {
    return (
      ArenaData.rankings.get(stage)?.get(place) ?? {
        id: 0,
        name: vacantPlace().name,
        power: 0,
        ranking: place,
        rank: place,
        headFrame: '',
        level: 0,
        heroInfo: [],
      }
    );
  }

  // Reports of the best players' battles

  /**
   * Index (from 0) of an arena stage with unseen reports: the player's own stage if it has some, otherwise the
   * first such stage. -1 if no stage has unseen reports.
   */
  static get DFReportRedPoint(): number {
    const lastSeenTime = Number(GameLocalStorage.getItem(SEEN_PEAK_REPORTS_KEY) ?? 0);
    const unseenPages = [...ArenaData.battleDFReport]
      .filter(([, reports]) => reports.some(({ battTime }) => battTime > lastSeenTime))
      .map(([stage]) => stage - 1);
    const ownPage = ArenaData.stage - 1;
    return unseenPages.includes(ownPage) ? ownPage : (unseenPages[0] ?? -1);
  }

  /** Marks all reports of the best players' battles as seen. */
  DFReportRedPointOk(): void {
    if (ArenaData.DFReportRedPoint < 0) return;
    const reports = [...ArenaData.battleDFReport.values()].flat();
    GameLocalStorage.setItem(SEEN_PEAK_REPORTS_KEY, Math.max(0, ...reports.map(({ battTime }) => battTime)));
  }

  // Texts, pictures and numbers for the windows

  static get isUnranked(): boolean {
    return ArenaData.Rank >= UNRANKED;
  }

  /** Text for a place; `NO_PLACE_SIGN` outside the ranking. */
  static transRank(place: number): string {
    return place > 0 && place <= LAST_PLACE ? String(place) : NO_PLACE_SIGN;
  }

  /** The same text. The victory window calls this function for the place that the player had before the battle. */
  static getIsBelongOhter(place: number): string {
    return ArenaData.transRank(place);
  }

  /** Whether no higher VIP level allows more purchases of attempts. */
  static getNowTimeHigh(): boolean {
    return VipData.getNextVipLv(ATTEMPTS_ALLOWED, VipData.getVipAnyTimes(ATTEMPTS_ALLOWED)) < 0;
  }

  /** Total power of a team. `team` has the ids of its heroes, and 0 for an empty place. */
  static getPowrByHeroArray(team: readonly number[]): number {
    return team.reduce((sum, id) => sum + ((id && HeroData.getHeroById(id)?.strength) || 0), 0);
  }

  /** Picture for the result of a battle: "true" if it was won. */
  static getImgSucorFail(winValid: string): string {
    return winValid === 'true' ? 'ui://Arena/img_won' : 'ui://Arena/img_lost';
  }
}
