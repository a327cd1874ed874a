import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { clearHeroPortrait } from '../core/heroPortrait';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiLabel } from '../engine/ui/UiLabel';
import type { UiButton } from '../engine/ui/UiButton';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { ColorGoldSwitchType } from '../player/ColorGoldSwitchType';
import { QF_Window } from '../ui/framework/QF_Window';
import { PackChoices, PackLayout } from '../ui/widgets/PackChoices';
import { CommonGiftDetailLogic } from './CommonGiftDetailLogic';
import { GiftShowcase, showGiftDetail, type GiftRow } from './GiftShowcase';
import { RechargeLogic } from './RechargeLogic';
import type { TriggerGiftItem, TriggerGiftItemID } from './TriggerGiftItem';
import { TriggerGiftLogic } from './TriggerGiftLogic';
import { fillGlowingSlots } from './glowingSlots';

const DEFAULT_GROUP_NAME = '优惠礼包';
/** Pages of the controller "c_tab". The column `c_tab` contains the page of a pack that is shown alone. */
enum Layout {
  REWARDS,
  REWARDS_ON_SECOND_BACKGROUND,
  SEVERAL_PACKS,
  REWARD_CHOICES,
}
const SECOND_BACKGROUND = 'act_pay_gift_bg2';
const BACKGROUNDS: Record<Layout, string> = {
  [Layout.REWARDS]: 'act_pay_gift_bg',
  [Layout.REWARDS_ON_SECOND_BACKGROUND]: SECOND_BACKGROUND,
  [Layout.SEVERAL_PACKS]: 'act_pay',
  [Layout.REWARD_CHOICES]: 'act_pay',
};
/** `type` with which the window of heroes and troop types opens at a troop type. */
const TROOP_TYPES = 1;
/** Value for `PackChoices`: the reward choices of a pack are drawn on a dark background. */
const DARK = 1;
/** Products for money. Some servers sell them for colour gold instead. */
const { ColorGoldSwitchType_DEFAULT: MONEY_PRODUCTS } = ColorGoldSwitchType;

type PackRow = UiOf<'PayGift/PayGift.lst_rewards2_item'>;

/**
 * Window with packs that are offered for a limited time, with a tab for each group. `update` shows the selected group: a list
 * of its packs, or the details of its only pack. In some packs the player chooses rewards before he pays. A purchase changes
 * nothing here; when the server confirms it, `TriggerGiftLogic` marks the pack as bought, and its event calls `update`.
 */
export class TriggerGift extends QF_Window<'PayGift/PayGift'> {
  /** Uid of the selected group. An index would not do, because it changes when groups appear or end. */
  private groupUid = 0;
  private readonly showcase = new GiftShowcase(this.view.getChild('com_show'));
  /** Reward choices of a pack that is shown alone. */
  private readonly choice = new PackChoices(PackLayout.MIDDLE, DARK);
  /** Reward choices of the packs in a list of several packs. */
  private readonly choices = new PackChoices(PackLayout.LEFT, DARK);

  constructor() {
    super('PayGift/PayGift');
    const { view } = this;
    view.getChild('lst_tab').setRenderer(this, this.drawTab);
    view.getChild('lst_tab').on('clickitem', this, this.openTab);
    view.getChild('lst_rewards2').setRenderer(this, this.drawPack);
    view.getChild('btn_close').onClick(this, this.flyAway);
    view
      .getChild('btn_jump')
      .onClick(this, () =>
        openPanel(PanelManageIdx.HERO_CAMP_UI, { type: TROOP_TYPES, selectID: this.shownGroup!.aryItem[0].row.spine }),
      );
  }

