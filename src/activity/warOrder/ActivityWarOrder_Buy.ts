import type { ComPublicData } from '../../core/ComPublicData';
import { numberSetting } from '../../core/numberSetting';
import { purchaseCost } from '../../core/purchaseCost';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice } from '../../ui/widgets/costLine';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';
import { ActivityWarOrderLogic } from './ActivityWarOrderLogic';
import { priceList, termsOf } from './warOrderRules';

const REWARDS_UP_TO_TEXT = 108163;
const LEVELS_MORE_TEXT = 108164;
const PURCHASES_LEFT_TEXT = 108165;
const LEVEL_TEXT = 108520;

/** A reward of a level that can be bought. `reward` is "type:id:count". */
interface LevelReward {
  reward: string;
  level: number;
}

/** Sells levels of a war order for gold. */
export class ActivityWarOrder_Buy extends ActivityWindow<'WarOrder/CrossWarOrder_nextlevel'> {
  /** Number of rewards for the selected levels. When it changes, the list scrolls to the last of them. */
  private selectedRewards = 0;

  constructor() {
    super('WarOrder/CrossWarOrder_nextlevel');
    const slider = this.view.getChild('bar_one');
    slider.on('change', this, () => this.binding.refreshView());
    const addLevels = (count: number) => () => {
      slider.value = clamp(slider.value + count, slider.min, slider.max);
      this.binding.refreshView();
    };
    this.view.getChild('btn_add').onClick(this, addLevels(1));
    this.view.getChild('btn_reduce').onClick(this, addLevels(-1));
    this.view.getChild('btn_buy').onClick(this, this.doBuy);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    const slider = this.view.getChild('bar_one');
    slider.min = slider.value = 1;
    this.selectedRewards = 0;
    return super.onDisplay(record);
  }

  /** Lets the player select as many levels as he can still buy. Closes the window if there are none. */
  refresh(activity: ActivityInfo): void {
    const { level = 0, buyLv: boughtLevels = 0 } = activity.mapOtherInfo;
    const purchasesLeft = numberSetting(termsOf(activity.temActivityDefine.id).levelsForGold) - boughtLevels;
    const levelsLeft = ActivityWarOrderLogic.getMaxLv(activity.activityId) - level;
    const most = Math.min(levelsLeft, purchasesLeft);
    if (most <= 0) {
      this.closeInterfaceAndRestore();
      return;
    }
    this.view.getChild('bar_one').max = most;
    this.refBuyRwd(activity, most);
    this.view.getChild('text_downtwo').text = TemplateReader.getLanguageById2(PURCHASES_LEFT_TEXT, purchasesLeft);
  }

  /** Shows the price of the selected levels and their rewards. The player can select up to `most` levels. */
  private refBuyRwd(activity: ActivityInfo, most: number): void {
    const { view } = this;
    const { level: currentLevel = 0 } = activity.mapOtherInfo;
    // The player selects the levels with a slider.
    const levelsToBuy = Math.min(view.getChild('bar_one').value, most);
    const newLevel = currentLevel + levelsToBuy;
    const rewards = this.rewardsBetween(activity, currentLevel, currentLevel + most);
    const rewardCount = this.listRewards(rewards, newLevel);
    showPrice(view.getChild('com_price'), this.costText(activity, levelsToBuy));
    const rewardsText = TemplateReader.getLanguageById2(REWARDS_UP_TO_TEXT, newLevel, rewardCount);
    view.getChild('text_upone').text = rewardsText;
    view.getChild('text_downone').text = TemplateReader.getLanguageById2(LEVELS_MORE_TEXT, levelsToBuy, newLevel);
  }

  /**
   * Lists the rewards of all levels that the player can buy. Marks those up to `newLevel`, and returns their number.
   */
  private listRewards(rewards: readonly LevelReward[], newLevel: number): number {
    const list = this.view.getChild('lst_icon');
    list.setRenderer(this, (index: number, item: UiOf<'WarOrder/CrossWarOrder_nextlevel.lst_icon_item'>) => {
      const { reward, level } = rewards[index];
      const isSelected = level <= newLevel;
      const itemId = Number(reward.split(':')[1]);
      ComSlot.setComSlot(item.getChild('com_slot_item'), reward).setReceive(isSelected);
      item.getChild('title').text = itemRow(itemId)?.name ?? '';
      item.getChild('text_level').text = TemplateReader.getLanguageById2(LEVEL_TEXT, level);
    });
    list.numItems = rewards.length;
    const selectedRewards = rewards.filter(({ level }) => level <= newLevel).length;
    if (selectedRewards !== this.selectedRewards) list.scrollToView(Math.max(selectedRewards - 1, 0));
    this.selectedRewards = selectedRewards;
    return selectedRewards;
  }

  /** Rewards of the levels above `from` up to `to`. Paid rewards are included if the player has bought the order. */
  private rewardsBetween(activity: ActivityInfo, from: number, to: number): LevelReward[] {
    const { isBuy = 0 } = activity.mapOtherInfo;
    return ActivityWarOrderLogic.levelRows(activity)
      .filter(({ warlv }) => warlv > from && warlv <= to)
      .flatMap(({ warlv, freerewards, payrewards }) =>
        [...splitList(freerewards), ...splitList(isBuy ? payrewards : '')].map((reward) => ({ reward, level: warlv })),
      );
  }

  /** Price of `count` levels. Each further level has its own price. */
  private price({ mapOtherInfo, temActivityDefine: define }: ActivityInfo, count: number): number {
    const { buyLv: boughtLevels = 0 } = mapOtherInfo;
    return purchaseCost(priceList(TemplateReader.getGameConfig(termsOf(define.id).prices)), boughtLevels, count);
  }

  /** Price of `count` levels as "type:id:price". All levels are paid with the same item. */
  private costText(activity: ActivityInfo, count: number): string {
    const [firstPrice] = splitList(TemplateReader.getGameConfig(termsOf(activity.temActivityDefine.id).prices));
    const [type, id] = firstPrice.split(':');
    return `${type}:${id}:${this.price(activity, count)}`;
  }

  private doBuy(): void {
    const { activity, m_activityId: activityId } = this.binding;
    if (!activity) return;
    const count = this.view.getChild('bar_one').value;
    if (CharData.isShortOfGold(this.price(activity, count))) return;
    this.closeInterfaceAndRestore();
    ActivityWarOrderLogic.sendBuyLvReq(activityId, count);
  }
}
