import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { splitList } from '../../core/splitList';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { PackChoices, PackLayout } from '../../ui/widgets/PackChoices';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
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
  private shownId = 0;
  private place = 0;

  constructor() {
    super('Activity/ChooseGift', [GameEventType.RECHARGE_UPDATA]);
    const list = this.view.getChild('lst_gift');
    list.on('clickitem', this, () => {
      this.shownId = giftsOf(this.binding.activity!)[list.selectedIndex].id;
      this.binding.update();
    });
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    return super.onDisplay(record) && giftsOf(this.binding.activity!).length > 0;
  }

  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const gifts = giftsOf(activity);
    if (!gifts.length) {
      this.closeInterface();
      return;
    }
    const list = view.getChild('lst_gift');
    const shownIndex = gifts.findIndex(({ id }) => id === this.shownId);
    const shown = shownIndex < 0 ? Math.min(this.place, gifts.length - 1) : shownIndex;
    this.shownId = gifts[shown].id;
    this.place = shown;
    view.setPage('c_list', gifts.length > 1);
    list.setRenderer(this, (index: number, item: UiOf<'Activity/ChooseGift.lst_gift_item'>) => {
      item.text = String(gifts[index].row.desc);
      item.showRedPoint(gifts[index].status === CLAIMABLE);
    });
    list.numItems = gifts.length;
    list.selectedIndex = shown;
    this.GiftInfoUpData(activity, gifts[shown]);
  }

  private GiftInfoUpData({ activityId, tempRewards }: ActivityInfo, { id, row, status }: RowState): void {
    const { view } = this;
    const place = view.getChild('com_item');
    const button = view.getChild('btn_buy');
    const ext = () => this.choices.paymentText(place, `${activityId}_${id}`);
    const product = Number(row.rechargeid);
    view.getChild('text_title1').text = String(row.desc);
    if (status === WAITING) this.choices.showForSale(place, id, String(row.rewards));
    else this.choices.showBought(place, String(row.rewards), tempRewards.get(id));
    drawSaleButton(button, status, { product, ext }, () => ActivityLogic.sendGetReward(activityId, id));
  }
}

const giftsOf = (activity: ActivityInfo) =>
  rowStates(activity).filter(({ id, status }) => activity.mapItem.has(id) && status !== CLAIMED);

const STEPS = [1, 2, 3, 4];
const DAYS = 7;

/** Sells the weekly card of the pay discount, and shows all packs that the card brings. */
export class ActivityPayDiscount_Tips extends QF_Window<'Activity/PayDiscount_Tips'> {
  constructor() {
    super('Activity/PayDiscount_Tips');
    this.view.getChild('btn_none').onClick(this, this.closeInterface);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const activity = getDataByPanelID(ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT);
    if (!activity) return false;
    const entries = STEPS.flatMap((step) => splitList(ActivityLogic.getPayDiscountTMByIdx(step)?.rewards));
    const week = ComFunConfig.combineAry(entries).map((entry) => {
      const [type, id, count] = entry.split(':');
      return [type, id, Number(count) * DAYS].join(':');
    });
    fillRewards(this.view.getChild('lst_rewards'), week.join(','));
    const button = this.view.getChild('btn_pay');
    const product = GameDataConfig.RECHARGE_ID_2060060;
    drawSaleButton(button, WAITING, { product, ext: `${activity.activityId}_0` });
    button.onClick(this, this.closeInterface);
    return true;
  }
}
