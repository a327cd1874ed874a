import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PackChoices } from '../../ui/widgets/PackChoices';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { type RowState, rowStates } from '../rowStates';
import { dayOfActivity } from '../signDays';
import { drawSaleButton } from '../stateButton';
import { dayOf, findFree, isDayOpen, isFree, withCoin } from './festivalRows';

const DAY_TEXT = 108097;
const DAY_CLOSED_TEXT = 110152;
const PER_DAY = 1;

/** Packs for each day of the festival: free, for items, or for money. */
export class ActivityHolidayShop extends ActivityPage<'Holiday/Com_shop'> {
  private readonly choices = new PackChoices();
  private m_day = 1;
  /**
   * Packs in the order in which they are shown. Sold-out packs move to the end only when the player opens the page or
   * another day, so that no pack moves while the player taps.
   */
  private listed: RowState[] = [];

  constructor() {
    super('Holiday/Com_shop', [GameEventType.RECHARGE_UPDATA]);
    const days = this.view.getChild('text_day');
    days.on('clickitem', this, () => {
      const { activity } = this.binding;
      const isOpen = activity && isDayOpen(activity, days.selectedIndex + 1);
      if (isOpen) this.selectDay(days.selectedIndex + 1);
      else prompt(DAY_CLOSED_TEXT);
      this.binding.update();
      if (isOpen) this.view.getChild('lst_shop').scrollToView(0);
    });
  }

  private selectDay(day: number): void {
    this.m_day = day;
    this.listed = [];
  }

  /** Opens the first day with a free pack, or else the current day. */
  override onDisplay(record: ActivityParam): boolean {
    this.listed = [];
    if (!super.onDisplay(record)) return false;
    if (record.isBack()) return true;
    const activity = this.binding.activity!;
    const packs = rowStates(activity);
    const free = findFree(activity);
    this.selectDay(Math.min(free ? dayOf(free) : dayOfActivity(activity), Math.max(...packs.map(dayOf))));
    this.binding.update();
    return true;
  }

  refresh(activity: ActivityInfo): void {
    const packs = rowStates(activity);
    const days = this.view.getChild('text_day');
    days.setRenderer(this, (index: number, item: UiOf<'Holiday/Com_shop.text_day_item'>) => {
      const isOpen = isDayOpen(activity, index + 1);
      item.setPage('c_tab', isOpen ? 0 : 1);
      item.text = TemplateReader.getLanguageById2(DAY_TEXT, index + 1);
      item.showRedPoint(isOpen && packs.some((pack) => dayOf(pack) === index + 1 && isFree(pack)));
    });
    days.numItems = Math.max(...packs.map(dayOf));
    days.selectedIndex = this.m_day - 1;
    const isGone = ({ left, status }: RowState) => Number(left <= 0 && status !== CLAIMABLE);
    const sorted = packs
      .filter((pack) => dayOf(pack) === this.m_day && activity.mapItem.has(pack.id))
      .sort((a, b) => isGone(a) - isGone(b) || a.id - b.id);
    const shown = (this.listed = keepRows(this.listed, sorted, ({ id }) => id));
    const list = this.view.getChild('lst_shop');
    list.setRenderer(this, (index: number, item: UiOf<'Holiday/Com_shop.lst_shop_item'>) =>
      this.drawPack(activity, shown[index], item),
    );
    list.numItems = shown.length;
  }

  private drawPack(activity: ActivityInfo, pack: RowState, item: UiOf<'Holiday/Com_shop.lst_shop_item'>): void {
    const { id, row, left } = pack;
    const { activityId } = activity;
    const status = pack.status === CLAIMABLE ? CLAIMABLE : left > 0 ? WAITING : CLAIMED;
    const rewards = withCoin(row.rewards, activity);
    const hasChoice = rewards.includes('|');
    item.name = `order${id}`;
    item.getChild('title').text = String(row.desc);
    item.setPage('c_tab', row.descratio ? 1 : 0);
    item.getChild('com_badge').getChild('text_ratio').text = String(row.descratio ?? '');
    item.setPage('c_choose', hasChoice);
    const choice = item.getChild('com_choose');
    if (hasChoice && status === WAITING) this.choices.showForSale(choice, id, rewards);
    else if (hasChoice) this.choices.showBought(choice, rewards, activity.tempRewards.get(id));
    fillRewards(item.getChild('lst_slotitem'), hasChoice ? '' : rewards);
    const color = left > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    item.getChild('text_paytime').text = TemplateReader.getLanguageById2(
      Number(row.times) === PER_DAY ? Text.LEFT_TODAY : Text.LEFT_OF,
      ComFunConfig.frameColor(left, color),
      Number(row.time),
    );
    const button = item.getChild('btn_buy');
    const claim = () => ActivityLogic.sendGetReward(activityId, id);
    const product = Number(row.rechargeid);
    const order = `${activityId}_${id}`;
    const ext = hasChoice ? () => this.choices.paymentText(choice, order) : order;
    drawSaleButton(
      button,
      status,
      { product, ext, cost: String(row.cost ?? ''), buy: claim, activityId, taken: Text.SOLD_OUT },
      claim,
    );
    button.showRedPoint(isFree(pack));
  }
}
