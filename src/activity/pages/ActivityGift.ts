import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameConfig } from '../../core/GameConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { giftFor, type ActivityGiftItem, giftTabs, renewals, tabOf } from '../giftPacks';
import { drawOfferCard } from '../offerCard';
import { RESOURCE_SUBTYPES } from '../shops';
import { formerPriceOf } from '../productPrices';

const BOUGHT_OF_TEXT = 108116;
const RENEWED_IN_TEXT = 108592;
/** Value of the column `paytype` of packs that are free for players who have reached a goal. */
const FREE_PACK = 2;

type PackCard = UiOf<'Activity/GiftPay.lst_shop_item'>;

/**
 * Packs on several tabs. Some are free for players who have reached a goal. The second digit of a pack's id is the
 * number of its tab. A tab without packs is not shown, so the number of a tab is not its index.
 *
 * If the page was opened because the player lacks a resource, `eventSwitchTab` shows the pack that contains it.
 */
export class ActivityGift extends ActivityPage<'Activity/GiftPay'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1016;
  /** The packs of each tab. */
  private tabs: ActivityGiftItem[][] = [];
  /** Number of the selected tab. */
  private tabNumber = 0;

  constructor() {
    super('Activity/GiftPay');
    this.view.getChild('lst_item').on('clickitem', this, this.onClickTitleItem);
  }

  override onDisplay(record: ActivityParam): boolean {
    if (!record.isBack()) this.tabNumber = 0;
    const isShown = super.onDisplay(record);
    if (isShown) this.eventSwitchTab(record);
    return isShown;
  }

  /**
   * Shows the pack for which the page was opened, and lets it flicker. That is the pack with the resource that the player
   * lacks, whose id is in `record.tab`, or the pack that `record.param` names.
   */
  private eventSwitchTab({ tab: missingResource, param }: ActivityParam): void {
    const pack = giftFor(this.tabs, RESOURCE_SUBTYPES[missingResource], String(param || ''));
    if (!pack) return;
    this.openTab(pack.tabIndex);
    const packList = this.view.getChild('lst_shop');
    packList.scrollToView(pack.packIndex);
    this.setComFlicker(packList.rowAt(pack.packIndex)!);
  }

  /** Called when the page opens and after each change: draws the tabs, and the packs of the selected tab. */
  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const tabs = giftTabs(activity);
    this.tabs = tabs;
    const tabList = view.getChild('lst_item');
    tabList.setRenderer(this, this.onRenderTitleItem);
    tabList.numItems = tabs.length;
    // While an app store reviews the game, all packs are on one tab.
    tabList.visible = !GameConfig.iosVerify;
    // The selected tab disappears when its last pack is claimed: select the first tab.
    const selectedIndex = Math.max(
      tabs.findIndex((packsOfTab) => numberOf(packsOfTab) === this.tabNumber),
      0,
    );
    if (tabs.length) this.tabNumber = numberOf(tabs[selectedIndex]);
    tabList.selectedIndex = selectedIndex;

    const packs = tabs[selectedIndex] ?? [];
    const packList = view.getChild('lst_shop');
    packList.setRenderer(this, (index: number, item: PackCard) =>
      this.drawPack(item, packs[index], activity.activityId),
    );
    packList.numItems = packs.length;
    view.getChild('com_empty').visible = !packs.length;
  }

  private onRenderTitleItem(index: number, item: UiOf<'Activity/GiftPay.lst_item_item'>): void {
    const packs = this.tabs[index];
    item.getChild('title').text = packs[0].text_tab;
    item.showRedPoint(packs.some(({ state }) => state.status === CLAIMABLE));
  }

  /** Draws a pack. Packs without a product are free. */
  private drawPack(item: PackCard, pack: ActivityGiftItem, activityId: number): void {
    const { id, title, rewards, discounticon: hasBadge, ratio, rechargeid, icon, state } = pack;
    item.getChild('lod_icon').url = ResConfig.getActionGiftIcon(icon);
    drawOfferCard(
      item,
      {
        id,
        title,
        rewards: LegionLogic.screenRewardByLegion(rewards),
        status: state.status,
        badge: hasBadge ? ratio : '',
        before: priceBefore(pack),
        note: noteOf(pack),
      },
      rechargeid ? { product: rechargeid, ext: `${activityId}_${id}` } : {},
      () => sendGetReward(activityId, id),
    );
  }

  /** Updates the times at which the packs of some tabs can be bought again. */
  override tick(activity: ActivityInfo): void {
    super.tick(activity);
    const now = CharData.getCurServerTime();
    const lines = renewals(activity)
      .filter(([, time]) => time >= now)
      .map(([tabTitle, time]) =>
        TemplateReader.getLanguageById2(RENEWED_IN_TEXT, tabTitle, ComFunConfig.frameTime(Math.ceil(time - now))),
      );
    this.view.getChild('text_renewal').text = lines.join('\n');
  }

  private onClickTitleItem(): void {
    this.openTab(this.view.getChild('lst_item').selectedIndex);
    this.view.getChild('lst_shop').scrollToView(0);
  }

  private openTab(index: number): void {
    this.tabNumber = numberOf(this.tabs[index]);
    // Calls `refresh`.
    this.binding.refreshView();
  }
}

/** Number of the tab with these packs. */
const numberOf = ([firstPack]: readonly ActivityGiftItem[]): number => tabOf(firstPack.id);

/** The pack's own text, and the progress towards a free pack or the number of purchases. */
function noteOf({ text, paytype, limit, state }: ActivityGiftItem): string {
  const countText =
    paytype === FREE_PACK
      ? ComFunConfig.frameColorCurrAndNeed(state.count, state.goal)
      : TemplateReader.getLanguageById2(BOUGHT_OF_TEXT, limit - state.left, limit);
  return text ? `${text}  ${countText}` : countText;
}

/** Price before the discount; empty for packs without a discount. */
function priceBefore({ rechargeid, discount }: ActivityGiftItem): string {
  return rechargeid && Number(discount) > 0 ? formerPriceOf(rechargeid, Number(discount)) : '';
}
