import { sendExchangeReq } from '../claims';
import { isExchangeRecord, setExchangeRecord } from '../exchangeReminders';
import { getLeftNum } from '../shops';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { payOrSource } from '../../ui/widgets/costLine';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { drawExchangeRow, type Exchange } from '../exchangeRow';
import { mostExchanges, needsWindow } from '../exchanges';
import { rowStates } from '../rowStates';
import { isStart } from '../runningActivities';
import { drawSources } from './exchangeSources';

/** Type of the drops on the field map, in the column `dropid`: "type:id,…". */
const FIELD_MAP = 3;

/**
 * Page with rewards in exchange for items that the player has found. Each offer can be taken a limited number of times.
 * A button opens a list of the places where the player finds the items. The next tap beside this list closes it.
 */
export class ActivityExchangeLimitedTime extends ActivityPage<'Welfare/TimeExchange'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1028;
  private offers: Exchange[] = [];

  constructor() {
    super('Welfare/TimeExchange');
    this.view.getChild('btn_from').onSwitch(this, this.onClickFrom);
  }

  /** The list of sources is closed at first, and closes again when the player taps beside it. */
  override onDisplay(record: ActivityParam): boolean {
    const isShown = super.onDisplay(record);
    this.view.getChild('com_tips').visible = false;
    stage.on('up', this, this.onMouseUP);
    return isShown;
  }

  /** Lists the exchange offers. */
  refresh(activity: ActivityInfo): void {
    const { activityId, temActivityDefine: define } = activity;
    const dropsOnField = splitList(define.dropid).some((drop) => Number(drop.split(':')[0]) === FIELD_MAP);
    // Shows the hint that the player also finds the required items on the field map.
    this.view.setPage('c_type', dropsOnField);
    this.offers = rowStates(activity).map(({ id, row }) => ({
      id,
      cost: String(row.cost),
      rewards: String(row.rewards),
      left: getLeftNum(activity, id),
    }));

    const list = this.view.getChild('lst_exchange');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/exchange_row'>) =>
      this.drawOffer(item, activityId, this.offers[index]),
    );
    list.numItems = this.offers.length;
    this.view.getChild('com_empty').visible = !this.offers.length;

    const areSourcesShown = this.view.getChild('com_tips').visible;
    if (areSourcesShown) drawSources(this.view.getChild('com_tips'), this.offers);
  }

  /** Draws an offer, with a switch for reminders: the activity then has a red dot while the player can exchange. */
  private drawOffer(item: UiOf<'Activity/exchange_row'>, activityId: number, offer: Exchange): void {
    const isReminded = isExchangeRecord(offer.id);
    drawExchangeRow(item, offer, isReminded, () => this.exchange(activityId, offer));
    if (!isStart(activityId)) item.getChild('btn_cost').enabled = false;

    const remind = item.getChild('btn_remind');
    remind.selected = isReminded;
    remind.offAll(this);
    remind.onClick(this, () => this.onClickTip(offer.id, remind.selected));
  }

  /** Takes an offer. If the player can take it several times, a window asks how often. */
  private exchange(activityId: number, offer: Exchange): void {
    if (!payOrSource(offer.cost)) return;
    const needsCount = needsWindow(mostExchanges(offer));
    if (needsCount) openPanel(PanelManageIdx.ACTIVITY_EXCHANGE_VALUE, { activityId, temID: offer.id });
    else sendExchangeReq(activityId, offer.id);
  }

  /** Called when the player switches the reminder for an offer on or off. */
  private onClickTip(offerId: number, isReminded: boolean): void {
    setExchangeRecord(offerId, isReminded);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: this.binding.m_activityId }]);
  }

  // Places where the player finds the required items

  private onClickFrom(): void {
    const sourceBox = this.view.getChild('com_tips');
    sourceBox.visible = !sourceBox.visible;
    if (sourceBox.visible) drawSources(this.view.getChild('com_tips'), this.offers);
  }

  /** Closes the list of sources, unless the player has tapped the list or the button that opens it. */
  private onMouseUP({ stageX, stageY }: PointerInfo): void {
    const sourceBox = this.view.getChild('com_tips');
    const isTapOn = (part: UiObject) => {
      const { x, y } = part.stageToLocal(stageX, stageY);
      return x >= 0 && y >= 0 && x < part.width && y < part.height;
    };
    if (!isTapOn(sourceBox) && !isTapOn(this.view.getChild('btn_from'))) sourceBox.visible = false;
  }
}
