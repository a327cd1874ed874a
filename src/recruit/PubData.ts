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
import { DRAW_COSTS, leftOfPeriod, leftOfSteps, optionalLevels } from './poolRules';
import { poolTables } from './poolTables';
import { PubTab } from './PubTab';

const SENIOR_HERO = 10;
const WISH_LEVEL = 701068;
const TROOP_PERIODS: Partial<Record<PubTab, Record<string, SettingId>>> = {
  [PubTab.Army_Normal]: { A: Setting.TROOPS_A_PERIOD, SS: Setting.TROOPS_SS_PERIOD },
  [PubTab.Army_Senior]: { S: Setting.SENIOR_TROOPS_S_PERIOD, SSS: Setting.SENIOR_TROOPS_SSS_PERIOD },
};
const BEST = 6;
const NEVER = 9999;

const setting = (id: SettingId) => TemplateReader.getGameConfig(id);

/**
 * The player's data in the tavern, where he recruits random heroes and troops (draws): numbers of draws, wishes and
 * levels.
 */
export class PubData {
  static current = new PubData();

  /** False until the server has sent the data. Until then no draw is free. */
  hasArrived = false;
  /** Heroes and troop types that the player has wished for, by pool and slot. */
  readonly m_mapWish = new Map<PubTab, number[]>();
  /** State of each wish, by pool and slot: 0 until the player has drawn the wished hero or troop type. */
  readonly m_mapWishState = new Map<PubTab, number[]>();
  readonly m_mapRecruitTotalValue = new Map<PubTab, number>();
  readonly m_mapRecruitFreeTime = new Map<PubTab, number>();
  m_aryOptionalHero: number[] = [];
  jiuRecruitTime = 0;
  m_nJiuUsedFreeValue = 0;
  recuitLv = 1;
  freeRecuLv = 0;
  paidRecuLv = 0;
  isLevelUp = false;
  isInitLevelMs = false;
  m_goldDayOneValue = 0;
  m_nGodLifelongValue = 0;
  recruitCount = 0;
  /** Data of the last draw for the analytics. */
  Turnplate: DrawRecord | null = null;

  get m_aryOptionalLv(): number[] {
    return optionalLevels(poolTables());
  }

  init(reply: Reply<'ProtoHero_HeroGetRecruitInfoReq'>): void {
    this.hasArrived = true;
    this.jiuRecruitTime = num(reply.recruitRecoverTimestamp);
    this.m_nJiuUsedFreeValue = reply.recruitFreeTimes;
    this.m_nGodLifelongValue = reply.sjRecruitTotalTimes;
    this.m_goldDayOneValue = reply.dayOneGoldRecruitTimes;
    this.setSeniorTotal(reply.goldRecruitTotalTimes);
    this.m_mapRecruitFreeTime
      .set(PubTab.Senior, num(reply.oneGoldRecoverTimestamp))
      .set(PubTab.HERORECUIT, num(reply.limitHeroRecoverTimestamp));
    this.m_mapRecruitTotalValue
      .set(PubTab.God, reply.sjRecruitTimes)
      .set(PubTab.HERORECUIT, reply.limitHeroRecruitTotalTimes)
      .set(PubTab.Army_Normal, reply.goldCommArmyRecruitTotalTimes)
      .set(PubTab.Army_Senior, reply.goldArmyRecruitTotalTimes)
      .set(PubTab.Normal, reply.recruitTotalTimes);
    this.m_aryOptionalHero = [...reply.sjInfo];
    GameEventManager.event(GameEventType.PUB_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /**
   * Sets the total of senior draws. When the total reaches `WELL_COMMENT_NEED_NUMBER`, the player is asked to rate the
   * game.
   */
  setSeniorTotal(total: number): void {
    const before = this.m_mapRecruitTotalValue.get(PubTab.Senior);
    const rating = ManageBasis.classes.ComWellComment;
    if (
      rating &&
      before !== undefined &&
      before < PubData.WELL_COMMENT_NEED_NUMBER &&
      total >= PubData.WELL_COMMENT_NEED_NUMBER
    )
      rating.SHOW_COMMON_WELL_COMMENT = 1;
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
    const held = CharData.getResValue(setting(DRAW_COSTS[tab][0]).split(':')[1]);
    return buyType === 0 && held ? 0 : Math.max(1 - this.m_goldDayOneValue, 0);
  }

  getWishLimitLv(): number {
    return Number(setting(WISH_LEVEL));
  }

  // Draws until a guaranteed reward

  getInevitableHeroValue(): number {
    return leftOfPeriod(this.getRecruitTotalValue(PubTab.Senior), SENIOR_HERO);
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
    return leftOfPeriod(activity.mapOtherInfo.value ?? 0, SENIOR_HERO);
  }

  getActivityInevitableHeroSSValue(activity: ActivityInfo): number {
    return leftOfSteps(activity.mapOtherInfo.value ?? 0, setting(Setting.SEASON_SS_STEPS));
  }

  getNeedValue(tab: PubTab, grade = 'A'): number {
    const period = TROOP_PERIODS[tab]?.[grade];
    return period ? leftOfPeriod(this.getRecruitTotalValue(tab), Number(setting(period))) : 0;
  }

  // Conditions for wishes and SSS heroes

  isWishOpen(tab: PubTab): boolean {
    if (tab === PubTab.God || tab >= PubTab.CROSS_SERVER) return true;
    return (this.m_mapRecruitTotalValue.get(PubTab.Senior) ?? -1) >= Number(splitList(setting(Setting.WISH_TOTALS))[0]);
  }

  isFeedSssOpen(): boolean {
    const first = TemplateReader.getTemplateArray(TemplateReader.PUBFEEDBACK).find(({ addsss }) => addsss > 0);
    return this.recuitLv >= (first?.id ?? NEVER);
  }

  getMinSssRecuitLv(): number {
    const levels = TemplateReader.getTemplateArray(TemplateReader.RateShow).flatMap(({ item, lv }) => {
      const [type, id] = item.split(':').map(Number);
      const best =
        type === GameDataConfig.COST_TYPE_HERO &&
        Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) === BEST;
      return best && lv ? [lv] : [];
    });
    return Math.min(NEVER, ...levels);
  }
}
