import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource } from '../../ui/widgets/costLine';
import { fillPrizes, fillRewards } from '../../ui/widgets/rewardStrip';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ActivityBinding } from '../ActivityBinding';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { rowsOf, tablesOf } from '../activityRows';
import { drawTrackStep } from '../rewardTrack';
import { drawSaleButton, showCostOn } from '../stateButton';
import { timeLeft } from '../timeLeft';
import { ActivityWarOrderLogic } from './ActivityWarOrderLogic';
import {
  type OrderProgress,
  type LevelRow,
  levelsGained,
  openAwards,
  rewardsBetween,
  TASKS_ORDER,
  termsOf,
  freeAward,
  paidAward,
  rowOfAward,
} from './warOrderRules';

const EXPERIENCE_TEXT = 108147;
const UNLOCK_FIRST_TEXT = 108142;
const OPENS_AT_TEXT = 108143;
const REWARDS_OF_TEXT = 108359;
const LEVELS_AT_ONCE_TEXT = 108161;
const HIGHEST_TEXT = 108511;
const BOUGHT_TEXT = 108178;
const NO_MORE_LEVELS_TEXT = 105234;
/** Value of `type` for goods that can be bought again each day. */
const PER_DAY = 1;
/** Value of `type` for levels with especially good rewards. */
const MILESTONE = 2;
/** States of the reward window after the order was bought, without and with extra levels. */
const UNLOCKED = 4;
const UNLOCKED_WITH_LEVELS = 5;

type GoodsItem = UiOf<'WarOrder/CrossWar_type2.lst_rew_item'>;

// Names of the offers in the view
const ORDER_ALONE = 'n1';
const ORDER_WITH_LEVELS = 'com_high';

/** Pages of the controller `c_state` in the shop. */
enum GoodsState {
  LEVEL_TOO_LOW,
  FOR_SALE,
  SOLD_OUT,
}

/** Parts of the board. Each value is the id of the text on its tab. */
export enum WarOrderPart {
  LEVELS = 108517,
  SHOP = 108518,
  OFFERS = 108519,
}

/** An offer in the shop of a war order. */
interface Goods {
  id: number;
  /** Level of the war order that the player needs. */
  warorderlv: number;
  price: string;
  /** How many times the offer can be bought. */
  time: number;
  type: number;
  rewards: string;
}

/** The contents of a war order: its levels, its shop if it has one, and the offers that unlock the paid rewards. */
export class WarOrderBoard {
  part = WarOrderPart.LEVELS;
  private cfgs: LevelRow[] = [];
  /** The progress that the board showed last; null if it has just been opened. */
  private lastProgress: OrderProgress | null = null;
  private parts: WarOrderPart[] = [];
  /** Index to which the list of levels was scrolled. The list scrolls again when another reward can be claimed. */
  private scrolledTo = -1;

  constructor(
    private readonly view: UiComponent<'WarOrder/TaskWarOrder'>,
    private readonly binding: ActivityBinding,
    openMission: () => void,
  ) {
    const tabs = view.getChild('lst_type');
    tabs.on('clickitem', this, () => this.showPart(this.parts[tabs.selectedIndex]));
    view.getChild('btn_add').onClick(this, () => this.claim(0));
    const top = view.getChild('com_top');
    top.getChild('btn_mission').onClick(this, openMission);
    top.getChild('btn_lv').onClick(this, this.openBuy);
    const track = view.getChild('com_track');
    track.getChild('btn_buy').onClick(this, this.openPre);
    track.getChild('lst_rewards').scrollPane?.on('scroll', this, this.updateRight);
  }

  /** Resets the board when it opens, so that older changes are not shown as news. */
  reset(part: WarOrderPart): void {
    this.lastProgress = null;
    this.part = part;
    this.scrolledTo = -1;
  }

  tick(activity: ActivityInfo): void {
    this.view.getChild('com_top').getChild('text_time').text = timeLeft(activity);
  }

