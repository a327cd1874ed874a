import { sendGetReward } from '../../activity/claims';
import type { ActivityInfo } from '../../activity/ActivityInfo';
import { CLAIMED, WAITING } from '../../activity/ActivityItemInfo';
import { ActivityWindow } from '../../activity/ActivityWindow';
import { mostExchanges } from '../../activity/exchanges';
import { drawOfferCard } from '../../activity/offerCard';
import { awardIdOf } from '../../activity/rowRules';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionLogic } from '../../legion/LegionLogic';
import { payOrSource } from '../../ui/widgets/costLine';
import { ActivityHeroRecruitLogic } from './ActivityHeroRecruitLogic';
import { type ActivityHeroRecruitShopData, HeroShop } from './ActivityHeroRecruitShopData';
import { featuredHero, heroOfSoul, rewardsFor } from './callOfHeroes';

/** Value of the column `times` if the offer has a limit per day, not for the whole event. */
const PER_DAY = 1;
/** Status of an offer that the player cannot buy any more. */
const SOLD_OUT = CLAIMED;

interface Exchange {
  id: number;
  rewards: string;
  cost: string;
  leftNum: number;
}

/** Pages of the controller `c_style`. */
enum ShopPage {
  EXCHANGES,
  GIFTS,
}

type OfferRow = RowOf<'HeroRecruitShop'>;

/**
 * Shop for the featured hero: one with exchanges and one with gifts for money. `onDisplay` chooses the
 * shop, and `refresh` lists its offers.
 */
export class ActivityHeroRecruitShop extends ActivityWindow<'RecruitLimitedTime/com_herorecruit_shop'> {
  /** The shown shop: a value of `HeroShop`. */
  private type: number = HeroShop.EXCHANGES;

  constructor() {
    super('RecruitLimitedTime/com_herorecruit_shop', [GameEventType.RECHARGE_UPDATA]);
  }

  /** Opens the shop `record.type` of the activity `record.activityId`. */
  override onDisplay(record: ActivityHeroRecruitShopData): boolean {
    this.type = record.type;
    if (this.isForExchanges && !ActivityHeroRecruitLogic.isFirstIn) {
      // Despite its name, `isFirstIn` means that the player has already opened the exchanges.
      ActivityHeroRecruitLogic.isFirstIn = true;
      // Removes the red dot that points at the exchanges.
      GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: record.activityId }]);
    }
    // `ActivityWindow` expects the id of the activity in `tab`.
    return super.onDisplay(Object.assign(record, { tab: record.activityId }));
  }

  private get isForExchanges(): boolean {
    return this.type === HeroShop.EXCHANGES;
  }

  /** Lists the exchanges or the gifts. */
  refresh(activity: ActivityInfo): void {
    this.view.setPage('c_style', this.isForExchanges ? ShopPage.EXCHANGES : ShopPage.GIFTS);
    const offers = TemplateReader.getTemplateArray('HeroRecruitShop')
      .filter(({ type }) => type === this.type)
      .sort((a, b) => a.id - b.id);
    const list = this.view.getChild('lst_shop');
    list.itemRenderer = (index: number, card: UiOf<'Activity/offer_card'>) =>
      this.drawOffer(card, offers[index], activity);
    list.numItems = offers.length;
  }

  /** Draws an exchange or a gift with its rewards and its price. */
  private drawOffer(card: UiOf<'Activity/offer_card'>, offer: OfferRow, activity: ActivityInfo): void {
    const { id, time: limit, times: limitPeriod, cost, discounticon: discount } = offer;
    const { activityId, mapItem } = activity;
    const { leftNum = limit, status = WAITING } = mapItem.get(id) ?? {};
    const { hero, shownRewards } = rewardsOfOffer(offer, activity);
    // When none is left, a gift that was paid can still be claimed.
    const isSoldOut = leftNum <= 0 && status === WAITING;
    const limitText = limitPeriod === PER_DAY ? Text.LEFT_TODAY : Text.LEFT_OF;
    const shownOffer = {
      id,
      title: ComFunConfig.formate(offer.desc, hero?.name),
      rewards: shownRewards,
      status: isSoldOut ? SOLD_OUT : status,
      note: TemplateReader.getLanguageById2(limitText, leftNum, limit),
      badge: discount ? `-${discount}%` : '',
    };

    const exchangeOrClaim = () => {
      if (this.isForExchanges) exchange(activityId, { id, rewards: shownRewards, cost, leftNum });
      else sendGetReward(activityId, id, shownRewards, cost);
    };
    const sale = { product: offer.rechargeid, ext: `${activityId}_${id}`, cost, activityId, buy: exchangeOrClaim };
    // The request for a gift also claims one that was paid in money.
    drawOfferCard(card, shownOffer, sale, exchangeOrClaim);
  }
}

/** Exchanges once. If the player can afford several exchanges, opens a window to choose their number instead. */
function exchange(activityId: number, { id, rewards, cost, leftNum }: Exchange): void {
  // If the player lacks an item, this also shows where to get it.
  const canPay = payOrSource(cost);
  if (!canPay) return;
  const canAffordSeveral = mostExchanges({ cost, left: leftNum }) > 1;
  if (canAffordSeveral) {
    const choice = { activityId, tempId: id, shopStr: rewards, costStr: cost, maxNum: leftNum };
    openPanel(PanelManageIdx.HOLIDAY_CHANGE_WND, choice);
    return;
  }
  const exchangeCount = 1;
  // The server reads the offer and the number of exchanges from one value.
  const offerAndCount = awardIdOf(id, exchangeCount);
  sendGetReward(activityId, offerAndCount, rewards, cost);
}

/** The rewards of an exchange or gift, and the hero whose souls are among them. */
function rewardsOfOffer({ id, rewards, rechargeid }: OfferRow, activity: ActivityInfo) {
  // A gift that the player has bought keeps its rewards, even if the event features another hero by now.
  const boughtRewards = rechargeid ? activity.ownReward(id) : undefined;
  return {
    hero: boughtRewards ? heroOfSoul(boughtRewards) : featuredHero(),
    shownRewards: LegionLogic.screenRewardByLegion(boughtRewards ?? rewardsFor(rewards)),
  };
}
