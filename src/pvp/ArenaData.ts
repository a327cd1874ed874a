import { GameDataConfig } from '../core/GameDataConfig';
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
import type { ShopItemData } from '../shop/ShopItemData';
import { ShopLogic } from '../shop/ShopLogic';
import { VipData } from '../shop/VipData';
import { climbReward, isWareReached, LAST_PLACE, mayRise, stageLevel, UNRANKED } from './arenaRules';
import { type ArenaHero, arenaHeroes, type RefreshUser, refreshUser, vacantPlace } from './RefreshUser';

export enum ArenaShopKind {
  COINS = 1,
  RANKS = 2,
}

/** A place in the ranking of an arena stage (league); `id` is 0 when the place is vacant. */
interface RankedPlayer {
  id: number;
  name: string;
  power: number;
  ranking: number;
  rank: number;
  headFrame: string;
  level: number;
  heroInfo: ArenaHero[];
}

export interface PeakReport {
  attackName: string;
  defenseName: string;
  result: boolean;
  reportId: number;
  attackHeroInfo: ArenaHero[];
  defenseHeroInfo: ArenaHero[];
  attackPower: number;
  defensePower: number;
  /** Time of the battle, in milliseconds. */
  battTime: number;
  attackRanking: number;
  defenseRanking: number;
}

/** Daily rewards of arena stage (league) n have the type `DAILY_REWARDS + n` in the table `RANK_AWARD`. */
const DAILY_REWARDS = 200;
const SEEN_PEAK_REPORTS_KEY = 'arenaPeakReports';
/** Type of the purchase limit for arena attempts, for `VipData.getVipAnyTimes`. */
export const ATTEMPTS_ALLOWED = 6;
const NO_PLACE_SIGN = '--';

const placeOrUnranked = (ranking: number) => ranking || UNRANKED;

/** The player's place and stage (league) in the arena, his five opponents, and the rankings received so far. */
export class ArenaData {
  private static _inst: ArenaData | null = null;

  static get inst(): ArenaData {
    return (ArenaData._inst ??= new ArenaData());
  }

  static readonly maxLengthRank = LAST_PLACE;

  static Rank = UNRANKED;
  static BestRank = UNRANKED;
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
  static selectStageIdx = 1;
  /** Whether the rank shop can show a red dot. False as soon as the player has opened a shop since the login. */
  static showShopRed = true;
  static battleDFReport = new Map<number, PeakReport[]>();

  private static opponents: RefreshUser[] = [];
  private static rankings = new Map<number, Map<number, RankedPlayer>>();

  receiveLogin(): void {}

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

  init(reply: Reply<'ProtoCampaign_CampaignArenaInfoReq'>): void {
    ArenaData.previewRank = ArenaData.Rank;
    ArenaData.Rank = placeOrUnranked(reply.ranking);
    ArenaData.BestRank = placeOrUnranked(reply.highestHhistory);
    ArenaData.RankChange = Number(reply.rankChange) || 0;
    ArenaData.m_deFeat = reply.defeat;
    ArenaData.isOutdated = false;
    ArenaData.stage = reply.rank || 1;
    this.initRefreshLst(reply.refreshUserList);
  }

  initRefreshLst(list: Messages['ProtoCampaign.RefreshUser'][]): void {
    ArenaData.opponents = list.map(refreshUser);
  }

  initSelfRank({
    arenaRankUser,
    highestHhistory,
    rankChange,
    rank,
  }: Reply<'ProtoCampaign_CampaignRankingInfoReq'>): void {
    ArenaData.Rank = placeOrUnranked(arenaRankUser?.ranking ?? 0);
    ArenaData.BestRank = placeOrUnranked(highestHhistory);
    ArenaData.RankChange = Number(rankChange) || 0;
    ArenaData.stage = rank || ArenaData.stage;
    GameEventManager.event(GameEventType.ARENA_RANK_REFRESH);
  }

  static refreshStageAndRank({ rank, ranking }: Reply<'ProtoCampaign_CampaignArenaUpgradeRankReq'>): void {
    ArenaData.previewRank = ArenaData.Rank;
    ArenaData.stage = rank;
    ArenaData.Rank = ArenaData.BestRank = placeOrUnranked(ranking);
    ArenaData.RankChange = ArenaData.lastRank = 0;
  }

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

  getRefreshList(index: number): RefreshUser {
    return (ArenaData.opponents[index] ??= vacantPlace());
  }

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

  private static get lastPeakReportTime(): number {
    return Math.max(0, ...[...ArenaData.battleDFReport.values()].flat().map(({ battTime }) => battTime));
  }

