import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { slotContent } from '../../ui/widgets/slotContent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { rowById } from '../activityRows';
import { isStart } from '../runningActivities';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const POINTS_TEXT = 108474;
const LEFT_TEXT = 108471;
const ASK_RECHARGE_TEXT: TextId = 1019002;

/** Goods that cost points of the activity. */
export class ActivityPointsShop extends ActivityPage<'Activity/PayExchange'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1028;

  private goods: number[] = [];

  constructor() {
    super('Activity/PayExchange');
  }

  override onDisplay(record: ActivityParam): boolean {
    this.goods = [];
    return super.onDisplay(record);
  }

  refresh(activity: ActivityInfo): void {
    const { activityId, mapItem } = activity;
    const points = activity.mapOtherInfo.value ?? 0;
    this.view.getChild('text_dec').text = TemplateReader.getLanguageById2(POINTS_TEXT, points);
    // Sold-out goods come last. Otherwise goods are sorted by id, and the ids are compared as text: 10 comes before 9.
    const isKnown = (id: number) => !!(activity.getGMReward(id) ?? rowById(activity, id));
    const ids = [...mapItem.keys()].filter(isKnown).map(String).sort().map(Number);
    const isLeft = (id: number) => (mapItem.get(id)?.leftNum ?? 0) > 0;
    const sorted = [...ids.filter(isLeft), ...ids.filter((id) => !isLeft(id))];
    const goods = (this.goods = keepRows(this.goods, sorted, (id) => id));
    const list = this.view.getChild('lst_exchange');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/PayExchange.lst_exchange_item'>) => {
      const id = goods[index];
      const gift = activity.getGMReward(id);
      const row = rowById(activity, id);
      const rewards = String(gift?.rewards ?? row?.rewards);
      const price = Number(gift?.price ?? row?.cost);
      const stock = mapItem.get(id)?.leftNum ?? 0;
      const isReminded = activity.customParam?.get(id) ?? true;
      const [type, thing] = rewards.split(':').map(Number);
      item.name = `good_${id}`;
      item.setPage('c_state', stock > 0 ? 0 : 1);
      ComSlot.setComSlot(item.getChild('com_slot_item'), rewards);
      item.getChild('text_name').text = slotContent(type, thing).name;
      item.getChild('text_dec').text = TemplateReader.getLanguageById2(Text.PLAIN_POINTS, price);
      const color = stock > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
      item.getChild('text_num').text = TemplateReader.getLanguageById2(
        LEFT_TEXT,
        ComFunConfig.frameColor(String(stock), color),
      );
      const remind = item.getChild('btn_remind');
      remind.selected = isReminded;
      remind.offAll(this);
      remind.onClick(this, () => {
        activity.setReminder(id, remind.selected);
        GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
      });
      const button = item.getChild('btn_cost');
      button.setPage('c_state', stock > 0 && points >= price ? CLAIMABLE : 0);
      button.getChild('title').text = TemplateReader.getLanguageById(stock > 0 ? Text.REDEEM : Text.SOLD_OUT);
      button.enabled = stock > 0;
      button.showRedPoint(isReminded && stock > 0 && points >= price);
      button.offAll(this);
      button.onClick(this, () => {
        if (points >= price) ActivityLogic.sendGetReward(activityId, id);
        else if (isStart(activityId)) askRecharge();
        else prompt(Text.EVENT_CLOSED);
      });
    });
    list.numItems = goods.length;
  }
}

function askRecharge(): void {
  const content = TemplateReader.getLanguageById(ASK_RECHARGE_TEXT);
  const okHandler = Callback.of(null, () => void openPanel(PanelManageIdx.RECHARGE_DLG, { tab: 0 }));
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.QUESTION, content, okHandler });
}
