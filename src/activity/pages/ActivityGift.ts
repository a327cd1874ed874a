import { ComFunConfig } from '../../core/ComFunConfig';
import { GameConfig } from '../../core/GameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { giftFor, type ActivityGiftItem, giftTabs, renewals, tabOf } from '../giftPacks';
import { drawOfferCard } from '../offerCard';
import { RESOURCE_SUBTYPES } from '../shops';
import { formerPriceOf } from '../stateButton';

const BOUGHT_OF_TEXT = 108116;
const RENEWED_IN_TEXT = 108592;
const FREE_PACK = 2;

/** Packs on several tabs. Some are free for players who have reached a goal. */
export class ActivityGift extends ActivityPage<'Activity/GiftPay'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1016;
  private tabs: ActivityGiftItem[][] = [];
  /** Number of the selected tab. Its index changes when tabs before it appear or disappear. */
  private tab = 0;

  constructor() {
    super('Activity/GiftPay');
    this.view.getChild('lst_item').on('clickitem', this, this.onClickTitleItem);
  }

  override onDisplay(record: ActivityParam): boolean {
    if (!record.isBack()) this.tab = 0;
    const isShown = super.onDisplay(record);
    if (isShown) this.eventSwitchTab(record);
    return isShown;
  }

  /** Shows the pack that helps with a missing resource, or the pack that `param` names. */
  private eventSwitchTab({ tab, param }: ActivityParam): void {
    const wanted = giftFor(this.tabs, RESOURCE_SUBTYPES[tab], String(param || ''));
    if (!wanted) return;
    this.choose(wanted.tab);
    this.draw(this.binding.activity!);
    this.view.getChild('lst_shop').scrollToView(wanted.at);
    this.setComFlicker(this.view.getChild('lst_shop').rowAt(wanted.at)!);
  }

  private onClickTitleItem(): void {
    this.choose(this.view.getChild('lst_item').selectedIndex);
    this.binding.update();
    this.view.getChild('lst_shop').scrollToView(0);
  }

  private choose(index: number): void {
    this.tab = tabOf(this.tabs[index][0].id);
  }

  refresh(activity: ActivityInfo): void {
    this.draw(activity);
  }

  private draw(activity: ActivityInfo): void {
    this.tabs = giftTabs(activity);
    const { view, tabs } = this;
    const list = view.getChild('lst_item');
    list.setRenderer(this, this.onRenderTitleItem);
    list.numItems = tabs.length;
    list.visible = !GameConfig.iosVerify;
    const index = tabs.findIndex(([{ id }]) => tabOf(id) === this.tab);
    // The selected tab disappears when its last pack is claimed.
    if (index < 0 && tabs.length) this.choose(0);
    list.selectedIndex = Math.max(index, 0);
    const gifts = tabs[list.selectedIndex] ?? [];
    const packs = view.getChild('lst_shop');
    packs.setRenderer(this, (index: number, item: UiOf<'Activity/offer_card'>) => {
      const { id, title, rewards, discounticon, ratio, rechargeid, state } = gifts[index];
      drawOfferCard(
        item,
        {
          id,
          title,
          rewards: LegionLogic.screenRewardByLegion(rewards),
          status: state.status,
          badge: discounticon ? ratio : '',
          before: priceBefore(gifts[index]),
          note: noteOf(gifts[index]),
        },
        rechargeid ? { product: rechargeid, ext: `${activity.activityId}_${id}` } : {},
        () => ActivityLogic.sendGetReward(activity.activityId, id),
      );
    });
    packs.numItems = gifts.length;
    view.getChild('com_empty').visible = !gifts.length;
  }

  private onRenderTitleItem(index: number, item: UiOf<'Activity/GiftPay.lst_item_item'>): void {
    const gifts = this.tabs[index];
    item.getChild('title').text = gifts[0].text_tab;
    item.showRedPoint(gifts.some(({ state }) => state.status === CLAIMABLE));
  }

  override tick(activity: ActivityInfo): void {
    super.tick(activity);
    const now = CharData.getCurServerTime();
    this.view.getChild('text_renewal').text = renewals(activity)
      .filter(([, time]) => time >= now)
      .map(([tab, time]) =>
        TemplateReader.getLanguageById2(RENEWED_IN_TEXT, tab, ComFunConfig.frameTime(Math.ceil(time - now))),
      )
      .join('\n');
  }
}

function noteOf({ text, paytype, limit, state }: ActivityGiftItem): string {
  const count =
    paytype === FREE_PACK
      ? ComFunConfig.frameColorCurrAndNeed(state.count, state.goal)
      : TemplateReader.getLanguageById2(BOUGHT_OF_TEXT, limit - state.left, limit);
  return text ? `${text}  ${count}` : count;
}

function priceBefore({ rechargeid, discount }: ActivityGiftItem): string {
  return rechargeid && Number(discount) > 0 ? formerPriceOf(rechargeid, Number(discount)) : '';
}
