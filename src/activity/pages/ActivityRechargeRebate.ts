import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import { firstRows } from '../activityRows';
import { drawOfferCard } from '../offerCard';
import { shownDays } from '../rebateDays';

const DAY_TEXT = 108280;

/** The purchase of one day. */
interface Purchase {
  id: number;
  rewards: string;
  rechargeid: number;
}

/**
 * Draws the purchase of a day and how many of the days up to it are paid, for example "2/5" on the fifth day.
 * `shownNumber` is the number of the day, from 1 to 15.
 */
function drawPurchase(
  item: UiOf<'Activity/offer_card'>,
  activityId: number,
  { id, rewards, rechargeid }: Purchase,
  { shownNumber, daysPaid, status }: { shownNumber: number; daysPaid: number; status: number },
): void {
  const title = TemplateReader.getLanguageById2(DAY_TEXT, shownNumber);
  const note = ComFunConfig.frameAbridgeColorCurrAndNeed(Math.min(daysPaid, shownNumber), shownNumber);
  const sale = { product: rechargeid, ext: `${activityId}_${id}` };
  const claim = () => sendGetReward(activityId, id);
  drawOfferCard(item, { id, title, rewards, status, note }, sale, claim);
}

const CLAIM_ORDER = [CLAIMABLE, WAITING, CLAIMED];

/** Sorts days: first those with a reward to claim, then those not paid yet, then claimed ones. */
function inClaimOrder(days: readonly number[], statusOf: (day: number) => number): number[] {
  const placeOf = (day: number) => CLAIM_ORDER.indexOf(statusOf(day));
  return [...days].sort((a, b) => placeOf(a) - placeOf(b) || a - b);
}

/** Page where the player can make one small purchase a day and claim its reward. Fifteen days are shown at once. */
export class ActivityRechargeRebate extends ActivityPage<'Welfare/PayContinuityNew'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1009;

  constructor() {
    super('Welfare/PayContinuityNew', [GameEventType.RECHARGE_UPDATA]);
  }

  /**
   * Lists the purchases of fifteen days. The player can make a single purchase a day. After fifteen days, the next
   * fifteen follow: they have the numbers 16 to 30 in `days` and in the table, but players see 1 to 15 again.
   */
  refresh(activity: ActivityInfo): void {
    // After a purchase, the next one is on sale from the next day on.
    const { buyId: currentDay = 1, buyTime: onSaleFrom = 0 } = activity.mapOtherInfo;
    const isOnSale = (day: number) => day === currentDay && CharData.getCurServerTime() > onSaleFrom;
    const statusOf = (day: number) => activity.mapItem.get(day)?.status ?? WAITING;
    const purchases = firstRows<Purchase>(activity);
    const { days, bought: daysPaid } = shownDays(currentDay, statusOf);
    const daysWithPurchase = days.filter((day) => purchases[day - 1]);
    const sortedDays = inClaimOrder(daysWithPurchase, statusOf);
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/offer_card'>) => {
      const day = sortedDays[index];
      const status = statusOf(day);
      const shownNumber = days.indexOf(day) + 1;
      drawPurchase(item, activity.activityId, purchases[day - 1], { shownNumber, daysPaid, status });
      const mustWait = status === WAITING && !isOnSale(day);
      if (mustWait) item.getChild('btn_buy').enabled = false;
    });
    list.numItems = sortedDays.length;
  }
}
