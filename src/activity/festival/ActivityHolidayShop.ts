import { sendGetReward } from '../claims';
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
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { type RowState, rowStates } from '../rowStates';
import { dayOfActivity } from '../signDays';
import { drawSaleButton, type Sale } from '../stateButton';
import { dayOf, findFree, isDayOpen, isFree, withCoinId } from './festivalRows';

const DAY_TEXT = 108097;
const DAY_CLOSED_TEXT = 110152;
/** Value of `times` for packs that can be bought again each day. */
const PER_DAY = 1;

/** Pages of the controller `c_tab` of a day. */
enum DayTab {
  OPEN,
  LOCKED,
}

/** Height of a pack. Packs with a choice need a second line of rewards. */
const PACK_HEIGHT = 152;
const CHOICE_HEIGHT = 258;

type PackRow = UiOf<'Holiday/Com_shop.lst_shop_item'>;

/**
 * Packs for each day of the festival: free, for items, or for money. The player selects a day by its tab. Packs of
 * later days cannot be seen yet.
 */
export class ActivityHolidayShop extends ActivityPage<'Holiday/Com_shop'> {
  private readonly choices = new PackChoices();
  /** The selected day of the festival, from 1. */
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
      this.binding.refreshView();
      if (isOpen) this.view.getChild('lst_shop').scrollToView(0);
    });
  }

  /** Opens the first day with a free pack, or else the current day. */
  override onDisplay(record: ActivityParam): boolean {
    this.listed = [];
    if (!super.onDisplay(record)) return false;
    // A player who returns to the page sees the day that he has left.
    if (record.isBack()) return true;
    const activity = this.binding.activity!;
    const packs = rowStates(activity);
    const freePack = findFree(activity);
    const day = freePack ? dayOf(freePack) : dayOfActivity(activity);
    // The festival can last longer than there are new packs.
    const lastDay = Math.max(...packs.map(dayOf));
    this.selectDay(Math.min(day, lastDay));
    this.binding.refreshView();
    return true;
  }

  /** Called when the page opens and after each change: draws a tab for each day, and the packs of the selected day. */
  refresh(activity: ActivityInfo): void {
    const packs = rowStates(activity);
    this.drawDays(activity, packs);

    const isSoldOut = (pack: RowState) => saleStatus(pack) === CLAIMED;
    const sorted = packs
      .filter((pack) => dayOf(pack) === this.m_day && activity.mapItem.has(pack.id))
      .sort((a, b) => Number(isSoldOut(a)) - Number(isSoldOut(b)) || a.id - b.id);
    const listed = (this.listed = keepRows(this.listed, sorted, ({ id }) => id));
    const list = this.view.getChild('lst_shop');
    list.setRenderer(this, (index: number, item: PackRow) => this.drawPack(activity, listed[index], item));
    list.numItems = listed.length;
  }

  /** Draws a tab for each day. The packs of later days cannot be bought yet. */
  private drawDays(activity: ActivityInfo, packs: readonly RowState[]): void {
    const days = this.view.getChild('text_day');
    days.setRenderer(this, (index: number, item: UiOf<'Holiday/Com_shop.text_day_item'>) => {
      const day = index + 1;
      const isOpen = isDayOpen(activity, day);
      item.setPage('c_tab', isOpen ? DayTab.OPEN : DayTab.LOCKED);
      item.text = TemplateReader.getLanguageById2(DAY_TEXT, day);
      item.showRedPoint(isOpen && packs.some((pack) => dayOf(pack) === day && isFree(pack)));
    });
    days.numItems = Math.max(...packs.map(dayOf));
    days.selectedIndex = this.m_day - 1;
  }

  /** Draws a pack with its discount, its contents, how many times it can still be bought, and the button for that. */
  private drawPack(activity: ActivityInfo, pack: RowState, item: PackRow): void {
    const { id, row, left } = pack;
    item.name = `order${id}`;
    item.getChild('title').text = String(row.desc);
    const hasDiscount = !!row.descratio;
    item.setPage('c_tab', hasDiscount);
    item.getChild('com_badge').getChild('text_ratio').text = String(row.descratio ?? '');
    this.drawContents(activity, pack, item);

    // Green while the pack can still be bought, otherwise red.
    const color = left > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    item.getChild('text_paytime').text = TemplateReader.getLanguageById2(
      Number(row.times) === PER_DAY ? Text.LEFT_TODAY : Text.LEFT_OF,
      ComFunConfig.frameColor(left, color),
      Number(row.time),
    );

    const { activityId } = activity;
    // A payment in money tells the server which pack is bought, and which rewards the player has chosen in it.
    const packKey = `${activityId}_${id}`;
    const hasChoice = String(row.rewards).includes('|');
    const chosenRewardsText = () => this.choices.paymentText(item.getChild('com_choose'), packKey);
    // This request buys a pack for items. It also claims a pack that was paid in money.
    const buyOrClaim = () => sendGetReward(activityId, id);
    const sale: Sale = {
      product: Number(row.rechargeid),
      ext: hasChoice ? chosenRewardsText : packKey,
      cost: String(row.cost ?? ''),
      buy: buyOrClaim,
      activityId,
      taken: Text.SOLD_OUT,
    };
    const button = item.getChild('btn_buy');
    drawSaleButton(button, saleStatus(pack), sale, buyOrClaim);
    button.showRedPoint(isFree(pack));
  }

  /** Draws the rewards in a pack. In some packs, the player chooses one of several rewards before he buys them. */
  private drawContents(activity: ActivityInfo, pack: RowState, item: PackRow): void {
    const rewards = withCoinId(pack.row.rewards, activity);
    const hasChoice = rewards.includes('|');
    const isForSale = saleStatus(pack) === WAITING;
    item.setPage('c_choose', hasChoice);
    item.height = hasChoice ? CHOICE_HEIGHT : PACK_HEIGHT;
    const choice = item.getChild('com_choose');
    if (hasChoice && isForSale) this.choices.showForSale(choice, pack.id, rewards);
    else if (hasChoice) this.choices.showBought(choice, rewards, activity.tempRewards.get(pack.id));
    fillRewards(item.getChild('lst_slotitem'), hasChoice ? '' : rewards);
  }

  private selectDay(day: number): void {
    this.m_day = day;
    this.listed = [];
  }
}

/** `CLAIMABLE` after a payment in money, `CLAIMED` when the pack is sold out, and `WAITING` while it is for sale. */
function saleStatus({ status, left }: RowState): number {
  if (status === CLAIMABLE) return CLAIMABLE;
  return left > 0 ? WAITING : CLAIMED;
}
