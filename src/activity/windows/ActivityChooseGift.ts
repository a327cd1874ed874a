import { sendGetReward } from '../claims';
import { getPayDiscountTMByIdx, PAY_DISCOUNT_STEPS } from '../payDiscount';
import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { splitList } from '../../core/splitList';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PACKS_CARD_DAYS } from '../../shop/recharge/cardRules';
import { QF_Window } from '../../ui/framework/QF_Window';
import { PackChoices, PackLayout } from '../../ui/widgets/PackChoices';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityWindow } from '../ActivityWindow';
import { getDataByPanelID } from '../heldActivities';
import { type RowState, rowStates } from '../rowStates';
import { drawSaleButton } from '../stateButton';

/** Packs in which the player chooses a part of the contents. */
export class ActivityChooseGift extends ActivityWindow<'Activity/ChooseGift'> {
  private readonly choices = new PackChoices(PackLayout.MIDDLE);
  /**
   * Id and index of the selected gift. If this gift has disappeared after its claim, the gift that is now at the same
   * index is selected.
   */
  private selectedId = 0;
  private selectedIndex = 0;

  constructor() {
    super('Activity/ChooseGift', [GameEventType.RECHARGE_UPDATA]);
    const list = this.view.getChild('lst_gift');
    list.on('clickitem', this, () => {
      this.selectedId = giftsOf(this.binding.activity!)[list.selectedIndex].id;
      this.binding.refreshView();
    });
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    return super.onDisplay(record) && giftsOf(this.binding.activity!).length > 0;
  }

  /** Lists the gifts that are not claimed yet, and shows the selected gift. Without such gifts, the window closes. */
  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const gifts = giftsOf(activity);
    if (!gifts.length) {
      this.closeInterface();
      return;
    }
    const selectedGift = this.selectGift(gifts);
    view.setPage('c_list', gifts.length > 1);
    const list = view.getChild('lst_gift');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/ChooseGift.lst_gift_item'>) => {
      item.text = String(gifts[index].row.desc);
      item.showRedPoint(gifts[index].status === CLAIMABLE);
    });
    list.numItems = gifts.length;
    list.selectedIndex = this.selectedIndex;
    this.GiftInfoUpData(activity, selectedGift);
  }

  /** Keeps the selected gift. If it is claimed and has disappeared, selects the gift that has taken its place. */
  private selectGift(gifts: readonly RowState[]): RowState {
    const indexNow = gifts.findIndex(({ id }) => id === this.selectedId);
    const isGone = indexNow < 0;
    this.selectedIndex = isGone ? Math.min(this.selectedIndex, gifts.length - 1) : indexNow;
    const selectedGift = gifts[this.selectedIndex];
    this.selectedId = selectedGift.id;
    return selectedGift;
  }

  /**
   * Shows a gift with its price. Until it is bought, the player chooses a part of its contents; after that he sees what
   * he has chosen.
   */
  private GiftInfoUpData(activity: ActivityInfo, { id, row, status }: RowState): void {
    const { activityId, tempRewards: chosenRewards } = activity;
    const { view } = this;
    const contents = view.getChild('com_item');
    const rewards = String(row.rewards);
    view.getChild('text_title1').text = String(row.desc);
    if (status === WAITING) this.choices.showForSale(contents, id, rewards);
    else this.choices.showBought(contents, rewards, chosenRewards.get(id));
    const product = Number(row.rechargeid);
    const ext = () => this.choices.paymentText(contents, `${activityId}_${id}`);
    drawSaleButton(view.getChild('btn_buy'), status, { product, ext }, () => sendGetReward(activityId, id));
  }
}

/** The gifts that the server offers and that are not claimed yet. */
const giftsOf = (activity: ActivityInfo) =>
  rowStates(activity).filter(({ id, status }) => activity.mapItem.has(id) && status !== CLAIMED);

/** Sells the weekly card of the pay discount, and shows all packs that the card brings. */
export class ActivityPayDiscount_Tips extends QF_Window<'Activity/PayDiscount_Tips'> {
  constructor() {
    super('Activity/PayDiscount_Tips');
    this.view.getChild('btn_none').onClick(this, this.closeInterface);
  }

  /** Shows the sum of all packs that the card brings in a week, and sells the card. */
  override onDisplay(): boolean {
    super.onDisplay();
    const activity = getDataByPanelID(ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT);
    if (!activity) return false;
    const rewardsOfDay = PAY_DISCOUNT_STEPS.flatMap((pack) => splitList(getPayDiscountTMByIdx(pack)?.rewards));
    const rewardsOfWeek = ComFunConfig.combineAry(rewardsOfDay).map((reward) => {
      const [type, id, count] = reward.split(':');
      return [type, id, Number(count) * PACKS_CARD_DAYS].join(':');
    });
    fillRewards(this.view.getChild('lst_rewards'), rewardsOfWeek.join(','));
    const button = this.view.getChild('btn_pay');
    // Row 0 stands for the card.
    const ext = `${activity.activityId}_0`;
    drawSaleButton(button, WAITING, { product: GameDataConfig.RECHARGE_ID_2060060, ext });
    button.onClick(this, this.closeInterface);
    return true;
  }
}