  private showPart(part: WarOrderPart): void {
    this.part = part;
    this.binding.update();
  }

  /** Shows the offers, unless the player has bought the order. */
  private openPre(): void {
    if (!this.lastProgress?.isBuy) this.showPart(WarOrderPart.OFFERS);
  }

  private claim(awardId: number): void {
    ActivityWarOrderLogic.sendGetRwdReq(this.binding.m_activityId, awardId);
  }

  /** Shows what the player has unlocked since the last refresh. */
  private announceNews(activity: ActivityInfo, progress: OrderProgress): void {
    this.showNews(activity, progress);
    // Copied, because the activity adds new claims to the same array.
    this.lastProgress = { ...progress, records: [...progress.records] };
  }

  private drawClaimAllButton(canClaim: boolean): void {
    const button = this.view.getChild('btn_add');
    button.enabled = canClaim;
    button.showRedPoint(canClaim);
  }

  /** Shows what the player has just unlocked, and draws the selected part of the board. */
  refresh(activity: ActivityInfo): void {
    const { view } = this;
    this.cfgs = ActivityWarOrderLogic.levelRows(activity);
    const progress = ActivityWarOrderLogic.progressOf(activity);
    this.announceNews(activity, progress);
    const goods = goodsOf(activity);
    this.parts = partsOf({ hasShop: goods.length > 0, hasOrder: progress.isBuy });
    // The offers disappear when the player buys the order.
    if (!this.parts.includes(this.part)) this.part = WarOrderPart.LEVELS;
    view.setPage('c_sale', progress.isBuy);
    const canClaim = this.cfgs.some((row) => openAwards(row, progress).length);
    this.drawTabs(canClaim);
    this.drawClaimAllButton(canClaim);
    this.drawLevel(activity, progress.level);
    if (this.part === WarOrderPart.OFFERS) this.updatePart(activity, progress);
    else if (this.part === WarOrderPart.SHOP) this.updateRews(activity, goods, progress.level);
    else this.drawTrack(progress);
  }

  /** Draws a tab for each part of the board, and makes only the selected part visible. */
  private drawTabs(canClaim: boolean): void {
    const { view, part } = this;
    const tabs = view.getChild('lst_type');
    tabs.setRenderer(this, (index: number, item: UiOf<'WarOrder/TaskWarOrder.lst_type_item'>) => {
      // The value of a part is the id of its title.
      item.getChild('title').text = TemplateReader.getLanguageById(this.parts[index]);
      item.showRedPoint(this.parts[index] === WarOrderPart.LEVELS && canClaim);
    });
    tabs.numItems = this.parts.length;
    tabs.selectedIndex = this.parts.indexOf(part);
    view.getChild('com_track').visible = part === WarOrderPart.LEVELS;
    view.getChild('com_goods').visible = part === WarOrderPart.SHOP;
    view.getChild('com_offers').visible = part === WarOrderPart.OFFERS;
  }

  /** Shows the player's level, and his experience on the way to the next one. */
  private drawLevel({ mapOtherInfo: { exp = 0 } }: ActivityInfo, level: number): void {
    const top = this.view.getChild('com_top');
    const nextLevel = this.cfgs.find(({ warlv }) => warlv === level + 1);
    top.getChild('text_lv').text = String(level);
    const bar = top.getChild('bar_lv');
    // At the highest level, the bar is full.
    [bar.max, bar.value] = nextLevel ? [nextLevel.warexp, exp] : [1, 1];
    top.getChild('text_exp').text = nextLevel
      ? TemplateReader.getLanguageById(EXPERIENCE_TEXT, [exp, nextLevel.warexp])
      : TemplateReader.getLanguageById(Text.MAX);
  }