  /** Shows the group with index `record.tab`. Does not open during the tutorial, or if nothing is on offer. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    if (SysGameConfig.GUIDE_OPEN_INNOTIME) return false;
    TriggerGiftLogic.inst.updateList();
    const groups = TriggerGiftLogic.inst.m_aryItem;
    if (!groups.length) return false;
    super.onDisplay(record);
    this.showcase.chooseFeatured();
    this.groupUid = (groups[record?.tab ?? 0] ?? groups[0]).uid;
    this.update();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    GameEventManager.on(GameEventType.TRIGGER_GIFT_UPDATE, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.choice.redraw();
    this.choices.redraw();
  }

  private get shownGroup(): TriggerGiftItem | undefined {
    return TriggerGiftLogic.inst.m_aryItem.find(({ uid }) => uid === this.groupUid);
  }

  private tick(): void {
    const groupCount = TriggerGiftLogic.inst.m_aryItem.length;
    TriggerGiftLogic.inst.updateList();
    const hasGroupEnded = groupCount !== TriggerGiftLogic.inst.m_aryItem.length;
    if (hasGroupEnded) {
      this.update();
      GameEventManager.event(GameEventType.TRIGGER_GIFT_UPDATE);
    } else if (this.shownGroup) this.showTime(this.shownGroup);
  }

  private showTime(group: TriggerGiftItem): void {
    const left = ComFunConfig.frameTime(group.getRemainingTime());
    for (const name of ['text_time', 'text_time2', 'text_time4'] as const) this.view.getChild(name).text = left;
  }

  /** Shows the selected group or, if it has ended, the first one. Closes the window after the last group. */
  private update(): void {
    const groups = TriggerGiftLogic.inst.m_aryItem;
    const group = this.shownGroup ?? groups[0];
    if (!group) {
      this.closeInterfaceAndRestore();
      return;
    }
    this.groupUid = group.uid;
    TriggerGiftLogic.inst.openTriggerGift(group.uid);
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = groups.length;
    tabs.selectedIndex = groups.indexOf(group);
    tabs.scrollToView(tabs.selectedIndex);
    this.drawGroup(group);
    this.showTime(group);
  }

  private drawTab(index: number, tab: UiOf<'PayGift/PayGift.lst_tab_item'>): void {
    tab.getChild('title').text = nameOf(TriggerGiftLogic.inst.m_aryItem[index]);
    tab.setPage('c_style', index % 2);
  }

  private openTab(tab: UiComponent): void {
    const index = this.view.getChild('lst_tab').itemIndexOf(tab);
    this.groupUid = TriggerGiftLogic.inst.m_aryItem[index]?.uid ?? this.groupUid;
    this.update();
    for (const name of ['lst_rewards', 'lst_rewards2'] as const) this.view.getChild(name).scrollToView(0);
  }

  /** Shows a group: a list of its packs, or the details of its only pack. */
  private drawGroup(group: TriggerGiftItem): void {
    const { view } = this;
    const { aryItem: packs } = group;
    const [firstPack] = packs;
    const gift = firstPack.row;
    const { c_tab: layoutOfSinglePack, type_ui: bannerStyle } = gift;
    const layout: Layout = packs.length > 1 ? Layout.SEVERAL_PACKS : layoutOfSinglePack;
    const costsColourGold = CharData.isColorGoldSwitch(MONEY_PRODUCTS, gift.id);
    view.setPage('cState', bannerStyle);
    view.setPage('c_tab', layout);
    view.setPage('c_cost', costsColourGold);
    view.getChild('lod_bg').url = ResConfig.getActivityOpenBg(BACKGROUNDS[layout]);
    view.getChild('lod_bg2').url = ResConfig.getActivityOpenBg(SECOND_BACKGROUND);
    view.getChild('text_name').text = nameOf(group);
    this.showcase.show(gift);
    this.drawHero(gift);
    if (layout === Layout.SEVERAL_PACKS) view.getChild('lst_rewards2').numItems = packs.length;
    else this.drawSinglePack(firstPack, layout);
  }

  /** Shows the hero beside a gift, unless its pictures are in the showcase. */
  private drawHero(gift: GiftRow): void {
    const hero = this.view.getChild('lod_hero');
    hero.visible = false;
    const usesShowcase = !!gift.c_controller;
    if (!usesShowcase && gift.spine) ComFunConfig.createHeroSpineAni(hero, null, gift.spine);
    else clearHeroPortrait(hero);
  }

  /** Shows the text and the pictures above the rewards of a pack, and its discount. */
  private drawBanner(gift: TriggerGiftItemID['row']): void {
    const { view } = this;
    const hasPictures = !!gift.type_ui;
    // `zlup` is inserted into the text, for example as an amount of gold.
    view.getChild('text_banner').text = ComFunConfig.formate(gift.banner, gift.zlup);
    for (const name of ['text_discount', 'text_discount2'] as const) view.getChild(name).text = `${gift.discount}%`;
    view.getChild('lod_banner1').url = hasPictures ? ResConfig.getTriggerGift(gift.spine) : '';
    view.getChild('lod_banner2').url = hasPictures ? ResConfig.getTriggerGift(gift.banner_icon) : '';
  }

