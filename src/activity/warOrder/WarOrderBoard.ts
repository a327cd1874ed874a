import { WarOrderTrack } from './WarOrderTrack';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { ActivityBinding } from '../ActivityBinding';
import type { ActivityInfo } from '../ActivityInfo';
import { showNews } from './warOrderNews';
import { updatePart } from './warOrderOffers';
import { goodsOf, WarOrderShop } from './WarOrderShop';
import { timeLeft } from '../timeLeft';
import { ActivityWarOrderLogic } from './ActivityWarOrderLogic';
import { type OrderProgress, type LevelRow, openAwards, termsOf } from './warOrderRules';

const EXPERIENCE_TEXT = 108147;
const NO_MORE_LEVELS_TEXT = 105234;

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
  /** Table rows of the levels, the lowest first. */
  private cfgs: LevelRow[] = [];
  /** The progress that the board showed last; null if it has just been opened. */
  private lastProgress: OrderProgress | null = null;
  private parts: WarOrderPart[] = [];
  private readonly track: WarOrderTrack;
  private readonly shop: WarOrderShop;

  constructor(
    private readonly view: UiComponent<'WarOrder/TaskWarOrder'>,
    private readonly binding: ActivityBinding,
    openMission: () => void,
  ) {
    this.track = new WarOrderTrack(view.getChild('com_track'), (award) => this.claim(award));
    this.shop = new WarOrderShop(view.getChild('com_goods'), binding);
    const tabs = view.getChild('lst_type');
    tabs.on('clickitem', this, () => this.showPart(this.parts[tabs.selectedIndex]));
    view.getChild('btn_add').onClick(this, () => this.claim(0));
    const top = view.getChild('com_top');
    top.getChild('btn_mission').onClick(this, openMission);
    top.getChild('btn_lv').onClick(this, this.openBuy);
    view.getChild('com_track').getChild('btn_buy').onClick(this, this.openPre);
  }

  /** Resets the board when it opens, so that older changes are not shown as news. */
  reset(part: WarOrderPart): void {
    this.lastProgress = null;
    this.part = part;
    this.track.reset();
  }

  /**
   * Called when the board opens and after each change: shows what the player has just unlocked, and draws the selected
   * part of the board.
   */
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
    else this.track.drawTrack(this.cfgs, progress);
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

  /** Called every second. */
  tick(activity: ActivityInfo): void {
    this.view.getChild('com_top').getChild('text_time').text = timeLeft(activity);
  }

  private showPart(part: WarOrderPart): void {
    this.part = part;
    this.binding.refreshView();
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