  /** Lists the levels, and scrolls to the first reward that can be claimed, otherwise to the player's level. */
  private drawTrack(progress: OrderProgress): void {
    const track = this.view.getChild('com_track');
    track.getChild('btn_buy').setPage('c_lock', !progress.isBuy);
    const list = track.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/track_column'>) =>
      this.updateRwds(item, this.cfgs[index], progress),
    );
    list.numItems = this.cfgs.length;
    const scrollTo = this.indexToShow(progress);
    if (scrollTo !== this.scrolledTo) list.scrollToView(scrollTo, false, true);
    this.scrolledTo = scrollTo;
    this.updateRight();
  }

  /** Index of the first level with a reward to claim, otherwise of the player's level. */
  private indexToShow(progress: OrderProgress): number {
    const firstClaimable = this.cfgs.findIndex((row) => openAwards(row, progress).length);
    if (firstClaimable >= 0) return firstClaimable;
    const ownLevel = this.cfgs.findLastIndex(({ warlv }) => warlv <= progress.level);
    return Math.max(ownLevel, 0);
  }

  /** Draws a level with its free and its paid rewards. */
  private updateRwds(item: UiOf<'Activity/track_column'>, row: LevelRow, progress: OrderProgress): void {
    const { records: claimedAwards, level, isBuy } = progress;
    const statusOf = (award: number, isUnlocked: boolean) => {
      if (claimedAwards.includes(award)) return CLAIMED;
      return isUnlocked && level >= row.warlv ? CLAIMABLE : WAITING;
    };
    const free = freeAward(row.id);
    const paid = paidAward(row.id);
    const explainLevel = () => prompt(TemplateReader.getLanguageById2(OPENS_AT_TEXT, row.warlv));
    drawTrackStep(item, {
      title: TemplateReader.getLanguageById2(Text.LEVEL_IN_FULL, row.warlv),
      free: row.freerewards,
      paid: row.payrewards,
      freeStatus: statusOf(free, true),
      paidStatus: statusOf(paid, isBuy),
      claimFree: () => this.claim(free),
      claimPaid: () => this.claim(paid),
      refuseFree: explainLevel,
      refusePaid: isBuy ? explainLevel : () => prompt(UNLOCK_FIRST_TEXT),
    });
  }

  /**
   * Shows the rewards of the next milestone to the right of the visible levels. Called when the player scrolls. Behind
   * the last milestone, shows that one.
   */
  private updateRight(): void {
    const track = this.view.getChild('com_track');
    const list = track.getChild('lst_rewards');
    const columnWidth = list.roomFor(1).width + list.columnGap;
    const rightEdge = (list.scrollPane?.posX ?? 0) + list.width;
    // A level counts as visible when the player sees at least half of it.
    const lastVisible = Math.floor((rightEdge - columnWidth / 2) / columnWidth);
    const milestones = this.cfgs.filter(({ type }) => type === MILESTONE);
    const next = milestones.find((row) => this.cfgs.indexOf(row) > lastVisible) ?? milestones.at(-1);
    const box = track.getChild('com_next');
    box.visible = !!next;
    if (next) this.drawMilestone(box, next);
  }

  private drawMilestone(box: UiComponent<'WarOrder/CrossWar_type1.com_next'>, row: LevelRow): void {
    const isClaimed = (award: number) => !!this.lastProgress?.records.includes(award);
    box.getChild('text_title2').text = TemplateReader.getLanguageById2(REWARDS_OF_TEXT, row.warlv);
    const freeReward = box.getChild('com_best');
    freeReward.visible = !!row.freerewards;
    if (row.freerewards) ComSlot.setComSlot(freeReward, row.freerewards).setReceive(isClaimed(freeAward(row.id)));
    fillPrizes(box.getChild('lst_rewardshow'), row.payrewards, isClaimed(paidAward(row.id)));
  }

  /** Lists the goods in the shop. Some can be bought only from a certain level of the war order. */
  private updateRews({ mapItem }: ActivityInfo, goods: readonly Goods[], level: number): void {
    const list = this.view.getChild('com_goods').getChild('lst_rew');
    list.setRenderer(this, (index: number, item: GoodsItem) => {
      const purchasesLeft = mapItem.get(goods[index].id)?.leftNum ?? 0;
      this.drawGoods(item, goods[index], goodsState(goods[index], purchasesLeft, level), purchasesLeft);
    });
    list.numItems = goods.length;
  }

  /** Draws an offer of the shop, with the number of purchases: "Today: 1/3". */
  private drawGoods(item: GoodsItem, offer: Goods, state: GoodsState, purchasesLeft: number): void {
    const { id, warorderlv: neededLevel, price, time: mostPurchases, type, rewards } = offer;
    item.name = `goods_${id}`;
    item.setPage('c_state', state);
    ComSlot.setComSlot(item.getChild('com_slot_item'), rewards);
    item.getChild('title').text = itemRow(Number(rewards.split(':')[1]))?.name ?? '';
    item.getChild('text_level').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, neededLevel);
    const purchases = mostPurchases - purchasesLeft;
    const purchasesText = type === PER_DAY ? Text.TODAY_OF : BOUGHT_TEXT;
    item.getChild('text_paytime').text = TemplateReader.getLanguageById2(purchasesText, purchases, mostPurchases);
    const button = item.getChild('btn_buy');
    button.enabled = state === GoodsState.FOR_SALE;
    showCostOn(button, price);
    button.offAll(this);
    button.onClick(this, this.doExchange, [offer]);
  }

  private doExchange({ id, rewards, price }: Goods): void {
    if (payOrSource(price)) ActivityLogic.sendGetReward(this.binding.m_activityId, id, rewards, price);
  }

  /** Draws the two offers that unlock the paid rewards: the order alone, and the order with extra levels. */
  private updatePart({ activityId, temActivityDefine: define }: ActivityInfo, { level }: OrderProgress): void {
    const { offers, levelsWithOrder } = termsOf(define.id);
    const [orderAlone, orderWithLevels] = offers;
    const extraLevels = levelsGained(this.cfgs, level, numberSetting(levelsWithOrder));
    const levelsText = extraLevels
      ? TemplateReader.getLanguageById2(LEVELS_AT_ONCE_TEXT, extraLevels)
      : TemplateReader.getLanguageById(HIGHEST_TEXT);
    const ext = String(activityId);
    this.drawOffer(ORDER_ALONE, { product: orderAlone, ext }, { levelsText: '', isForSale: true });
    // At the highest level, there are no extra levels to sell.
    this.drawOffer(ORDER_WITH_LEVELS, { product: orderWithLevels, ext }, { levelsText, isForSale: extraLevels > 0 });
  }

  /** Draws an offer that unlocks the paid rewards. */
  private drawOffer(
    name: typeof ORDER_ALONE | typeof ORDER_WITH_LEVELS,
    payment: { product: number; ext: string },
    { levelsText, isForSale }: { levelsText: string; isForSale: boolean },
  ): void {
    const offer = this.view.getChild('com_offers').getChild(name);
    offer.setPage('c_state', name === ORDER_WITH_LEVELS);
    fillRewards(offer.getChild('lst_rewardshow'), showcase(this.cfgs));
    offer.getChild('text_lv').text = levelsText;
    drawSaleButton(offer.getChild('btn_buy'), isForSale ? WAITING : CLAIMED, { ...payment, taken: Text.SOLD_OUT });
  }

  /** Opens the window that sells levels, unless the player has the highest level or has bought too many. */
  private openBuy(): void {
    const { activity, m_activityId: activityId } = this.binding;
    if (!activity) return;
    const { level = 0, buyLv: boughtLevels = 0 } = activity.mapOtherInfo;
    const levelsForSale = numberSetting(termsOf(activity.temActivityDefine.id).levelsForGold);
    if (ActivityWarOrderLogic.getMaxLv(activityId) <= level) prompt(HIGHEST_TEXT);
    else if (levelsForSale <= boughtLevels) prompt(NO_MORE_LEVELS_TEXT);
    else openPanel(PanelManageIdx.ACTIVITY_WARORDER_BUY, { tab: activityId });
  }

  /**
   * Shows the paid rewards when the player has just bought the order. A player without the order sees them as an
   * advertisement after he has claimed the free reward of certain levels.
   */
  private showNews({ activityId }: ActivityInfo, { level, isBuy, records }: OrderProgress): void {
    const { lastProgress } = this;
    if (!lastProgress) return;
    const hasJustBought = isBuy && !lastProgress.isBuy;
    if (hasJustBought) this.showUnlockedRewards(lastProgress.level, level);
    if (isBuy) return;
    const newAwards = records.filter((award) => !lastProgress.records.includes(award));
    if (this.isAnyAdvertising(newAwards.map(rowOfAward))) this.advertisePaidRewards(activityId);
  }

  /** Whether one of these rows is marked with `exhibition`: its free reward leads to the advertisement. */
  private isAnyAdvertising(rowIds: readonly number[]): boolean {
    return this.cfgs.some(({ id, exhibition }) => exhibition && rowIds.includes(id));
  }

  /** Shows the paid rewards as soon as the player has closed the window with the claimed reward. */
  private advertisePaidRewards(activityId: number): void {
    const showPaidRewards = () => void openPanel(PanelManageIdx.ACTIVITY_WARORDER_TIP, { tab: activityId });
    GameEventManager.once(GameEventType.COMMON_OBTAINITEM_ONHIDE, this.binding, showPaidRewards);
  }

  /** Shows the paid rewards that the player can claim because he has just bought the order. */
  private showUnlockedRewards(oldLevel: number, level: number): void {
    const paidRewards = this.cfgs.map((row) => ({ ...row, freerewards: '' }));
    const rewards = mergeDrop(splitList(rewardsBetween(paidRewards, 0, level, { withPaid: true })));
    const cState = level === oldLevel ? UNLOCKED : UNLOCKED_WITH_LEVELS;
    showRewards(rewards, { cState, param: `${oldLevel},${level}` });
  }
}

