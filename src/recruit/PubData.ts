import type { ActivityInfo } from '../activity/ActivityInfo';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { Setting, type SettingId } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { DrawRecord } from '../platform/QF_DataStatistics';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { BuyType } from './BuyType';
import { DRAW_COSTS, leftOfPeriod, leftOfSteps, optionalLevels, UnitGrade } from './poolRules';
import { poolTables } from './poolTables';
import { PubTab } from './PubTab';

/** Occasion for which `ComWellComment` asks the player to rate the game: he has made many senior draws. */
const RATING_AFTER_DRAWS = 1;

/** Draws from one guaranteed hero of grade S to the next. */
const DRAWS_PER_S_HERO = 10;
const WISH_LEVEL = 701068;
/** Settings with the number of draws from one guaranteed troop type to the next, by pool and grade. */
const TROOP_PERIODS: Partial<Record<PubTab, Record<string, SettingId>>> = {
  [PubTab.Army_Normal]: { A: Setting.TROOPS_A_PERIOD, SS: Setting.TROOPS_SS_PERIOD },
  [PubTab.Army_Senior]: { S: Setting.SENIOR_TROOPS_S_PERIOD, SSS: Setting.SENIOR_TROOPS_SSS_PERIOD },
};
/** A recruit level that no player can reach. */
export const NO_LEVEL = 9999;

const setting = (id: SettingId) => TemplateReader.getGameConfig(id);

/**
 * The player's data in the tavern, where he recruits random heroes and troops (draws): numbers of draws, wishes and
 * levels. `init` receives them. The functions below answer how many draws are left until a good hero is certain, and
 * what the player can do by now.
 */
export class PubData {
  static current = new PubData();

  /** False until the server has sent the data. Until then no draw is free. */
  hasArrived = false;
  /** Heroes and troop types that the player has wished for, by pool and slot. */
  readonly m_mapWish = new Map<PubTab, number[]>();
  /** State of each wish, by pool and slot: 0 until the player has drawn the wished hero or troop type. */
  readonly m_mapWishState = new Map<PubTab, number[]>();
  /** Number of draws that the player has made from each pool. */
  readonly m_mapRecruitTotalValue = new Map<PubTab, number>();
  /** Server time of the next free draw in the senior pool and in that of the limited hero. */
  readonly m_mapRecruitFreeTime = new Map<PubTab, number>();
  /** Heroes that the player has chosen permanently for the senior pool, in the order of his choices. */
  m_aryOptionalHero: number[] = [];
  /** Server time of the next free draw from the common pool. */
  jiuRecruitTime = 0;
  /** Free draws from the common pool that the player has used today. */
  m_nJiuUsedFreeValue = 0;
  /** Recruit level, which rises with the number of draws. */
  recuitLv = 1;
  /** Recruit level whose free reward the player has claimed last. */
  freeRecuLv = 0;
  /** Recruit level whose reward for gold the player has bought last. */
  paidRecuLv = 0;
  /** Whether the recruit level has risen and the player has not seen it yet. */
  isLevelUp = false;
  /** Whether the next recruit level to arrive is the first one after a login, and so no rise. */
  isInitLevelMs = false;
  /** Number of items for senior draws that the player has bought today at the lower price: 0 or 1. */
  m_goldDayOneValue = 0;
  /** Number of draws from the pool of the gods in all its events. */
  m_nGodLifelongValue = 0;
  /** Number of draws that count towards the recruit level. */
  recruitCount = 0;
  /** Data of the last draw for the analytics. */
  Turnplate: DrawRecord | null = null;

  get m_aryOptionalLv(): number[] {
    return optionalLevels(poolTables());
  }

