import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import type { SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { BuyType, rewardCountOf } from './BuyType';
import type { Drawn } from './drawnReward';
import { completeRecord } from './drawRecord';
import { eventOf } from './openPools';
import { poolOfKind, BONUS_PER_TOKEN, TROOP_GIFTS } from './poolRules';
import { PubData } from './PubData';
import { SKIP_SHOW, type Draw } from './PubLogic';
import { PubTab } from './PubTab';
import { showList, showOneByOne, flyFromCentre } from './showDraw';

// Receives the replies to draws: stores the new state of the pool, and then shows the rewards. `recv` shows those of
// all pools except the common one, whose rewards are always shown in a list.

const { API } = Proto;

/** The draw whose reply is handled now. Undefined if the server sends rewards without a request. */
const answeredDraw = () => Requests.answered as Draw | undefined;

/** Receives the rewards of a draw from the common pool. */
export function recvHeroGetGenRecruitResp(reply: Reply<'ProtoHero_HeroGetGenRecruitReq'>): void {
  const data = PubData.current;
  data.jiuRecruitTime = num(reply.recruitRecoverTimestamp);
  data.m_nJiuUsedFreeValue = reply.recruitFreeTimes;
  data.m_mapRecruitTotalValue.set(PubTab.Normal, reply.recruitTotalTimes);
  const draw = answeredDraw();
  if (draw) uploadRecord(draw, reply.rewardInfo, []);
  showList(PubTab.Normal, draw?.buyType ?? BuyType.ONE, reply.rewardInfo, []);
  GameEventManager.event(GameEventType.PUB_UPDATE);
  GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  guideDone();
}

/** Receives the reward of a single draw, which may have been free: stores when the next free draw is possible. */
export function recvHeroGoldOneRecruitResp(reply: Reply<'ProtoHero_HeroGoldOneRecruitReq'>): void {
  const data = PubData.current;
  const tab = poolOfKind(reply.type);
  data.m_goldDayOneValue = reply.dayOneGoldRecruitTimes;
  if (tab === PubTab.Senior) data.m_mapRecruitFreeTime.set(tab, num(reply.oneGoldRecoverTimestamp));
  if (tab === PubTab.HERORECUIT) data.m_mapRecruitFreeTime.set(tab, num(reply.limitHeroRecoverTimestamp));
  recvGoldDraw(reply, BuyType.ONE);
}

export function recvHeroGoldTenRecruitResp(reply: Reply<'ProtoHero_HeroGoldTenRecruitReq'>): void {
  recvGoldDraw(reply, BuyType.TEN);
}

/** Stores how often the player has drawn from the pool, and shows the rewards. */
function recvGoldDraw(
  reply: Reply<'ProtoHero_HeroGoldTenRecruitReq'> | Reply<'ProtoHero_HeroGoldOneRecruitReq'>,
  buyType: BuyType,
): void {
  const tab = poolOfKind(reply.type);
  if (tab === undefined) return;
  const data = PubData.current;
  const totals = data.m_mapRecruitTotalValue;
  // The reply has a field for each pool.
  if (tab === PubTab.Senior) data.setSeniorTotal(reply.goldRecruitTotalTimes);
  if (tab === PubTab.HERORECUIT) totals.set(tab, reply.limitHeroRecruitTotalTimes);
  if (tab === PubTab.Army_Normal) totals.set(tab, reply.goldCommArmyRecruitTotalTimes);
  if (tab === PubTab.Army_Senior) totals.set(tab, reply.goldArmyRecruitTotalTimes);
  if (tab === PubTab.God) {
    totals.set(tab, reply.sjRecruitTimes);
    data.m_nGodLifelongValue = reply.sjRecruitTotalTimes;
  }
  data.recruitCount = num(reply.recruitCount);
  recv(tab, buyType, reply.rewardInfo, reply.extraRewardStr);
}

/** Receives the rewards of a draw from the cross-server pool. */
export function recvActivityRecruit(reply: Reply<'ProtoHero_HeroWgbyRecruitReq'>): void {
  PubData.current.recruitCount = num(reply.recruitCount);
  const event = eventOf(PubTab.CROSS_SERVER);
  if (event) event.mapOtherInfo.free = reply.time;
  GameEventManager.eventMsg(API.ProtoHero_HeroWgbyRecruitReq, reply);
  const draw = answeredDraw();
  recv(PubTab.CROSS_SERVER, draw?.buyType ?? BuyType.ONE, reply.rewardInfo, '');
}

/**
 * Shows the rewards of a draw one by one, or in a list if the player skips the animation. `extra` is a gift for every
 * hundredth draw, and is mostly empty.
 */
export function recv(tab: PubTab, buyType: number, reward: Drawn[], extra: string): void {
  const draw = answeredDraw();
  const giftForSpentItems = bonusOf(draw);
  const giftWithTroops = troopGiftOf(tab, buyType);
  const gifts = [giftForSpentItems, giftWithTroops, extra].filter(Boolean);
  if (giftForSpentItems) flyFromCentre(giftForSpentItems);
  if (draw) uploadRecord(draw, reward, gifts);
  const skipsAnimation = ComFunConfig.LoadLocalUserData(SKIP_SHOW);
  if (skipsAnimation) showList(tab, buyType, reward, gifts);
  else showOneByOne(tab, buyType, reward, gifts);
  GameEventManager.event(GameEventType.PUB_UPDATE);
}

/** Bonus for the items that were spent on a draw; empty for none. */
const bonusOf = (draw: Draw | undefined): string =>
  draw?.m_nBuyItemValue ? multipliedReward(BONUS_PER_TOKEN, draw.m_nBuyItemValue) : '';

/** Gift that comes with each troop type from a troop pool; empty for other pools. */
function troopGiftOf(tab: PubTab, buyType: number): string {
  const giftPerTroop = TROOP_GIFTS[tab];
  return giftPerTroop ? multipliedReward(giftPerTroop, rewardCountOf(buyType)) : '';
}

/** Reads a reward "type:id:count" from a setting, with `factor` times its count. */
function multipliedReward(setting: SettingId, factor: number): string {
  const [type, id, count] = TemplateReader.getGameConfig(setting).split(':').map(Number);
  return `${type}:${id}:${count * factor}`;
}

/** The open shop lets the bought items fly to the bag. If it is closed, a window shows them. */
export function recvBuyRecruitItem(reply: Reply<'ProtoHero_HeroBuyRecruitItemReq'>): void {
  const isShownByShop = GameEventManager.eventMsg(API.ProtoHero_HeroBuyRecruitItemReq, reply);
  if (!isShownByShop) showRewards(String(Requests.answered ?? ''));
}

/** Completes the analytics record of a draw and uploads it. */
function uploadRecord({ tab, record }: Draw, reward: Drawn[], gifts: string[]): void {
  const data = PubData.current;
  const total = tab === PubTab.God ? data.m_nGodLifelongValue : data.getRecruitTotalValue(tab);
  completeRecord(record, reward, gifts, total);
  data.Turnplate = record;
  ManageBasis.DataStatistics?.TurnplateUpload(record);
}
