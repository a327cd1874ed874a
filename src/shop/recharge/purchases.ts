import { costCount } from '../../core/costs';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { currentGuideStep, guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests, Wait } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiObject } from '../../engine/ui/UiObject';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { ItemEffectTweenData } from '../../ui/framework/ItemEffectTweenData';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ShopRow } from '../ShopItemData';
import { SHOP_LABELS } from '../shopLabels';
import { ShopLogic, itemOf } from '../ShopLogic';

const { API } = Proto;

export interface Purchase {
  shopType: number;
  shopId: number;
  buyTimes: number;
  /** 1: pay with discount cards. */
  flowerCard: number;
}

/** Start and target of the animation in which bought goods fly to the bag. */
export interface Flight {
  targetCom: UiObject | null;
  dropComX: number;
  dropComY: number;
}

/** Buys goods. With `flight`, the bought goods fly to the bag. Without `flight`, a window shows them. */
export function sendShopBuyShopItemReq(
  { shopType, shopId, buyTimes, flowerCard }: Purchase,
  flight: Flight | null = null,
): void {
  if (buyTimes <= 0) {
    console.log(' buyTimes must gt 0 ');
    return;
  }
  Requests.send(
    API.ProtoShop_ShopBuyShopItemReq,
    { shopType, shopId, buyTimes, flowerCard },
    // `once` prevents a second purchase until the reply arrives, and `Wait.BLOCKED_INPUT` every other tap.
    { once: true, wait: Wait.BLOCKED_INPUT, guide: currentGuideStep(), context: flight },
  );
}

/** The player has bought goods: updates his purchase counts, and shows what he has got. */
export function recvShopBuyShopItemResp({
  playerShopItemInfo: counts,
  nowBuyTimes: pieces,
}: Reply<'ProtoShop_ShopBuyShopItemReq'>): void {
  // The tutorial may have asked the player to buy something.
  guideDone();
  const row = TemplateReader.getTemplateById(TemplateReader.SHOP, counts?.shopId);
  if (!counts || !row) return;
  reportPurchase(row, pieces);
  // Several shops may sell the same goods.
  const allGoods = [...ShopLogic.inst.m_mapShopData.values()].flatMap(({ aryItem }) => aryItem);
  const boughtGoods = allGoods.filter(({ shopId }) => shopId === counts.shopId);
  const isInKnownShop = boughtGoods.length > 0;
  if (!isInKnownShop) return;
  for (const goods of boughtGoods) goods.update(counts);
  GameEventManager.event(GameEventType.SHOP_UPDATE);
  showBoughtGoods(multiplied(row.item, pieces));
}

/** Lets the goods fly to the bag, or lists them in a window if the purchase was sent without a `flight`. */
function showBoughtGoods(data: string): void {
  const flight = Requests.answered as Flight | null | undefined;
  if (flight) ManageBasis.TweenEffect.createGetItemEffect(Object.assign(new ItemEffectTweenData(), flight, { data }));
  else showRewards(data);
}

/** Reports a purchase to the statistics: the shop, what was paid, and what was bought. */
function reportPurchase(row: ShopRow, pieces: number): void {
  const itemRecord = (entry: string) => {
    const id = itemOf(entry);
    return {
      type: Number(entry.split(':')[0]),
      id,
      num: costCount(entry) * pieces,
      name: itemRow(id)?.name ?? '',
      after_num: CharData.getResValue(id),
    };
  };
  const shopName = getShopTypeName(row.type);
  ManageBasis.DataStatistics.ShopUpload(shopName, shopName, [itemRecord(row.cost)], [itemRecord(row.item)]);
}

function getShopTypeName(shopType: number): string {
  return `type:${shopType}  ${SHOP_LABELS[shopType] ?? ''}`;
}

/** Multiplies the count of a "type:id:count" entry by `pieces`. */
function multiplied(entry: string, pieces: number): string {
  const [type, id] = entry.split(':');
  return [type, id, costCount(entry) * pieces].join(':');
}
