import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import type { DrawRecord } from '../platform/QF_DataStatistics';
import type { Reply } from '../proto/Proto';
import { optionalLevels } from './poolEntries';
import { poolTables } from './poolTables';
import { PubTab } from './PubTab';

/** Occasion for which `ComWellComment` asks the player to rate the game: he has made many senior draws. */
const RATING_AFTER_DRAWS = 1;

/**
 * The player's data in the tavern, where he draws random heroes and troop types from pools (`PubTab`). `PubLogic`
 * requests the data after a login and whenever the tavern opens, and keeps them up to date after each draw.
 *
 * The recruit level rises with the number of draws. Each level has a free reward and one for gold.
 */
export class PubData {
  static current = new PubData();
  /** Number of senior draws after which the player is asked to rate the game. */
  static readonly WELL_COMMENT_NEED_NUMBER = 50;

  /** False until the server has sent the data. Until then no draw is free. */
  hasArrived = false;

  // Draws

  /** Number of draws that the player has made from each pool. */
  readonly m_mapRecruitTotalValue = new Map<PubTab, number>();
  /** Number of draws from the pool of the gods in all its events. */
  m_nGodLifelongValue = 0;
  /** Server time of the next free draw in the senior pool and in that of the limited hero. */
  readonly m_mapRecruitFreeTime = new Map<PubTab, number>();
  /** Server time of the next free draw from the common pool. */
  jiuRecruitTime = 0;
  /** Free draws from the common pool that the player has used today. */
  m_nJiuUsedFreeValue = 0;
  /** Number of items for senior draws that the player has bought today at the lower price: 0 or 1. */
  m_goldDayOneValue = 0;
  /** Data of the last draw for the analytics. */
  Turnplate: DrawRecord | null = null;

  // Wishes and choices

  /** Heroes and troop types that the player has wished for, by pool and slot. */
  readonly m_mapWish = new Map<PubTab, number[]>();
  /** State of each wish, by pool and slot: 0 until the player has drawn the wished hero or troop type. */
  readonly m_mapWishState = new Map<PubTab, number[]>();
  /** Heroes that the player has chosen permanently for the senior pool, in the order of his choices. */
  m_aryOptionalHero: number[] = [];

  // Recruit level

  recuitLv = 1;
  /** Number of draws that count towards the recruit level. */
  recruitCount = 0;
  /** Recruit level whose free reward the player has claimed last. */
  freeRecuLv = 0;
  /** Recruit level whose reward for gold the player has bought last. */
  paidRecuLv = 0;
  /** Whether the next recruit level to arrive is the first one after a login, and so no rise. */
  isInitLevelMs = false;
  /** Whether the recruit level has risen and the tavern has not shown the new level yet. */
  isLevelUp = false;

  /** Stores the state of all pools. */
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

  /** Stores the number of senior draws. The player is asked to rate the game when it reaches the goal. */
  setSeniorTotal(total: number): void {
    const goal = PubData.WELL_COMMENT_NEED_NUMBER;
    // Unknown after a login: the player may have reached the goal long ago.
    const previousTotal = this.m_mapRecruitTotalValue.get(PubTab.Senior);
    const hasReachedGoal = previousTotal !== undefined && previousTotal < goal && total >= goal;
    const rating = ManageBasis.classes.ComWellComment;
    if (rating && hasReachedGoal) rating.SHOW_COMMON_WELL_COMMENT = RATING_AFTER_DRAWS;
    this.m_mapRecruitTotalValue.set(PubTab.Senior, total);
  }

  getRecruitFreeTime(tab: PubTab): number {
    return this.m_mapRecruitFreeTime.get(tab) ?? 0;
  }

  getRecruitTotalValue(tab: PubTab): number {
    return this.m_mapRecruitTotalValue.get(tab) ?? 0;
  }

  /** Recruit levels at which the player chooses a hero permanently for the senior pool. */
  get m_aryOptionalLv(): number[] {
    return optionalLevels(poolTables());
  }
}