  /** Shows the banner, rewards and price of a pack that is not in a list. */
  private drawSinglePack(pack: TriggerGiftItemID, layout: Layout): void {
    const { view } = this;
    const gift = pack.row;
    this.drawBanner(gift);
    const hasChoices = layout === Layout.REWARD_CHOICES;
    const rewards = LegionLogic.screenRewardByLegion(gift.rewards);
    const choicePlace = view.getChild('com_choose');
    if (hasChoices) this.choice.showForSale(choicePlace, pack.uid, rewards);
    else fillGlowingSlots(view.getChild('lst_rewards'), rewards);
    view.getChild('text_oldpirce').text = gift.old_pirce;
    const packUid = String(pack.uid);
    // The payment names the pack and the rewards that the player has chosen when he taps the button.
    const orderText = () => (hasChoices ? this.choice.paymentText(choicePlace, packUid) : packUid);
    this.drawSale(pack, view.getChild('lbl_cost'), view.getChild('btn_buy'), orderText);
    const detailsButton = view.getChild('btn_add');
    detailsButton.visible = CommonGiftDetailLogic.inst.getInitData(gift.rewards).length > 0;
    detailsButton.offAll(this);
    detailsButton.onClick(this, () => showGiftDetail(gift.rewards));
  }

  /** Draws a pack in the list of a group. */
  private drawPack(index: number, item: PackRow): void {
    const pack = this.shownGroup!.aryItem[index];
    const { type1: title, discount, old_pirce: fullPrice, rewards } = pack.row;
    // `rewards` has the form "reward,reward|box,box". The player chooses a reward from each box.
    const hasChoices = !!rewards.split('|')[1];
    item.setPage('c_btn', pack.isBought);
    item.setPage('c_type', hasChoices);
    item.getChild('title').text = title;
    item.getChild('text_discounticon').text = `${discount}%`;
    item.getChild('text_price').text = fullPrice;
    if (hasChoices) this.drawChoices(pack, item);
    else fillGlowingSlots(item.getChild('lst_item'), LegionLogic.screenRewardByLegion(rewards));
    const packUid = String(pack.uid);
    // The payment names the pack and the rewards that the player has chosen when he taps the button.
    const orderText = () => (hasChoices ? this.choices.paymentText(item.getChild('com_chosse'), packUid) : packUid);
    this.drawSale(pack, item.getChild('lbl_cost'), item.getChild('btn_buy'), orderText);
  }

  /** Shows the rewards of a pack that the player has chosen or, before he buys the pack, can choose. */
  private drawChoices({ uid, row, isBought, extraItem }: TriggerGiftItemID, item: PackRow): void {
    const choicePlace = item.getChild('com_chosse');
    if (isBought) this.choices.showBought(choicePlace, row.rewards, extraItem);
    else this.choices.showForSale(choicePlace, uid, row.rewards);
  }

  /**
   * Draws the price and the button that buys the pack. `orderText` returns the text from which the server knows the pack
   * and the chosen rewards, or null if a choice is missing.
   */
  private drawSale(pack: TriggerGiftItemID, label: UiLabel, buyButton: UiButton, orderText: () => string | null): void {
    showPrice(pack, label, buyButton);
    buyButton.offAll(this);
    buyButton.onClick(this, () => this.buy(pack, orderText));
  }

  /** Starts the payment, unless the offer has ended or a choice is missing. The server confirms the purchase later. */
  private buy({ id, row }: TriggerGiftItemID, orderText: () => string | null): void {
    const hasTimeLeft = !!this.shownGroup?.getRemainingTime();
    const ext = hasTimeLeft ? orderText() : null;
    if (ext !== null) RechargeLogic.sendPlayerRechargeReq({ id: row.rechargeid, ext, payGiftId: id });
  }

  private flyAway(): void {
    const icon = ManageBasis.classes.FunctionIcon._inst?.getBtn('triggerGift') ?? null;
    if (icon) this.playHideAnim2(0, icon);
    else this.closeInterfaceAndRestore();
  }
}

const nameOf = (group: TriggerGiftItem) => group.plan?.tabname || DEFAULT_GROUP_NAME;

/** Shows the price on the button, and the price before the discount, such as "¥20", on the label. */
function showPrice({ row }: TriggerGiftItemID, label: UiLabel, button: UiButton): void {
  const product = TemplateReader.getTemplateById(TemplateReader.RECHARGE, row.rechargeid);
  button.title = `${product?.symbol ?? ''}${product?.num ?? ''}`;
  // On servers where players pay with colour gold, shows both prices in colour gold.
  const fullPrice = Number(/[\d.]+/.exec(row.old_pirce)?.[0] ?? 0);
  CharData.updateColorGoldLabel(MONEY_PRODUCTS, row.id, label, fullPrice);
  CharData.updateColorGoldButton(MONEY_PRODUCTS, row.id, button, product?.num);
}
