import { Text } from '../../core/texts';
import { BattleType } from '../../core/BattleType';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { showRewards } from '../../ui/widgets/showRewards';
import { ChallengeTaskData } from '../challengeTasks/ChallengeTaskData';
import { isDuelOpen, ratedReward } from './duelRules';
import { ModeState } from '../ModeState';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { type Duel, levelIdsOf, opponentOf, type Ranked, readDuels, readRanking } from './duels';

const { API } = Proto;
const REFRESH_ALLOWANCE = 'dfCount';
const DFRankType = 41;
const FIGHT_ANYWAY_TEXT = 105469;

/**
 * The peak duels: single combat of heroes. Each day, four heroes have a duel. A hero has a ladder of levels, for
 * example with the ids 21 to 27, and an opponent for each. He can win once a day: the next level, or again one that he
 * has won before. Levels that he has won can also be swept (won without a fight). All stars of the day together decide
 * the daily reward.
 *
 * The player can pay for two things: a refresh selects other heroes for today's duels, and another rate changes the
 * amount of the daily reward.
 *
 * `recvDianFengInfo` stores today's duels, also after each victory and after a refresh.
 */
export class InstanceDFDJLogic {
  static dFData: Duel[] = [];
  /** Price in gold of the next refresh. */
  static costNum = 0;
  /** How often the player has used a refresh today. */
  static refreshTimes = 0;
  /** The daily reward has been claimed. */
  static GiftisHad = false;
  /** The daily reward: stars won today, the rate by which its amounts are multiplied, and the price of another rate. */
  static rewardInfo = { starTotalNum: 0, rate: 1, refreshCost: 0 };
  static rankInfo: Ranked[] = [];
  static selfInfo: { rank: number; starNum: number } | null = null;

  private static readonly state = new ModeState({
    functionId: FunctionManageIdx.INSTANCE_DFDJ,
    delay: DELAY_SEND_MSG.Instance_DFDJ,
    daily: true,
    request: () => Requests.send(API.ProtoDianFeng_DianFengGetInfoReq),
  });

  static receiveLogin(): void {
    InstanceDFDJLogic.state.receiveLogin();
  }

  /** Forgets everything when the player logs out. */
  static clearData(): void {
    InstanceDFDJLogic.state.clearData();
    InstanceDFDJLogic.dFData = [];
    InstanceDFDJLogic.costNum = 0;
    InstanceDFDJLogic.GiftisHad = false;
    InstanceDFDJLogic.refreshTimes = 0;
    InstanceDFDJLogic.rewardInfo = { starTotalNum: 0, rate: 1, refreshCost: 0 };
    InstanceDFDJLogic.rankInfo = [];
    InstanceDFDJLogic.selfInfo = null;
  }

  static sendInitMsg(): void {
    InstanceDFDJLogic.state.requestPending();
  }

  static sendDianFengGetInfo(): void {
    InstanceDFDJLogic.state.request();
  }

  static isOpen(): boolean {
    return isDuelOpen(CharData.time);
  }

  /** Stores today's duels. */
  static recvDianFengInfo(reply: Reply<'ProtoDianFeng_DianFengGetInfoReq'>): void {
    const self = InstanceDFDJLogic;
    self.costNum = reply.refreshCost;
    self.GiftisHad = !!reply.giftState;
    self.refreshTimes = reply.refreshTimes;
    self.dFData = readDuels(reply.infos);
    raiseUpdate();
  }

  static isShowRedPoint(): boolean {
    return (
      !!FunctionManage.inst.IsOpen(FunctionManageIdx.INSTANCE_DFDJ) &&
      (InstanceDFDJLogic.ChanllgeTimeLeft() ||
        InstanceDFDJLogic.costNum === 0 ||
        ChallengeTaskData.inst.isShowRedP(FunctionManageIdx.INSTANCE_DFDJ))
    );
  }

  // Fights

