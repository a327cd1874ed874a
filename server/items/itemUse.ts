import { GameDataConfig as Data } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { priceOf } from '../../src/shop/shopRules';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Request } from '../../src/proto/Proto';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, countInBag, pay, parseRewards } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { USE_FIXED, type Use, ownsUnit, RULES } from './itemRules';
import { type BagEntry, pieceEntry, givePiece } from './equipmentRecords';

// Using items from the bag. Only when all items of a request have been accepted are they taken and their effects begin.

/** Items of these kinds can be used in any number at once. */
const ANY_NUMBER: readonly number[] = [USE_FIXED, Data.ITEM_USE_FUNID_108];

type UsedItem = Request<'ProtoItem_ItemUseItemReq'>['itemInfo'][number];

/** Shops in which every player can buy missing items without a limit. */
const OPEN_SHOPS: readonly number[] = [
  Data.SHOP_TYPE_RES_BUNDLE,
  Data.SHOP_TYPE_EQUIP_MATERIAL,
  Data.SHOP_TYPE_BUILD_AUTO_CREATE,
];

/** Price of missing items. `shopId` is the product that contains them: one item, or several in a pack. */
function shopPrice(shopId: number, itemId: number, count: number): string {
  const product = row('SHOP', shopId);
  const [sold] = parseRewards(product?.item ?? '');
  need(product && OPEN_SHOPS.includes(product.type));
  need(sold?.type === ITEM && sold.id === itemId);
  const packs = count / sold.count;
  need(Number.isInteger(packs));
  return priceOf(product, packs);
}

/**
 * Refuses the use of items that the player cannot use or does not have. With the same request he can buy those that are
 * missing in his bag. The returned cost has the items from his bag and the price of the bought ones.
 */
function needUsable(
  { player }: Context,
  { itemId, num, buyNum: boughtCount, shopId }: UsedItem,
  choice: string,
): Use & { cost: string } {
  const countFromBag = Number(num);
  const count = countFromBag + boughtCount;
  const item = row('ITEM', itemId);
  need(item && RULES[item.funid] && count > 0);
  // Parts are materials, but players merge them by using them.
  const isPart = item.funid === Data.ITEM_USE_FUNID_108;
  need(item.type === Data.ITEM_TYPE_USE || isPart);
  const isNumberLimited = !ANY_NUMBER.includes(item.funid);
  need(!isNumberLimited || count <= numberSetting(Setting.MOST_USED_AT_ONCE));
  need(attributesOf(player)[LEVEL] >= item.useLv, Text.NOT_OPEN);
  need(countInBag(player, itemId) >= countFromBag, Text.NOT_ENOUGH);
  const price = boughtCount ? shopPrice(shopId, itemId, boughtCount) : '';
  // `pay` ignores an empty price.
  return { item, count, bought: boughtCount, choice, cost: `${ITEM}:${itemId}:${num},${price}` };
}

/**
 * Gives rewards and returns the entries of the reward window. Equal rewards share an entry, but a hero who was new has
 * another entry than the same hero given again.
 */
function giveAndList(context: Context, rewards: string): BagEntry[] {
  const { player } = context;
  const countedEntries = new Map<string, BagEntry & { num: number }>();
  const equipmentEntries: BagEntry[] = [];
  for (const { type, id, count } of parseRewards(rewards)) {
    const isEquipment = type === ITEM && Number(row('ITEM', id)?.type) === Data.ITEM_TYPE_EQUIP;
    if (isEquipment) {
      // Each item of equipment has an entry of its own, with its random attributes.
      for (let i = 0; i < count; i++) equipmentEntries.push(pieceEntry(player, givePiece(context, id)));
      continue;
    }
    // `owned` is 1 if the player has had this hero or troop type before.
    const owned = Number(ownsUnit(player, type, id));
    const key = `${type}:${id}:${owned}`;
    const entry = countedEntries.get(key) ?? { itemType: type, itemId: id, num: 0, owned };
    entry.num += count;
    countedEntries.set(key, entry);
    give(context, `${type}:${id}:${count}`);
  }
  return [...countedEntries.values(), ...equipmentEntries];
}

/** Uses one or more kinds of items from the bag. Missing items are bought. */
on('ProtoItem_ItemUseItemReq', ({ itemInfo: usedItems, itemDefStr: choice }, context) => {
  const isEachListedOnce = new Set(usedItems.map(({ itemId }) => itemId)).size === usedItems.length;
  need(usedItems.length && isEachListedOnce);
  const uses = usedItems.map((used) => needUsable(context, used, choice));
  const outcomes = uses.map((use) => RULES[use.item.funid](use, context));
  const costs = [...uses.map(({ cost }) => cost), ...outcomes.map((outcome) => outcome.costs)];
  pay(context, costs.filter(Boolean).join(','));
  for (const { effect } of outcomes) effect?.();
  const rewards = outcomes.map(({ gives }) => gives).filter(Boolean);
  return { itemInfo: giveAndList(context, rewards.join(',')) };
});
