import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import { firstRows } from '../activityRows';
import { drawOfferCard } from '../offerCard';
import { shownDays } from '../rebateDays';

const DAY_TEXT = 108280;

interface Purchase {
  id: number;
  rewards: string;
  rechargeid: number;
}

/** Page where the player can make one small purchase a day and claim its reward. Fifteen days are shown at once. */
export class ActivityRechargeRebate extends ActivityPage<'Welfare/PayContinuityNew'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1009;

  constructor() {
    super('Welfare/PayContinuityNew', [GameEventType.RECHARGE_UPDATA]);
  }

  refresh(activity: ActivityInfo): void {
    const { activityId, mapItem, mapOtherInfo } = activity;
    const { buyId = 1, buyTime = 0 } = mapOtherInfo;
    const statusOf = (day: number) => mapItem.get(day)?.status ?? WAITING;
    const rows = firstRows<Purchase>(activity);
    const { days, bought } = shownDays(buyId, statusOf);
    const order = [CLAIMABLE, WAITING, CLAIMED];
    const shown = days
      .filter((day) => rows[day - 1])
      .sort((a, b) => order.indexOf(statusOf(a)) - order.indexOf(statusOf(b)) || a - b);
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/offer_card'>) => {
      const day = shown[index];
      const { id, rewards, rechargeid } = rows[day - 1];
      const place = days.indexOf(day) + 1;
      const isToday = day === buyId && buyTime < CharData.getCurServerTime();
      drawOfferCard(
        item,
        {
          id,
          title: TemplateReader.getLanguageById2(DAY_TEXT, place),
          rewards,
          status: statusOf(day),
          note: ComFunConfig.frameAbridgeColorCurrAndNeed(Math.min(bought, place), place),
        },
        { product: rechargeid, ext: `${activityId}_${id}` },
        () => ActivityLogic.sendGetReward(activityId, id),
      );
      if (statusOf(day) === WAITING && !isToday) item.getChild('btn_buy').enabled = false;
    });
    list.numItems = shown.length;
  }
}
