import { sendGetReward } from './claims';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { costCount } from '../core/costs';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { clamp } from '../engine/clamp';
import type { UiComponent } from '../engine/ui/UiComponent';
import { rewardsFor } from '../recruit/events/callOfHeroes';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CountWindow } from '../ui/widgets/CountWindow';
import { getData } from './heldActivities';
import type { HolidayChangeWndData } from './HolidayChangeWndData';
import { awardIdOf } from './rowRules';

/** Window that asks how many times the player wants to take an offer. */
export class HolidayChangeWnd extends CountWindow<HolidayChangeWndData, 'Common/Com_ShopBuy'> {
  constructor() {
    super('Common/Com_ShopBuy');
  }

  /**
   * Opens the window for an offer. The player can choose up to the number that is left of this offer, but never more
   * than can be taken at once.
   */
  override onDisplay(record: HolidayChangeWndData): boolean {
    super.onDisplay(record);
    this.record = record;
    this.view.setPage('cBuyUse', record.type);
    const mostAtOnce = numberSetting(Setting.MOST_USED_AT_ONCE);
    const isLimited = record.maxNum > 0;
    this.m_curLeftNum = isLimited ? Math.min(mostAtOnce, record.maxNum) : mostAtOnce;
    this.isCountChosen = false;
    this.selectFirstCount();
    this.updata();
    return true;
  }

  /** Selects the highest count that the player can pay for, or 1 if he must enter the count. */
  private selectFirstCount(): void {
    this.m_numBuy = this.asksForCount ? 1 : clamp(this.affordable, 1, this.m_curLeftNum);
  }

  /** Adjusts the count to what the player can pay for now, unless he has chosen a count himself. */
  protected override belongingsChanged(): void {
    if (!this.isCountChosen) this.selectFirstCount();
    this.updata();
  }

  protected get costId(): number {
    return Number(this.record.costStr.split(':')[1]);
  }

  protected priceOf(count: number): number {
    return costCount(this.record.costStr) * count;
  }

  /** Shows the price and the rewards for the chosen count. */
  override updata(): void {
    super.updata();
    const { activityId, shopStr } = this.record;
    // Rewards of a hero recruitment event have placeholders for the soul and the talent stone of the featured hero.
    const isHeroRecruitment = Number(getData(activityId)?.temActivityDefine.type) === ActivityDefineType.HERORECUIT;
    const rewards = splitList(isHeroRecruitment ? rewardsFor(shopStr) : shopStr);
    const list = this.view.getChild('lst_item');
    list.itemRenderer = (index: number, slot: UiComponent) => {
      const [type, id, countForOne] = rewards[index].split(':');
      ComSlot.setComSlot(slot, `${type}:${id}:${Number(countForOne) * this.m_numBuy}`).setOnClick(true);
    };
    list.numItems = rewards.length;
  }

  protected buy(count: number): void {
    const { activityId, tempId, shopStr, costStr } = this.record;
    sendGetReward(activityId, awardIdOf(tempId, count), shopStr, costStr, count);
  }
}
