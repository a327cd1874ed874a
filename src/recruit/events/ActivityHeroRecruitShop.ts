import type { ActivityInfo } from '../../activity/ActivityInfo';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityWindow } from '../../activity/ActivityWindow';
import { mostExchanges } from '../../activity/exchanges';
import { drawOfferCard } from '../../activity/offerCard';
import { PER_OFFER } from '../../activity/rowRules';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionLogic } from '../../legion/LegionLogic';
import { payOrSource } from '../../ui/widgets/costLine';
import { ActivityHeroRecruitLogic } from './ActivityHeroRecruitLogic';
import type { ActivityHeroRecruitShopData } from './ActivityHeroRecruitShopData';
import { featuredHero, heroOfSoul, rewardsFor } from './callOfHeroes';

const PER_DAY = 1;
const EXCHANGE = 1;
const SOLD_OUT = 2;

interface Exchange {
  id: number;
  rewards: string;
  cost: string;
  leftNum: number;
}

/** Shop for the featured hero, with exchanges and with gifts for money. */
export class ActivityHeroRecruitShop extends ActivityWindow<'RecruitLimitedTime/com_herorecruit_shop'> {
  private type = EXCHANGE;

  constructor() {
    super('RecruitLimitedTime/com_herorecruit_shop', [GameEventType.RECHARGE_UPDATA]);
  }

  override onDisplay(record: ActivityHeroRecruitShopData): boolean {
    this.type = record.type;
    if (this.type === EXCHANGE && !ActivityHeroRecruitLogic.isFirstIn) {
      ActivityHeroRecruitLogic.isFirstIn = true;
      GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: record.activityId }]);
    }
    return super.onDisplay(Object.assign(record, { tab: record.activityId }));
  }

  refresh(activity: ActivityInfo): void {
    const { activityId, mapItem } = activity;
    this.view.setPage('c_style', this.type - 1);
    const offers = TemplateReader.getTemplateArray('HeroRecruitShop')
      .filter(({ type }) => type === this.type)
      .sort((a, b) => a.id - b.id);
    const list = this.view.getChild('lst_shop');
    list.itemRenderer = (index: number, card: UiOf<'Activity/offer_card'>) => {
      const { id, desc, rewards, time, times, cost, rechargeid, discounticon } = offers[index];
      const { leftNum = time, status = 0 } = mapItem.get(id) ?? {};
      const own = rechargeid ? activity.ownReward(id) : undefined;
      const text = LegionLogic.screenRewardByLegion(own ?? rewardsFor(rewards));
      const buy = () =>
        this.type === EXCHANGE
          ? exchange(activityId, { id, rewards: text, cost, leftNum })
          : ActivityLogic.sendGetReward(activityId, id, text, cost);
      drawOfferCard(
        card,
        {
          id,
          title: ComFunConfig.formate(desc, (own ? heroOfSoul(own) : featuredHero())?.name),
          rewards: text,
          status: leftNum > 0 ? status : status || SOLD_OUT,
          note: TemplateReader.getLanguageById2(times === PER_DAY ? Text.LEFT_TODAY : Text.LEFT_OF, leftNum, time),
          badge: discounticon ? `-${discounticon}%` : '',
        },
        {
          product: rechargeid,
          ext: `${activityId}_${id}`,
          cost,
          activityId,
          buy,
        },
        buy,
      );
    };
    list.numItems = offers.length;
  }
}

/** Exchanges once. If the player can afford several exchanges, opens a window to choose their number instead. */
function exchange(activityId: number, { id, rewards, cost, leftNum }: Exchange): void {
  if (!payOrSource(cost)) return;
  const most = mostExchanges({ cost, left: leftNum });
  if (most > 1)
    openPanel(PanelManageIdx.HOLIDAY_CHANGE_WND, {
      activityId,
      tempId: id,
      shopStr: rewards,
      costStr: cost,
      maxNum: leftNum,
    });
  else ActivityLogic.sendGetReward(activityId, PER_OFFER * id + 1, rewards, cost);
}
