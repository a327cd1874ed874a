import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillPrizes } from '../../ui/widgets/rewardStrip';
import type { ActivityBinding } from '../ActivityBinding';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { drawTrackStep } from '../rewardTrack';
import { showNews } from './warOrderNews';
import { updatePart } from './warOrderOffers';
import { goodsOf, WarOrderShop } from './WarOrderShop';
import { timeLeft } from '../timeLeft';
import { ActivityWarOrderLogic } from './ActivityWarOrderLogic';
import { type OrderProgress, type LevelRow, openAwards, termsOf, freeAward, paidAward } from './warOrderRules';

const EXPERIENCE_TEXT = 108147;
const UNLOCK_FIRST_TEXT = 108142;
const OPENS_AT_TEXT = 108143;
const REWARDS_OF_TEXT = 108359;
const NO_MORE_LEVELS_TEXT = 105234;
/** Value of `type` for levels with especially good rewards. */
const MILESTONE = 2;

/** Parts of the board. Each value is the id of the text on its tab. */
export enum WarOrderPart {
  LEVELS = 108517,
  SHOP = 108518,
  OFFERS = 108519,
}

/**
 * A war order: levels that the player reaches by experience while the activity runs. Each level has a free reward, and
 * paid ones for players who have bought the order. The board has a tab for the levels, for the shop if the war order
 * has one, and for the offers that sell the order.
 *
 * `refresh` draws the selected tab. Before that, `showNews` compares the player's progress with the one that was shown
 * last, and shows what he has just unlocked.
 */
export class WarOrderBoard {
  part = WarOrderPart.LEVELS;
  /** The levels of the war order, the lowest first. */
  private cfgs: LevelRow[] = [];
  /** The progress that the board showed last; null if it has just been opened. */
  private lastProgress: OrderProgress | null = null;
  private parts: WarOrderPart[] = [];
  private readonly shop: WarOrderShop;
  /** Index to which the list of levels was scrolled. The list scrolls again when another reward can be claimed. */
  private scrolledTo = -1;

  constructor(
    private readonly view: UiComponent<'WarOrder/TaskWarOrder'>,
    private readonly binding: ActivityBinding,
    openMission: () => void,
  ) {
    this.shop = new WarOrderShop(view.getChild('com_goods'), binding);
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

  /** Shows what the player has just unlocked, and draws the selected part of the board. */
  refresh(activity: ActivityInfo): void {
    const { view, binding } = this;
    this.cfgs = ActivityWarOrderLogic.levelRows(activity);
    const progress = ActivityWarOrderLogic.progressOf(activity);
    if (this.lastProgress) showNews(binding, this.cfgs, this.lastProgress, progress);
    // Copied, because the activity adds new claims to the same array.
    this.lastProgress = { ...progress, records: [...progress.records] };

    const goods = goodsOf(activity);
    this.parts = partsOf({ hasShop: goods.length > 0, hasOrder: progress.isBuy });
    // The offers disappear when the player buys the order.
    if (!this.parts.includes(this.part)) this.part = WarOrderPart.LEVELS;
    view.setPage('c_sale', progress.isBuy);
    const canClaim = this.cfgs.some((row) => openAwards(row, progress).length);
    this.drawTabs(canClaim);
    const claimAllButton = view.getChild('btn_add');
    claimAllButton.enabled = canClaim;
    claimAllButton.showRedPoint(canClaim);

    this.drawLevel(activity, progress.level);
    if (this.part === WarOrderPart.OFFERS) updatePart(view.getChild('com_offers'), activity, this.cfgs, progress.level);
    else if (this.part === WarOrderPart.SHOP) this.shop.updateRews(activity, goods, progress.level);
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

    const firstClaimable = this.cfgs.findIndex((row) => openAwards(row, progress).length);
    const ownLevel = this.cfgs.findLastIndex(({ warlv }) => warlv <= progress.level);
    const scrollTo = firstClaimable >= 0 ? firstClaimable : Math.max(ownLevel, 0);
    if (scrollTo !== this.scrolledTo) list.scrollToView(scrollTo, false, true);
    this.scrolledTo = scrollTo;
    this.updateRight();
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
    if (!next) return;

    const isClaimed = (award: number) => !!this.lastProgress?.records.includes(award);
    box.getChild('text_title2').text = TemplateReader.getLanguageById2(REWARDS_OF_TEXT, next.warlv);
    const freeReward = box.getChild('com_best');
    freeReward.visible = !!next.freerewards;
    if (next.freerewards) ComSlot.setComSlot(freeReward, next.freerewards).setReceive(isClaimed(freeAward(next.id)));
    fillPrizes(box.getChild('lst_rewardshow'), next.payrewards, isClaimed(paidAward(next.id)));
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

  /** Opens the window that sells levels, unless the player has the highest level or has bought too many. */
  private openBuy(): void {
    const { activity, m_activityId: activityId } = this.binding;
    if (!activity) return;
    const { level = 0, buyLv: boughtLevels = 0 } = activity.mapOtherInfo;
    const levelsForSale = numberSetting(termsOf(activity.temActivityDefine.id).levelsForGold);
    if (ActivityWarOrderLogic.getMaxLv(activityId) <= level) prompt(Text.HIGHEST_WAR_LEVEL);
    else if (levelsForSale <= boughtLevels) prompt(NO_MORE_LEVELS_TEXT);
    else openPanel(PanelManageIdx.ACTIVITY_WARORDER_BUY, { tab: activityId });
  }

  private claim(awardId: number): void {
    ActivityWarOrderLogic.sendGetRwdReq(this.binding.m_activityId, awardId);
  }
}

/** Parts of the board that are shown. The offers sell the order, so a player who has it does not see them. */
function partsOf({ hasShop, hasOrder }: { hasShop: boolean; hasOrder: boolean }): WarOrderPart[] {
  const parts = [WarOrderPart.LEVELS];
  if (hasShop) parts.push(WarOrderPart.SHOP);
  if (!hasOrder) parts.push(WarOrderPart.OFFERS);
  return parts;
}
