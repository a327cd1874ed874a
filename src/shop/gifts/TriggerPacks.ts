import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiLabel } from '../../engine/ui/UiLabel';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { PackChoices, PackLayout } from '../../ui/widgets/PackChoices';
import { CommonGiftDetailLogic } from './CommonGiftDetailLogic';
import { showGiftDetail } from './giftDetails';
import { fillGlowingSlots } from './glowingSlots';
import { RechargeLogic } from '../recharge/RechargeLogic';
import type { TriggerGiftItem, TriggerGiftItemID } from './TriggerGiftItem';

/** Value for `PackChoices`: the reward choices of a pack are drawn on a dark background. */
const DARK = 1;
/** Products for money. Some servers sell them for colour gold instead. */
const { ColorGoldSwitchType_DEFAULT: MONEY_PRODUCTS } = ColorGoldSwitchType;

type PackRow = UiOf<'PayGift/PayGift.lst_rewards2_item'>;

/**
 * Draws the packs of the window `TriggerGift`, and sells them. A pack has fixed rewards, and in some packs the player
 * chooses further rewards before he pays.
 */
export class TriggerPacks {
  /** Reward choices of a pack that is shown alone. */
  private readonly choice = new PackChoices(PackLayout.MIDDLE, DARK);
  /** Reward choices of the packs in a list of several packs. */
  private readonly choices = new PackChoices(PackLayout.LEFT, DARK);

  constructor(
    private readonly view: UiOf<'PayGift/PayGift'>,
    private readonly shownGroup: () => TriggerGiftItem | undefined,
  ) {
    view.getChild('lst_rewards2').setRenderer(this, this.drawPack);
  }

  /** Shows the banner, rewards and price of a pack that is not in a list. */
  drawSinglePack(pack: TriggerGiftItemID, hasChoices: boolean): void {
    const { view } = this;
    const gift = pack.row;
    this.drawBanner(gift);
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

  /** Draws a pack in the list of a group. */
  private drawPack(index: number, item: PackRow): void {
    const pack = this.shownGroup()!.aryItem[index];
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

  redrawChoices(): void {
    this.choice.redraw();
    this.choices.redraw();
  }

  /**
   * Draws the price and the button that buys the pack. `orderText` returns the text from which the server knows the
   * pack and the chosen rewards, or null if a choice is missing.
   */
  private drawSale(pack: TriggerGiftItemID, label: UiLabel, buyButton: UiButton, orderText: () => string | null): void {
    showPrice(pack, label, buyButton);
    buyButton.offAll(this);
    buyButton.onClick(this, () => this.buy(pack, orderText));
  }

  /** Starts the payment, unless the offer has ended or a choice is missing. The server confirms the purchase later. */
  private buy({ id, row }: TriggerGiftItemID, orderText: () => string | null): void {
    const hasTimeLeft = !!this.shownGroup()?.getRemainingTime();
    const ext = hasTimeLeft ? orderText() : null;
    if (ext !== null) RechargeLogic.sendPlayerRechargeReq({ id: row.rechargeid, ext, payGiftId: id });
  }
}

/** Shows the price on the button, and the price before the discount, such as "¥20", on the label. */
function showPrice({ row }: TriggerGiftItemID, label: UiLabel, button: UiButton): void {
  const product = TemplateReader.getTemplateById(TemplateReader.RECHARGE, row.rechargeid);
  button.title = `${product?.symbol ?? ''}${product?.num ?? ''}`;
  // On servers where players pay with colour gold, shows both prices in colour gold.
  const fullPrice = Number(/[\d.]+/.exec(row.old_pirce)?.[0] ?? 0);
  CharData.updateColorGoldLabel(MONEY_PRODUCTS, row.id, label, fullPrice);
  CharData.updateColorGoldButton(MONEY_PRODUCTS, row.id, button, product?.num);
}
