import { TemplateReader } from '../../core/TemplateReader';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { payOrSource } from '../../ui/widgets/costLine';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { linkParameters, obstacleOf, type Source } from '../../ui/widgets/itemSources';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { drawExchangeRow, type Exchange } from '../exchangeRow';
import { mostExchanges, needsWindow } from '../exchanges';
import { rowStates } from '../rowStates';
import { isStart } from '../runningActivities';

type Way = UiOf<'Welfare/TimeExchange.com_tips.lst_item_item.lst_tips_item'>;

const SOURCE_TEXT = 108197;
const FIELD_DROP = 3;

/**
 * Page with rewards in exchange for items that the player has found. Each offer can be taken a limited number of times.
 */
export class ActivityExchangeLimitedTime extends ActivityPage<'Welfare/TimeExchange'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1028;
  private offers: Exchange[] = [];

  constructor() {
    super('Welfare/TimeExchange');
    this.view.getChild('btn_from').onSwitch(this, this.onClickFrom);
  }

  override onDisplay(record: ActivityParam): boolean {
    const isShown = super.onDisplay(record);
    this.view.getChild('com_tips').visible = false;
    stage.on('up', this, this.onMouseUP);
    return isShown;
  }

  refresh(activity: ActivityInfo): void {
    const { activityId, temActivityDefine: define } = activity;
    const dropsOnField = splitList(define.dropid).some((drop) => Number(drop.split(':')[0]) === FIELD_DROP);
    this.view.setPage('c_type', dropsOnField);
    this.offers = rowStates(activity).map(({ id, row }) => ({
      id,
      cost: String(row.cost),
      rewards: String(row.rewards),
      left: ActivityLogic.getLeftNum(activity, id),
    }));
    const list = this.view.getChild('lst_exchange');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/exchange_row'>) => {
      const offer = this.offers[index];
      const isReminded = ActivityLogic.inst.isExchangeRecord(offer.id);
      drawExchangeRow(item, offer, isReminded, () => this.exchange(activityId, offer));
      if (!isStart(activityId)) item.getChild('btn_cost').enabled = false;
      const remind = item.getChild('btn_remind');
      remind.selected = isReminded;
      remind.offAll(this);
      remind.onClick(this, () => this.onClickTip(offer.id, remind.selected));
    });
    list.numItems = this.offers.length;
    this.view.getChild('com_empty').visible = !this.offers.length;
    if (this.view.getChild('com_tips').visible) this.drawSources();
  }

  private exchange(activityId: number, offer: Exchange): void {
    if (!payOrSource(offer.cost)) return;
    if (needsWindow(mostExchanges(offer)))
      openPanel(PanelManageIdx.ACTIVITY_EXCHANGE_VALUE, { activityId, temID: offer.id });
    else ActivityLogic.sendExchangeReq(activityId, offer.id);
  }

  private onClickTip(offer: number, isReminded: boolean): void {
    ActivityLogic.inst.setExchangeRecord(offer, isReminded);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: this.binding.m_activityId }]);
  }

  // Places where the player finds the required items

  private onClickFrom(): void {
    const box = this.view.getChild('com_tips');
    box.visible = !box.visible;
    if (box.visible) this.drawSources();
  }

  private drawSources(): void {
    const box = this.view.getChild('com_tips');
    const costs = this.offers.flatMap(({ cost }) => splitList(cost).map((entry) => entry.split(':').map(Number)));
    const items = [...new Set(costs.map(([, id]) => id))];
    const list = box.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Welfare/TimeExchange.com_tips.lst_item_item'>) => {
      const id = items[index];
      const row = itemRow(id);
      ComSlot.setComSlot(item.getChild('com_slot'), `${ComSlot.ITEM}:${id}:0`, false);
      item.getChild('text_name').text = row?.name ?? '';
      item.getChild('text_num').text = TemplateReader.getLanguageById2(Text.IN_STOCK, CharData.getResValue(id));
      const sources = TemplateReader.getDropFromById(row?.drop ?? '') ?? [];
      const ways = item.getChild('lst_tips');
      const needed = Math.max(...costs.filter((cost) => cost[1] === id).map(([, , count]) => count));
      ways.setRenderer(this, (at: number, way: Way) => this.onRenderPathItem(way, sources[at], id, needed));
      ways.numItems = sources.length;
      ways.height = Math.max(sources.length * 50, 30);
      item.height = 70 + ways.height;
    });
    list.numItems = items.length;
  }

  private onRenderPathItem(way: Way, source: Source, item: number, needed: number): void {
    way.getChild('text_tips').text = TemplateReader.getLanguageById2(SOURCE_TEXT, source.name);
    const go = way.getChild('btn_in');
    go.offAll(this);
    go.onClick(this, () => {
      const obstacle = obstacleOf(source, item);
      if (obstacle) prompt(obstacle);
      else ManageBasis.PanelManage.Jump(source.pl_id, linkParameters(source, item, needed, null));
    });
  }

  private onMouseUP({ stageX, stageY }: PointerInfo): void {
    const box = this.view.getChild('com_tips');
    const isOn = (part: UiObject) => {
      const { x, y } = part.stageToLocal(stageX, stageY);
      return x >= 0 && y >= 0 && x < part.width && y < part.height;
    };
    if (!isOn(box) && !isOn(this.view.getChild('btn_from'))) box.visible = false;
  }
}