  /** Whether a hero of the player can still fight today. */
  static ChanllgeTimeLeft(): boolean {
    return InstanceDFDJLogic.dFData.some(({ heroId, state }) => !state && HeroData.getHeroById(heroId));
  }

  /** Index of a level among a hero's levels; -1 for none. */
  static getIdxById(heroId: number, level: number): number {
    return levelIdsOf(heroId).indexOf(level);
  }

  /** Starts a duel. Asks first if the opponent is at least twice as strong. */
  static fight(duel: Pick<Duel, 'heroId' | 'data'>, level: number): void {
    const hero = HeroData.getHeroById(duel.heroId);
    if (!hero) return;
    const start = () =>
      ManageBasis.classes.CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_FB_DFDJ, level, String(hero.uid));
    const hasChance = 2 * hero.strength > opponentOf(duel, level).power;
    if (hasChance) {
      start();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title: TemplateReader.getLanguageById(Text.WARNING),
      // The question closes if the hero has no duel any more.
      about: () => !!InstanceDFDJLogic.openDuel(duel.heroId),
      content: TemplateReader.getLanguageById(FIGHT_ANYWAY_TEXT),
      okHandler: Callback.of(null, start),
    });
  }

  /** Today's duel of a hero; undefined if he has won it, or if a refresh has selected other heroes. */
  static openDuel(id: number): Duel | undefined {
    return InstanceDFDJLogic.dFData.find(({ heroId, state }) => heroId === id && !state);
  }

  /** Data for the window of a duel. */
  static detailOf({ heroId: id, maxLevel, hadLevel, data }: Duel) {
    return {
      id,
      idx: InstanceDFDJLogic.getIdxById(id, maxLevel),
      hadIdx: InstanceDFDJLogic.getIdxById(id, hadLevel),
      data,
    };
  }

  static sendDianFengMopUp(heroDefId: number, instId: number): void {
    Requests.send(API.ProtoDianFeng_DianFengMopUpReq, { heroDefId, instId }, { once: true });
  }

  static recvDianFengMopUp({ itemInfos }: Reply<'ProtoDianFeng_DianFengMopUpReq'>): void {
    showRewards(itemInfos);
  }

  // The next duel, which the victory window offers after a duel

  static isNewBattle(): boolean {
    return !!InstanceDFDJLogic.nextDuel;
  }

  static getBattle(): void {
    const { nextDuel } = InstanceDFDJLogic;
    if (nextDuel) InstanceDFDJLogic.fight(nextDuel, nextDuel.maxLevel);
  }

  /** The first duel in which a hero can still win a new level today. */
  private static get nextDuel(): Duel | undefined {
    return InstanceDFDJLogic.dFData.find(({ heroId, state: hasWonToday, maxLevel: nextLevel, hadLevel: lastWon }) => {
      const hasNewLevel = nextLevel !== lastWon;
      return !hasWonToday && hasNewLevel && HeroData.getHeroById(heroId);
    });
  }

  // Refreshes: other heroes for today's duels

  /** How many refreshes the player has each day. */
  static DFAllTime(): number {
    const free =
      TemplateReader.getTemplateById(TemplateReader.FB_LIST, FunctionManageIdx.INSTANCE_DFDJ)?.restTimes ?? 0;
    return VipData.getVipAnyTimes(REFRESH_ALLOWANCE) + free;
  }

  /** How many refreshes he has left today. */
  static DFLeftTime(): number {
    return Math.max(0, InstanceDFDJLogic.DFAllTime() - InstanceDFDJLogic.refreshTimes);
  }

  /** The next VIP level that allows more refreshes; -1 if there is none. */
  static getNextAddLevel(): number {
    return VipData.getNextVipLv(REFRESH_ALLOWANCE, VipData.getVipAnyTimes(REFRESH_ALLOWANCE));
  }

  /** Requests a refresh. The new duels arrive in `recvDianFengInfo`. */
  static sendGetDianFengReFresh(): void {
    Requests.send(API.ProtoDianFeng_DianFengRefreshReq, {}, { once: true, freeAtFirst: true });
  }

  // Daily reward

  /** Requests the daily reward. If `open` is true, its window opens when the reply arrives. */
  static sendDianFengReward(open = false): void {
    Requests.send(API.ProtoDianFeng_DianFengTodayAwardInfoReq, {}, { context: open });
  }

  /** Stores the daily reward. Opens its window if the player has asked for it. */
  static recvDianFengReward({
    starTotalNum,
    rate,
    refreshCost,
  }: Reply<'ProtoDianFeng_DianFengTodayAwardInfoReq'>): void {
    InstanceDFDJLogic.rewardInfo = { starTotalNum, rate, refreshCost };
    raiseUpdate();
    const opensWindow = Requests.answered === true;
    if (opensWindow) openPanel(PanelManageIdx.INSTANCE_DFREWARDS, InstanceDFDJLogic.rewardRecord);
  }

  /** Data for the window with the daily reward. The stars won today choose the row with its amounts. */
  static get rewardRecord() {
    const { rewardInfo, GiftisHad: isHadGift } = InstanceDFDJLogic;
    const rowsByStars = TemplateReader.getTemplateArray(TemplateReader.FB_DIANFENG_REWARDS);
    return {
      ...rewardInfo,
      isHadGift,
      isStill: InstanceDFDJLogic.ChanllgeTimeLeft(),
      maxPer: numberSetting(Setting.DFREWARD_PER),
      ItemData: rowsByStars[Math.min(rewardInfo.starTotalNum, rowsByStars.length - 1)]?.InstStr ?? '',
      RefreshHandler: Callback.of(null, InstanceDFDJLogic.sendGetDianFengRateFresh, [], false),
      GetRewardHandler: Callback.of(null, InstanceDFDJLogic.sendgetDianFengAeward),
      messageID: MessageBoxID.DF_TODAY_REWARD,
    };
  }

  /** Buys another rate for the daily reward. */
  static sendGetDianFengRateFresh(): void {
    Requests.send(API.ProtoDianFeng_DianFengRateRefreshReq, {}, { once: true, freeAtFirst: true });
  }

  static recvGetDianFengRateFresh(): void {
    GameEventManager.eventMsg(API.ProtoDianFeng_DianFengRateRefreshReq, InstanceDFDJLogic.rewardRecord);
  }

  /** Claims the daily reward. */
  static sendgetDianFengAeward(): void {
    Requests.send(API.ProtoDianFeng_DianFengDarwTodayAwardReq, {}, { once: true });
  }

  static recvGetDianFengAeward({ giftState }: Reply<'ProtoDianFeng_DianFengDarwTodayAwardReq'>): void {
    const { ItemData, rate } = InstanceDFDJLogic.rewardRecord;
    InstanceDFDJLogic.GiftisHad = !!giftState;
    showRewards(ratedReward(ItemData, rate));
    raiseUpdate();
  }

  // Ranking

  static getRewardByIdX(rank: number): string {
    return TemplateReader.getRankAward(DFRankType, rank);
  }

  static sendDianFengRank(): void {
    Requests.send(API.ProtoDianFeng_DianFengRankInfoReq);
  }

  /** Stores the ranking by the stars won this week. The player has no own place before his first victory. */
  static recvDianFengRank(reply: Reply<'ProtoDianFeng_DianFengRankInfoReq'>): void {
    InstanceDFDJLogic.rankInfo = readRanking(reply.infos);
    InstanceDFDJLogic.selfInfo = reply.selfInfo ?? null;
    GameEventManager.eventMsg(API.ProtoDianFeng_DianFengRankInfoReq, reply);
  }
}

/** Redraws the windows of the peak duels and the red dots. */
function raiseUpdate(): void {
  GameEventManager.event(GameEventType.INSTANCE_DFDJ_REDPOINT);
  GameEventManager.event(GameEventType.RED_DOT_UPDATE);
}
