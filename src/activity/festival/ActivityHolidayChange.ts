import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { awardIdOf } from '../rowRules';
import { type RowState, rowStates } from '../rowStates';
import { affordable, isUsedUp, withCoinId } from './festivalRows';

const LEFT_TEXT = 110156;
const LEFT_TODAY_TEXT = 110171;
/** Value of `refresh` for offers that can be taken again each day. */
const PER_DAY = 1;
/** Value of `type` with which `HolidayChangeWnd` sends the request itself. */
const WINDOW_SENDS_REQUEST = 0;

/** Pages of the controller `c_tab`. */
enum OfferState {
  TOO_FEW_COINS,
  AFFORDABLE,
  USED_UP,
}

/** Exchanges the coins of the festival for rewards. */
export class ActivityHolidayChange extends ActivityPage<'Holiday/Com_change'> {
  /** Offers in the order in which they are shown, so that none moves while the player taps. */
  private offers: RowState[] = [];

  constructor() {
    super('Holiday/Com_change');
  }

  override onDisplay(record: ActivityParam): boolean {
    this.offers = [];
    return super.onDisplay(record);
  }

  /** Lists the offers. When the page opens, used-up offers are at the end. Afterwards, no offer changes its place. */
  refresh(activity: ActivityInfo): void {
    const receivedOffers = rowStates(activity).filter(({ id }) => activity.mapItem.has(id));
    const sorted = receivedOffers.sort((a, b) => Number(a.left <= 0) - Number(b.left <= 0) || a.id - b.id);
    const offers = (this.offers = keepRows(this.offers, sorted, ({ id }) => id));
    const list = this.view.getChild('lst_change');
    list.setRenderer(this, (index: number, item: UiOf<'Holiday/Com_change.lst_change_item'>) =>
      this.drawOffer(item, offers[index], activity),
    );
    list.numItems = offers.length;
  }

  /** Draws an offer with its price in coins, its rewards, and how many times it can still be taken. */
  private drawOffer(item: UiOf<'Holiday/Com_change.lst_change_item'>, offer: RowState, activity: ActivityInfo): void {
    const { id, row, left, goal: limit } = offer;
    const [, coin, price] = withCoinId(row.cost, activity).split(':').map(Number);
    const state = offerState(activity, offer);
    item.name = `offer_${id}`;
    item.setPage('c_tab', state);
    item.getChild('img_bg').url = ResConfig.getUItemIconUrl(coin);
    item.getChild('text_number').text = `×${price}`;
    fillRewards(item.getChild('lst_item'), String(row.rewards));
    // Green while the offer can still be taken, otherwise red.
    const color = left > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    item.getChild('text_desc').text = TemplateReader.getLanguageById2(
      Number(row.refresh) === PER_DAY ? LEFT_TODAY_TEXT : LEFT_TEXT,
      `${ComFunConfig.frameColor(left, color)}/${limit}`,
    );
    const button = item.getChild('btn_change');
    button.enabled = state !== OfferState.USED_UP;
    button.showRedPoint(state === OfferState.AFFORDABLE);
    button.offAll(this);
    button.onClick(this, () => takeOffer(activity, offer));
  }
}

function offerState(activity: ActivityInfo, offer: RowState): OfferState {
  if (isUsedUp(offer)) return OfferState.USED_UP;
  return affordable(activity, offer) > 0 ? OfferState.AFFORDABLE : OfferState.TOO_FEW_COINS;
}

/** Exchanges coins for an offer. A player with enough coins for several exchanges chooses their number in a window. */
function takeOffer(activity: ActivityInfo, offer: RowState): void {
  const { activityId } = activity;
  const { id, row, left } = offer;
  const rewards = String(row.rewards);
  const cost = withCoinId(row.cost, activity);
  const affordableCount = affordable(activity, offer);
  if (!affordableCount) {
    prompt(Text.TOO_FEW_TO_UNLOCK);
    return;
  }
  if (affordableCount === 1) {
    // The server reads the offer and the number of exchanges from one value.
    const offerAndCount = awardIdOf(id, 1);
    sendGetReward(activityId, offerAndCount, rewards, cost);
    return;
  }
  openPanel(PanelManageIdx.HOLIDAY_CHANGE_WND, {
    activityId,
    tempId: id,
    shopStr: rewards,
    costStr: cost,
    // The window itself finds out how many the player can pay for.
    maxNum: left,
    type: WINDOW_SENDS_REQUEST,
  });
}
