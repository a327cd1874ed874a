import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { canPay } from '../../core/costs';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { MessageBoxID } from '../../core/MessageBoxID';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice, showSource } from '../../ui/widgets/costLine';
import { ActivityGetBackLogic, fetched, type GetBackItemInfo, GETBACK_STATUS } from '../ActivityGetBackLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const ASK_GOLD_TEXT = 1019001;
const NOTHING_MISSED = 3;
const { NOT_GET, MONEY_GET } = GETBACK_STATUS;

/** Resources that the player missed yesterday. He can claim half of them for free, or all of them for a price. */
export class ActivityGetBack extends ActivityPage<'Welfare/GetBack'> {
  protected override readonly background = 'treasury';
  protected override readonly hero = 1008;
  private rows: GetBackItemInfo[] = [];

  constructor() {
    super('Welfare/GetBack', [GameEventType.GETBACK_RESOURCES_UPDATE]);
    ActivityGetBackLogic.isFirstShow = false;
    this.view.getChild('btn_half').onClick(this, () => ActivityGetBackLogic.sendReceiveMsg(0, true));
    this.view.getChild('btn_all').onClick(this, () => this.buy(0, this.open.length));
  }

  override onDisplay(record: ActivityParam): boolean {
    this.rows = [];
    return super.onDisplay(record);
  }

  private get open() {
    return ActivityGetBackLogic.resourcesArr.filter(({ status }) => status !== MONEY_GET);
  }

  refresh(): void {
    const { view, open } = this;
    const sorted = [...open, ...ActivityGetBackLogic.resourcesArr.filter(({ status }) => status === MONEY_GET)];
    // After a new day has begun, the list contains other features: remove the rows of the previous day.
    const rows = keepRows(this.rows, sorted, ({ functionId }) => functionId).filter((row) => sorted.includes(row));
    this.rows = rows;
    const hasFree = rows.some(({ status }) => status === NOT_GET);
    view.setPage('c_status', !rows.length ? NOTHING_MISSED : !open.length ? MONEY_GET : hasFree ? 0 : 1);
    const list = view.getChild('lst_getback');
    list.setRenderer(this, (index: number, item: UiOf<'Welfare/GetBack.lst_getback_item'>) => {
      const row = rows[index];
      const { functionId, status } = row;
      item.name = `missed_${functionId}`;
      item.setPage('c_status', status);
      item.getChild('text_name').text =
        TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, functionId)?.name ?? '';
      const rewards = status === MONEY_GET ? row.resoucesArr : fetched(row, false);
      const slots = item.getChild('lst_rewards');
      slots.itemRenderer = (at: number, slot: UiOf<'Common/Com_Slot_Default'>) => {
        const [, id, count] = rewards[at].split(':').map(Number);
        const shown = ComSlot.setComSlot(slot, rewards[at]);
        if (id === GameDataConfig.RESOURCE_ID_EXP) shown.showSetExp(count, ActivityGetBackLogic.rate);
      };
      slots.numItems = rewards.length;
      showPrice(item.getChild('com_cost_all'), ActivityGetBackLogic.price);
      for (const name of ['btn_half', 'btn_all'] as const) item.getChild(name).offAll(this);
      item.getChild('btn_half').showRedPoint(status === NOT_GET);
      item.getChild('btn_half').onClick(this, () => ActivityGetBackLogic.sendReceiveMsg(functionId, true));
      item.getChild('btn_all').onClick(this, () => this.buy(functionId, 1));
    });
    list.numItems = rows.length;
    showPrice(view.getChild('com_cost_all'), ActivityGetBackLogic.price, open.length);
    view.getChild('btn_half').showRedPoint(hasFree);
  }

  private buy(functionId: number, count: number): void {
    const [type, id, each] = ActivityGetBackLogic.price.split(':').map(Number);
    const cost = `${type}:${id}:${each * count}`;
    const fetch = () => ActivityGetBackLogic.sendReceiveMsg(functionId, false);
    if (!canPay(cost)) return showSource(cost);
    if (id !== GameDataConfig.RESOURCE_ID_GOLD) return fetch();
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.SHOP_USE_GOLD,
      price: each * count,
      about: () => this.open.length,
      content: TemplateReader.getLanguageById2(ASK_GOLD_TEXT, each * count),
      okHandler: Callback.of(null, fetch),
    });
  }
}
