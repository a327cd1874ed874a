import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { daysLeft } from '../../shop/cardRules';
import { RechargeLogic } from '../../shop/RechargeLogic';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import { drawOfferCard } from '../offerCard';
import { getPayDiscountInfo, getPayDiscountTMByIdx, PAY_DISCOUNT_STEPS } from '../payDiscount';
import { drawStateButton } from '../stateButton';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const CARD = GameDataConfig.RECHARGE_ID_2060060;
const CARD_DAYS = 7;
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

  refresh(activity: ActivityInfo): void {
    const { activityId, mapItem, mapOtherInfo } = activity;
    const claim = (id: number) => ActivityLogic.sendGetReward(activityId, id);
    const statusOf = (step: number) => mapItem.get(Number(getPayDiscountTMByIdx(step)?.id))?.status ?? WAITING;
    const list = this.view.getChild('lst_recharge');
    const steps = PAY_DISCOUNT_STEPS.filter((step) => getPayDiscountTMByIdx(step));
    list.setRenderer(this, (index: number, item: UiOf<'Activity/offer_card'>) => {
      const step = steps[index];
      const row = getPayDiscountTMByIdx(step)!;
      const status = statusOf(step);
      ActivityLogic.payDiscountIdx[step] = status === CLAIMED;
      drawOfferCard(
        item,
        { id: row.id, title: String(row.title), rewards: String(row.rewards), status },
        { product: Number(row.rechargeid), ext: `${activityId}_${row.id}` },
        () => claim(row.id),
      );
    });
    list.numItems = steps.length;

    const days = daysLeft(mapOtherInfo.buyTime ?? 0, CharData.time);
    const canBuy = !days || getPayDiscountInfo(activity);
    const waits = steps.some((step) => statusOf(step) === CLAIMABLE);
    const card = this.view.getChild('com_card');
    card.getChild('btn_week').visible = canBuy;
    const price = TemplateReader.getTemplateById(TemplateReader.RECHARGE, CARD)?.num ?? 0;
    // A player who can already buy the next card still sees the days left of the current one.
    card.getChild('text_tip').text = days
      ? TemplateReader.getLanguageById(DAYS_LEFT_TEXT, [days, CARD_DAYS * Math.ceil(days / CARD_DAYS)])
      : TemplateReader.getLanguageById(OFFER_TEXT);
    drawStateButton(
      card.getChild('btn_pay'),
      canBuy ? WAITING : waits ? CLAIMABLE : CLAIMED,
      { title: TemplateReader.getLanguageById2(BUY_FOR_TEXT, price), go: () => askForCard(activityId) },
      () => claim(0),
    );
    if (canBuy)
      CharData.updateColorGoldButton(
        ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT,
        CARD,
        card.getChild('btn_pay'),
        price,
      );
  }
}

function askForCard(activityId: number): void {
  const buy = () => RechargeLogic.sendPlayerRechargeReq({ id: CARD, ext: `${activityId}_0` });
  const content = TemplateReader.getLanguageById(CharData.isColorGoldSwitch() ? ASK_COLOUR_GOLD_TEXT : ASK_TEXT);
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content,
    okHandler: Callback.of(null, buy),
  });
}