  /**
   * Index (from 0) of an arena stage (league) with unseen reports: the player's own stage if it has some, otherwise the
   * first such stage. -1 if no stage has unseen reports.
   */
  static get DFReportRedPoint(): number {
    const seen = Number(GameLocalStorage.getItem(SEEN_PEAK_REPORTS_KEY) ?? 0);
    const pages = [...ArenaData.battleDFReport]
      .filter(([, reports]) => reports.some(({ battTime }) => battTime > seen))
      .map(([stage]) => stage - 1);
    const ownPage = ArenaData.stage - 1;
    return pages.includes(ownPage) ? ownPage : (pages[0] ?? -1);
  }

  DFReportRedPointOk(): void {
    if (ArenaData.DFReportRedPoint >= 0) GameLocalStorage.setItem(SEEN_PEAK_REPORTS_KEY, ArenaData.lastPeakReportTime);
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

  /** Gold for reaching the place `target`. Each place above the player's best one pays once. */
  static getReward(target: number): number {
    const { stage } = ArenaData;
    return climbReward(
      TemplateReader.getTemplateArray(TemplateReader.ARENAREWARD),
      stage,
      Math.min(ArenaData.BestRank, LAST_PLACE),
      target,
      ArenaData.isUnranked && stage > 1,
    );
  }

  private static dailyRow(place: number, stage: number) {
    return TemplateReader.getRankAwardArr(DAILY_REWARDS + stage)?.find(
      ({ rankMin, rankMax }) => rankMin <= place && place <= rankMax,
    );
  }

  /** Daily reward of a place, as [kind, item, amount]. */
  static getReardByRank(place: number, stage = ArenaData.stage): string[] {
    return (ArenaData.dailyRow(place, stage)?.reward || `3:${GameDataConfig.RESOURCE_ID_LONG_BI}:0`).split(':');
  }

  /** Places that the player must climb to reach the next better daily reward; 0 if he has the best one. */
  static getOwnDisRank(): number {
    const { Rank, stage } = ArenaData;
    const ownRow = ArenaData.dailyRow(Rank, stage);
    const better = (TemplateReader.getRankAwardArr(DAILY_REWARDS + stage) ?? [])
      .filter(({ rankMax }) => rankMax < (ownRow?.rankMin ?? Rank))
      .map(({ rankMax }) => rankMax);
    return better.length ? Math.min(Rank, LAST_PLACE + 1) - Math.max(...better) : 0;
  }

  /** The place that a player needs in his arena stage (league) to enter the next one. */
  static get risePlace(): number {
    return numberSetting(Setting.RISE_PLACE);
  }

  static riseLevel(stage: number): number {
    return stageLevel(TemplateReader.getGameConfig(Setting.RISE_LEVELS), stage);
  }

  static mayRiseTo(stage: number): boolean {
    const { stage: ownStage, BestRank: best } = ArenaData;
    const climber = { stage: ownStage, best, level: CharData.lv };
    return mayRise(climber, stage, TemplateReader.getGameConfig(Setting.RISE_LEVELS), ArenaData.risePlace);
  }

  /** Whether no higher VIP level allows more purchases of attempts. */
  static getNowTimeHigh(): boolean {
    return VipData.getNextVipLv('buyArenaTimes', VipData.getVipAnyTimes(ATTEMPTS_ALLOWED)) < 0;
  }

  static getPowrByHeroArray(team: readonly number[]): number {
    return team.reduce((sum, id) => sum + ((id && HeroData.getHeroById(id)?.strength) || 0), 0);
  }

  static getImgSucorFail(winValid: string): string {
    return winValid === 'true' ? 'ui://Arena/img_won' : 'ui://Arena/img_lost';
  }

  // Shops

  static getAllShop(shop: ArenaShopKind): ShopItemData[] {
    const type = shop === ArenaShopKind.COINS ? GameDataConfig.SHOP_TYPE_AREAN : GameDataConfig.SHOP_TYPE_ARENA_RANK;
    return ShopLogic.getShopData(type)?.aryItem ?? [];
  }

  static getStageShop(rows: readonly ShopItemData[], stage: number): ShopItemData[] {
    return rows.filter(({ temShop }) => temShop.tab === stage);
  }

  /** Number of the arena stage (league) whose tab is selected when the rank shop opens. */
  static getWitchShop(): number {
    return ArenaData.stage;
  }

  static isReached({ temShop }: ShopItemData): boolean {
    return isWareReached(temShop, ArenaData.stage, ArenaData.BestRank);
  }

  /**
   * Sorts goods: available ones first, then locked ones, then those already bought. Mode 1 returns only the available
   * ones.
   */
  static getPMShop(rows: readonly ShopItemData[], mode = 0): ShopItemData[] {
    const groups: ShopItemData[][] = [[], [], []];
    for (const ware of rows) {
      const isFresh = ware.historyTimes <= 0;
      groups[ArenaData.isReached(ware) ? (isFresh ? 0 : 2) : 1].push(ware);
    }
    if (mode === 1) return groups[0];
    return groups.flatMap((group) => group.sort((a, b) => a.shopId - b.shopId));
  }
}
