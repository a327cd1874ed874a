import { sendGetReward } from '../claims';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { PACKS_CARD_DAYS, daysLeft } from '../../shop/recharge/cardRules';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import { drawOfferCard } from '../offerCard';
import { getPayDiscountInfo, getPayDiscountTMByIdx, PAY_DISCOUNT_STEPS } from '../payDiscount';
import { drawStateButton } from '../stateButton';
import { MessageBoxKind } from '../../core/MessageBoxKind';

/** Product that brings all packs for a week. */
const CARD = GameDataConfig.RECHARGE_ID_2060060;
/**
 * Value used instead of the row of a pack: claims all packs that the card brings today. In a payment, stands for the
 * card.
 */
const ALL_PACKS = 0;
const BUY_FOR_TEXT = 108301;
const OFFER_TEXT = 108302;
const DAYS_LEFT_TEXT = 108304;
const ASK_TEXT: TextId = 1017001;
const ASK_COLOUR_GOLD_TEXT: TextId = 108513;

/** Four packs a day, and a card that brings all of them for a week. */
export class ActivityPayDiscount extends ActivityPage<'Activity/PayDiscount'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1028;

  constructor() {
    super('Activity/PayDiscount');
    const week = this.view.getChild('com_card').getChild('btn_week');
    week.onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_PAY_DISCOUNT_TIPS));
  }

  /** Draws the four packs of the day, and the card that brings all of them. */
  refresh(activity: ActivityInfo): void {
    const { activityId } = activity;
    const packs = packsOf(activity);
    for (const { numberOfPack, status } of packs) ActivityLogic.payDiscountIdx[numberOfPack] = status === CLAIMED;
    const list = this.view.getChild('lst_recharge');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/offer_card'>) => {
      const { row, status } = packs[index];
      drawOfferCard(
        item,
        { id: row.id, title: String(row.title), rewards: String(row.rewards), status },
        { product: Number(row.rechargeid), ext: `${activityId}_${row.id}` },
        () => sendGetReward(activityId, row.id),
      );
    });
    list.numItems = packs.length;
    const hasReward = packs.some(({ status }) => status === CLAIMABLE);
    this.drawCard(activity, hasReward);
  }

  /** Draws the card with the days that are left of it. */
  private drawCard(activity: ActivityInfo, hasReward: boolean): void {
    const cardDaysLeft = daysLeft(activity.mapOtherInfo.buyTime ?? 0, CharData.time);
    const areAllPacksClaimed = getPayDiscountInfo(activity);
    // The player can renew the card before it ends, but only after he has claimed all packs of today.
    const canBuy = !cardDaysLeft || areAllPacksClaimed;
    const card = this.view.getChild('com_card');
    // The button opens a window that describes the card.
    card.getChild('btn_week').visible = canBuy;
    card.getChild('text_tip').text = cardText(cardDaysLeft);
    if (canBuy) this.drawCardButton(activity.activityId, WAITING);
    else this.drawCardButton(activity.activityId, hasReward ? CLAIMABLE : CLAIMED);
  }

  /** Draws the button that buys the card (status `WAITING`), or claims all packs of today. */
  private drawCardButton(activityId: number, status: number): void {
    const button = this.view.getChild('com_card').getChild('btn_pay');
    const price = TemplateReader.getTemplateById(TemplateReader.RECHARGE, CARD)?.num ?? 0;
    const title = TemplateReader.getLanguageById2(BUY_FOR_TEXT, price);
    const claimAll = () => sendGetReward(activityId, ALL_PACKS);
    drawStateButton(button, status, { title, go: () => askForCard(activityId) }, claimAll);
    // On some servers, the card costs colour gold (a resource) instead of money.
    if (status === WAITING)
      CharData.updateColorGoldButton(ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT, CARD, button, price);
  }
}

/** The four packs of the day, with their states. */
function packsOf({ mapItem }: ActivityInfo) {
  return PAY_DISCOUNT_STEPS.flatMap((numberOfPack) => {
    const row = getPayDiscountTMByIdx(numberOfPack);
    return row ? { numberOfPack, row, status: mapItem.get(row.id)?.status ?? WAITING } : [];
  });
}

/** Offers the card, or shows how many days are left of it: "3/7", or "10/14" if the player has bought two cards. */
function cardText(cardDaysLeft: number): string {
  if (!cardDaysLeft) return TemplateReader.getLanguageById(OFFER_TEXT);
  const boughtDays = PACKS_CARD_DAYS * Math.ceil(cardDaysLeft / PACKS_CARD_DAYS);
  return TemplateReader.getLanguageById(DAYS_LEFT_TEXT, [cardDaysLeft, boughtDays]);
}

/** Asks before the payment for the card begins. */
function askForCard(activityId: number): void {
  const buy = () => RechargeLogic.sendPlayerRechargeReq({ id: CARD, ext: `${activityId}_${ALL_PACKS}` });
  const question = CharData.isColorGoldSwitch() ? ASK_COLOUR_GOLD_TEXT : ASK_TEXT;
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById(question),
    okHandler: Callback.of(null, buy),
  });
}