  /** Stores the state of all pools, which the client requests after a login and whenever the tavern opens. */
  init(reply: Reply<'ProtoHero_HeroGetRecruitInfoReq'>): void {
    const { recruitRecoverTimestamp: nextFreeCommonDraw, recruitFreeTimes: freeCommonDrawsUsed } = reply;
    const { goldRecruitTotalTimes: seniorDraws, dayOneGoldRecruitTimes: cheapItemsBoughtToday } = reply;
    const { sjRecruitTotalTimes: godDrawsInAllEvents, sjInfo: chosenHeroes } = reply;

    this.hasArrived = true;
    this.jiuRecruitTime = num(nextFreeCommonDraw);
    this.m_nJiuUsedFreeValue = freeCommonDrawsUsed;
    this.m_nGodLifelongValue = godDrawsInAllEvents;
    this.m_goldDayOneValue = cheapItemsBoughtToday;
    this.m_aryOptionalHero = [...chosenHeroes];

    this.setSeniorTotal(seniorDraws);
    this.m_mapRecruitFreeTime
      .set(PubTab.Senior, num(reply.oneGoldRecoverTimestamp))
      .set(PubTab.HERORECUIT, num(reply.limitHeroRecoverTimestamp));
    this.m_mapRecruitTotalValue
      .set(PubTab.God, reply.sjRecruitTimes)
      .set(PubTab.HERORECUIT, reply.limitHeroRecruitTotalTimes)
      .set(PubTab.Army_Normal, reply.goldCommArmyRecruitTotalTimes)
      .set(PubTab.Army_Senior, reply.goldArmyRecruitTotalTimes)
      .set(PubTab.Normal, reply.recruitTotalTimes);

    GameEventManager.event(GameEventType.PUB_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /**
   * Sets the total of senior draws. When the total reaches `WELL_COMMENT_NEED_NUMBER`, the player is asked to rate the
   * game.
   */
  setSeniorTotal(total: number): void {
    const goal = PubData.WELL_COMMENT_NEED_NUMBER;
    // Unknown after a login: the player may have reached the goal long ago.
    const previousTotal = this.m_mapRecruitTotalValue.get(PubTab.Senior);
    const hasReachedGoal = previousTotal !== undefined && previousTotal < goal && total >= goal;
    const rating = ManageBasis.classes.ComWellComment;
    if (rating && hasReachedGoal) rating.SHOW_COMMON_WELL_COMMENT = RATING_AFTER_DRAWS;
    this.m_mapRecruitTotalValue.set(PubTab.Senior, total);
  }

  static readonly WELL_COMMENT_NEED_NUMBER = 50;

  getRecruitFreeTime(tab: PubTab): number {
    return this.m_mapRecruitFreeTime.get(tab) ?? 0;
  }

  getRecruitTotalValue(tab: PubTab): number {
    return this.m_mapRecruitTotalValue.get(tab) ?? 0;
  }

  /**
   * Number of draws that still have the lower price of the day's first draw: 1 or 0. A single draw has the lower price
   * only if the player has no item for draws.
   */
  getSeniorOneDiscountValue(tab: PubTab, buyType = 0): number {
    if (tab !== PubTab.Senior) return 0;
    const [, item] = setting(DRAW_COSTS[tab][BuyType.ONE]).split(':');
    const ownedItems = CharData.getResValue(item);
    return buyType === BuyType.ONE && ownedItems ? 0 : Math.max(1 - this.m_goldDayOneValue, 0);
  }

  getWishLimitLv(): number {
    return Number(setting(WISH_LEVEL));
  }

  // Draws until a guaranteed reward

  getInevitableHeroValue(): number {
    return leftOfPeriod(this.getRecruitTotalValue(PubTab.Senior), DRAWS_PER_S_HERO);
  }

  getInevitableHeroSSValue(): number {
    return leftOfSteps(this.getRecruitTotalValue(PubTab.Senior), setting(Setting.SENIOR_SS_STEPS));
  }

  getInevitableHeroSSSValue(): number {
    return leftOfSteps(this.getRecruitTotalValue(PubTab.Senior), setting(Setting.SENIOR_SSS_STEPS));
  }

  getGodInevitableHeroValue(): number {
    return leftOfPeriod(this.getRecruitTotalValue(PubTab.God), Number(setting(Setting.GOD_SSS_PERIOD)) + 1);
  }

  getHerorecuitInevitableHeroValue(): number {
    return leftOfPeriod(this.getRecruitTotalValue(PubTab.HERORECUIT), Number(setting(Setting.LIMITED_SS_PERIOD)));
  }

  getHerorecuitInevitableSSSHeroValue(): number {
    return leftOfPeriod(this.getRecruitTotalValue(PubTab.HERORECUIT), Number(setting(Setting.LIMITED_SSS_PERIOD)));
  }

  getActivityInevitableHeroValue(activity: ActivityInfo): number {
    return leftOfPeriod(activity.mapOtherInfo.value ?? 0, DRAWS_PER_S_HERO);
  }

  getActivityInevitableHeroSSValue(activity: ActivityInfo): number {
    return leftOfSteps(activity.mapOtherInfo.value ?? 0, setting(Setting.SEASON_SS_STEPS));
  }

  getNeedValue(tab: PubTab, grade = 'A'): number {
    const period = TROOP_PERIODS[tab]?.[grade];
    return period ? leftOfPeriod(this.getRecruitTotalValue(tab), Number(setting(period))) : 0;
  }

  // Conditions for wishes and SSS heroes

  /** Whether the player can make wishes. In the senior pool, he can only do so after a number of draws. */
  isWishOpen(tab: PubTab): boolean {
    const isAlwaysOpen = tab === PubTab.God || tab >= PubTab.CROSS_SERVER;
    if (isAlwaysOpen) return true;
    const [drawsForFirstWish] = splitList(setting(Setting.WISH_TOTALS));
    return (this.m_mapRecruitTotalValue.get(PubTab.Senior) ?? -1) >= Number(drawsForFirstWish);
  }

  isFeedSssOpen(): boolean {
    const firstLevel = TemplateReader.getTemplateArray(TemplateReader.PUBFEEDBACK).find(({ addsss }) => addsss > 0);
    return this.recuitLv >= (firstLevel?.id ?? NO_LEVEL);
  }

  /** Lowest recruit level at which an SSS hero joins a pool; `NO_LEVEL` if none does. */
  getMinSssRecuitLv(): number {
    const levels = TemplateReader.getTemplateArray(TemplateReader.RateShow).flatMap(({ item, lv }) => {
      const [type, id] = item.split(':').map(Number);
      const isHero = type === GameDataConfig.COST_TYPE_HERO;
      const isSssHero =
        isHero && Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) === UnitGrade.SSS;
      return isSssHero && lv ? [lv] : [];
    });
    return Math.min(NO_LEVEL, ...levels);
  }
}
