import { sendGetReward } from '../claims';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource } from '../../ui/widgets/costLine';
import type { ActivityBinding } from '../ActivityBinding';
import type { ActivityInfo } from '../ActivityInfo';
import { rowsOf, tablesOf } from '../activityRows';
import { showCostOn } from '../stateButton';
import { TASKS_ORDER } from './warOrderRules';

const BOUGHT_TEXT = 108178;
/** Value of `type` for goods that can be bought again each day. */
const PER_DAY = 1;

type GoodsItem = UiOf<'WarOrder/CrossWar_type2.lst_rew_item'>;

/** Pages of the controller `c_state` in the shop. */
enum GoodsState {
  LEVEL_TOO_LOW,
  FOR_SALE,
  SOLD_OUT,
}

/** An offer in the shop of a war order. */
export interface Goods {
  id: number;
  /** Level of the war order that the player needs. */
  warorderlv: number;
  price: string;
  /** How many times the offer can be bought. */
  time: number;
  type: number;
  rewards: string;
}

/** The shop of a war order. The goods cost items, and some can be bought only from a certain level of the war order. */
export class WarOrderShop {
  constructor(
    private readonly view: UiComponent<'WarOrder/CrossWar_type2'>,
    private readonly binding: ActivityBinding,
  ) {}

  /** Lists the goods for a player who has reached `level`. */
  updateRews({ mapItem }: ActivityInfo, goods: readonly Goods[], level: number): void {
    const list = this.view.getChild('lst_rew');
    list.setRenderer(this, (index: number, item: GoodsItem) => {
      const purchasesLeft = mapItem.get(goods[index].id)?.leftNum ?? 0;
      this.drawGoods(item, goods[index], goodsState(goods[index], purchasesLeft, level), purchasesLeft);
    });
    list.numItems = goods.length;
  }

  /** Draws an offer of the shop, with the number of purchases: "Today: 1/3". */
  private drawGoods(item: GoodsItem, offer: Goods, state: GoodsState, purchasesLeft: number): void {
    const { id, warorderlv: neededLevel, price, time: mostPurchases, type, rewards } = offer;
    item.name = `goods_${id}`;
    item.setPage('c_state', state);
    ComSlot.setComSlot(item.getChild('com_slot_item'), rewards);
    item.getChild('title').text = itemRow(Number(rewards.split(':')[1]))?.name ?? '';
    item.getChild('text_level').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, neededLevel);
    const purchases = mostPurchases - purchasesLeft;
    const purchasesText = type === PER_DAY ? Text.TODAY_OF : BOUGHT_TEXT;
    item.getChild('text_paytime').text = TemplateReader.getLanguageById2(purchasesText, purchases, mostPurchases);
    const button = item.getChild('btn_buy');
    button.enabled = state === GoodsState.FOR_SALE;
    showCostOn(button, price);
    button.offAll(this);
    button.onClick(this, this.doExchange, [offer]);
  }

  private doExchange({ id, rewards, price }: Goods): void {
    if (payOrSource(price)) sendGetReward(this.binding.m_activityId, id, rewards, price);
  }
}

/** Goods in the shop of a war order. In the war order of the task window, the second table contains tasks instead. */
export function goodsOf(activity: ActivityInfo): Goods[] {
  const table = tablesOf(activity)[1];
  return table && activity.temActivityDefine.id !== TASKS_ORDER ? rowsOf<Goods>(table) : [];
}

function goodsState({ warorderlv: neededLevel }: Goods, purchasesLeft: number, level: number): GoodsState {
  if (level < neededLevel) return GoodsState.LEVEL_TOO_LOW;
  return purchasesLeft > 0 ? GoodsState.FOR_SALE : GoodsState.SOLD_OUT;
}
