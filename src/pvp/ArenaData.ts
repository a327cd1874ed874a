import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { VipData } from '../shop/VipData';
import type { PeakReport, RankedPlayer } from './arenaRecords';
import { LAST_PLACE, mayRise, stageLevel, UNRANKED } from './arenaRules';
import { arenaHeroes, type RefreshUser, refreshUser, vacantPlace } from './RefreshUser';

const SEEN_PEAK_REPORTS_KEY = 'arenaPeakReports';
/** Column of the VIP table with the most purchases of arena attempts in a day. */
export const ATTEMPTS_ALLOWED = 'buyArenaTimes';
const NO_PLACE_SIGN = '--';

const placeOrUnranked = (ranking: number) => ranking || UNRANKED;

/**
 * The player's place and stage (league) in the arena, his five opponents, and the rankings received so far.
 * `ArenaLogic` sends the requests, and stores the replies here. A player without a place has the place `UNRANKED`.
 */
export class ArenaData {
  private static _inst: ArenaData | null = null;

  static get inst(): ArenaData {
    return (ArenaData._inst ??= new ArenaData());
  }

  static readonly maxLengthRank = LAST_PLACE;

  static Rank = UNRANKED;
  static BestRank = UNRANKED;
  /** How many places the player has gained since he last saw the arena; below 0 if he has lost places. */
  static RankChange = 0;
  /** Number of defeats of the player's defence team that he has not seen yet. */
  static m_deFeat = 0;
  /**
   * The defence team has lost since the server last sent the player's place and his opponents, so both may have
   * changed.
   */
  static isOutdated = false;
  static stage = 1;
  /** The player's place before the last update. After a promotion: his final place in the old stage (league). */
  static previewRank = UNRANKED;
  /**
   * `BestRank` when the last battle began. The main window compares it with `BestRank` now: if that battle has made the
   * player's place good enough for the next stage (league), the window offers that stage.
   */
  static lastRank = 0;
  /** The stage (league) of the player whose team `ArenaLogic.SendSinglePlayer` has requested last. */
  static selectStageIdx = 1;
  /** Whether the rank shop can show a red dot. False as soon as the player has opened a shop since the login. */
  static showShopRed = true;
  /** The latest battles for the first places, by stage (league). */
  static battleDFReport = new Map<number, PeakReport[]>();

  private static opponents: RefreshUser[] = [];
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

  // Data from the server

  /** Takes over the arena's state: the player's place and stage, and his opponents. */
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

  /** Replaces the player's opponents. */
  initRefreshLst(list: Messages['ProtoCampaign.RefreshUser'][]): void {
    ArenaData.opponents = list.map(refreshUser);
  }

  /** Takes over the player's new place after a victory. */
  initSelfRank(reply: Reply<'ProtoCampaign_CampaignRankingInfoReq'>): void {
    const { arenaRankUser: ownEntry, highestHhistory: bestPlace, rankChange: placesGained, rank: stage } = reply;
    ArenaData.Rank = placeOrUnranked(ownEntry?.ranking ?? 0);
    ArenaData.BestRank = placeOrUnranked(bestPlace);
    ArenaData.RankChange = Number(placesGained) || 0;
    ArenaData.stage = stage || ArenaData.stage;
    GameEventManager.event(GameEventType.ARENA_RANK_REFRESH);
  }

  /** Called after a promotion. The player begins the new stage (league) without a best place. */
  static refreshStageAndRank(reply: Reply<'ProtoCampaign_CampaignArenaUpgradeRankReq'>): void {
    const { rank: newStage, ranking: place } = reply;
    ArenaData.previewRank = ArenaData.Rank;
    ArenaData.stage = newStage;
    ArenaData.Rank = ArenaData.BestRank = placeOrUnranked(place);
    ArenaData.RankChange = ArenaData.lastRank = 0;
  }

  /** Stores the best players of a stage (league) by their places. */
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

  /** Stores the latest battles for the first places of each stage (league). */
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
   * Index (from 0) of an arena stage (league) with unseen reports: the player's own stage if it has some, otherwise the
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

  // Places and rewards

  static get isUnranked(): boolean {
    return ArenaData.Rank >= UNRANKED;
  }

  /** Text for a place; `NO_PLACE_SIGN` outside the ranking. */
  static transRank(place: number): string {
    return place > 0 && place <= LAST_PLACE ? String(place) : NO_PLACE_SIGN;
  }

  /** Text for the place that the player had before a battle. */
  static getIsBelongOhter(place: number): string {
    return ArenaData.transRank(place);
  }

  /** The place that a player needs in his arena stage (league) to enter the next one. */
  static get risePlace(): number {
    return numberSetting(Setting.RISE_PLACE);
  }

  /** Player level that he needs to enter an arena stage (league). */
  static riseLevel(stage: number): number {
    return stageLevel(TemplateReader.getGameConfig(Setting.RISE_LEVELS), stage);
  }

  /**
   * Whether the player can enter an arena stage (league) now: the one after his own, with a good enough place and
   * level.
   */
  static mayRiseTo(stage: number): boolean {
    const { stage: ownStage, BestRank: best } = ArenaData;
    const climber = { stage: ownStage, best, level: CharData.lv };
    return mayRise(climber, stage, TemplateReader.getGameConfig(Setting.RISE_LEVELS), ArenaData.risePlace);
  }

  /** Whether no higher VIP level allows more purchases of attempts. */
  static getNowTimeHigh(): boolean {
    return VipData.getNextVipLv(ATTEMPTS_ALLOWED, VipData.getVipAnyTimes(ATTEMPTS_ALLOWED)) < 0;
  }

  /** Total power of a team. `team` has the ids of its heroes, and 0 for an empty place. */
  static getPowrByHeroArray(team: readonly number[]): number {
    return team.reduce((sum, id) => sum + ((id && HeroData.getHeroById(id)?.strength) || 0), 0);
  }

  static getImgSucorFail(winValid: string): string {
    return winValid === 'true' ? 'ui://Arena/img_won' : 'ui://Arena/img_lost';
  }
}