/** Parts of the board that are shown. The offers sell the order, so a player who has it does not see them. */
function partsOf({ hasShop, hasOrder }: { hasShop: boolean; hasOrder: boolean }): WarOrderPart[] {
  const parts = [WarOrderPart.LEVELS];
  if (hasShop) parts.push(WarOrderPart.SHOP);
  if (!hasOrder) parts.push(WarOrderPart.OFFERS);
  return parts;
}

function goodsState({ warorderlv: neededLevel }: Goods, purchasesLeft: number, level: number): GoodsState {
  if (level < neededLevel) return GoodsState.LEVEL_TOO_LOW;
  return purchasesLeft > 0 ? GoodsState.FOR_SALE : GoodsState.SOLD_OUT;
}

/** Goods in the shop of a war order. In the war order of the task window, the second table contains tasks instead. */
function goodsOf(activity: ActivityInfo): Goods[] {
  const table = tablesOf(activity)[1];
  return table && activity.temActivityDefine.id !== TASKS_ORDER ? rowsOf<Goods>(table) : [];
}

/** The paid rewards that the offers display, from the rows marked with `exhibition`. */
export function showcase(rows: readonly LevelRow[]): string {
  return mergeDrop(rows.filter(({ exhibition }) => exhibition).flatMap(({ payrewards }) => splitList(payrewards)));
}

/** Combines equal items, and sorts them by quality, the best first. An entry is "type:id:count". */
export function mergeDrop(entries: readonly string[]): string {
  const idOf = (entry: string) => Number(entry.split(':')[1]);
  const quality = (entry: string) => itemRow(idOf(entry))?.quality ?? 0;
  return ComFunConfig.combineAry(entries)
    .sort((a, b) => quality(b) - quality(a) || idOf(b) - idOf(a))
    .join(',');
}
