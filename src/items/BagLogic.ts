import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests, Wait } from '../core/Requests';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { BagData } from './BagData';
import * as levels from './placeLevels';
import * as gems from './setGems';
import * as equipRequests from './equipRequests';
import * as wearing from './wearing';
import { showUsedItem } from './usedItems';

const { API } = Proto;

// After an update of the bag, `BAG_UPDATE` follows once for all updates of `COMBINE_MS`. If no further one comes in the
// next `QUIET_MS`, `BAG_UPDATE_FOR_BUILD` follows, whose listeners do more work.
const COMBINE_MS = 400;
const QUIET_MS = 251;
const UNSELLABLE = '-1';
/** `Requests.answered` for a reply to `sendBagInfo`. */
const REQUESTED = true;

/** Values of `funid` for items whose contents can be viewed. */
const BOXES: readonly number[] = [1, 2, 3, 5, 11, 13, 101, 108];
export interface ItemUse {
  itemID: number;
  itemNum: number;
  buyNum?: number;
  /** Shop entry from which the item is bought, to be used at once. */
  shopID?: number;
  isReturn?: number;
  /** Reward that the player has chosen from the contents of a box item. */
  selectItem?: string;
  selectLv?: number;
  cityId?: number;
}

/** What the player has chosen for the use of an item. The server reads its form by the kind of the item. */
function choiceOf({ selectItem, selectLv, cityId }: ItemUse): string | undefined {
  if (cityId) return String(cityId);
  const monsterLevel = selectLv;
  return monsterLevel ? `0:${monsterLevel}:0` : selectItem;
}

/**
 * Sends the requests to load, use and sell items, and handles the replies. `BagData` stores the items.
 *
 * Requests for equipment are in files by subject: `wearing`, `placeLevels` and `setGems`. The whole game calls them as
 * members of this class, so the last part of the class refers to them.
 */
export class BagLogic {
  private static _inst: BagLogic | null = null;

  /** Id of the item that is being used, and its shop entry, from the request until its reply (`storeLastUse`). */
  static laseUseItemId = 0;
  static laseShopId = 0;
  /** Number of updates since the last `BAG_UPDATE` event. */
  updateCount = 0;

  static get inst(): BagLogic {
    return (BagLogic._inst ??= new BagLogic());
  }

  static receiveLogin(): void {}

  static clearData(): void {
    timer.clearAll(BagLogic.inst);
    BagLogic.inst.updateCount = 0;
    BagLogic.storeLastUse(0);
  }

  static sendBagInfo(): void {
    Requests.send(API.ProtoItem_ItemGetItemInfoReq, null, { context: REQUESTED });
  }

  /** Fills the bag with the player's items, after the login and after a lost connection. */
  static recvBagInfo(reply: Reply<'ProtoItem_ItemGetItemInfoReq'>): void {
    // Items that are missing in the reply were lost while there was no connection, so the bag is cleared first. But some
    // servers, which do not number their replies, can leave out the equipment: the bag must then keep it.
    const listsEquipment = Requests.repliesHaveNumbers || reply.itemInfoResp.some(({ equipUid }) => equipUid);
    const isRequested = Requests.answered === REQUESTED;
    if (isRequested && listsEquipment) BagData.clearData();
    BagData.inst.init(reply);
    GameEventManager.event(GameEventType.BAG_UPDATE);
  }

  /**
   * Updates the bag with changed items. Many updates can follow each other, so windows learn of them together, at most
   * once in `COMBINE_MS`. Only new materials for the smithy are reported at once.
   */
  static recvBagItemUpdate({ itemInfo: changedItems }: Reply<'ProtoItem_ItemUpdateReq'>): void {
    const { inst } = BagLogic;
    for (const item of changedItems) BagData.inst.updateItem(item);
    if (!inst.updateCount) timer.once(COMBINE_MS, inst, inst.sendChangeEvent);
    inst.updateCount++;
    const typeOf = (id: number) => Number(TemplateReader.getTemplateById('Item', id)?.type);
    const hasMaterial = changedItems.some(({ itemId }) => typeOf(itemId) === GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL);
    if (hasMaterial) GameEventManager.event(GameEventType.BAG_GET_MATERIAL);
  }

  private sendChangeEvent(): void {
    console.debug(`${this.updateCount} updates of the bag combined into one event`);
    this.updateCount = 0;
    GameEventManager.event(GameEventType.BAG_UPDATE);
    timer.once(QUIET_MS, this, this.sendQuietEvent);
  }

  private sendQuietEvent(): void {
    if (!this.updateCount) GameEventManager.event(GameEventType.BAG_UPDATE_FOR_BUILD);
  }

  // Using and selling items

  /** Uses an item. With `buyNum` and `shopID`, the same request buys the missing ones. */
  static sendUseItem(use: ItemUse): void {
    const { itemID, itemNum, buyNum, shopID, isReturn = 0 } = use;
    const itemInfo = [{ itemId: itemID, num: itemNum, buyNum, shopId: shopID }];
    const request = { itemInfo, isReturn, itemDefStr: choiceOf(use) };
    if (Requests.send(API.ProtoItem_ItemUseItemReq, request, { once: true, wait: Wait.BLOCKED_INPUT }))
      BagLogic.storeLastUse(itemID, shopID);
  }

  /** Uses several kinds of items with one request. */
  static sendUseItemEx({ aryItems }: { aryItems: ItemUse[] }): void {
    const itemInfo = aryItems.map(({ itemID, itemNum, buyNum, shopID }) => ({
      itemId: itemID,
      num: itemNum,
      buyNum,
      shopId: shopID,
    }));
    if (Requests.send(API.ProtoItem_ItemUseItemReq, { itemInfo }, { once: true, wait: Wait.BLOCKED_INPUT }))
      BagLogic.storeLastUse(0);
  }

  /**
   * Stores the used item and its shop entry, because the reply does not name them. 0 means an ordinary item, whose
   * reply needs neither.
   */
  private static storeLastUse(itemId: number, shopId = 0): void {
    BagLogic.laseUseItemId = itemId;
    BagLogic.laseShopId = shopId;
  }

  /** Called when items have been used: shows what the player gets from them. */
  static recvUseItem({ itemInfo }: Reply<'ProtoItem_ItemUseItemReq'>): void {
    const { laseUseItemId: usedItem, laseShopId: shopEntry } = BagLogic;
    BagLogic.storeLastUse(0);
    showUsedItem(usedItem, !!shopEntry, itemInfo);
  }

  static sendSellItem({ itemID, itemNum }: { itemID: number; itemNum: number }): void {
    Requests.send(API.ProtoItem_ItemSellItemReq, { itemInfo: { itemId: itemID, num: itemNum } }, { once: true });
  }

  /** Shows what the player gets for the sold items. */
  static recvSellItem({ itemInfo }: Reply<'ProtoItem_ItemSellItemReq'>): void {
    GameEventManager.event(GameEventType.BAG_UPDATE);
    const price = TemplateReader.getTemplateById('Item', itemInfo?.itemId)?.price ?? UNSELLABLE;
    if (!itemInfo || price === UNSELLABLE) return;
    const [type, id, priceOfOne] = price.split(':');
    showRewards(`${type}:${id}:${Number(priceOfOne) * num(itemInfo.num)}`);
  }

  static sendExchangeItem(uid: number): void {
    Requests.send(API.ProtoItem_ItemExchangeItemReq, { exchangeItemUid: uid }, { once: uid });
  }

  static recvExchangeItem(): void {
    prompt(Text.EXCHANGED);
  }

  /** Another player has used an item that also strengthens this player's heroes: shows who and which. */
  static recvItemBuffNoticeResp(notice: Reply<'ProtoItem_ItemBuffNoticeReq'>): void {
    openPanel(PanelManageIdx.COMMON_USE_BUFF, {
      playerUID: num(notice.usedPlayerUid),
      playerName: notice.usedPlayerName,
      itemID: notice.itemId,
      itemValue: notice.useNum,
      serverID: notice.serverId,
      legionUID: num(notice.factionUid),
      legionJob: notice.factionJob,
      endTime: num(notice.endTime),
    });
  }

  static sendItemBuffNoticeReq(): void {}

  // Kinds of items

  /** Whether the item is a box whose contents can be viewed. */
  static getItemType(item: RowOf<'Item'> | null | undefined): boolean {
    return Number(item?.type) === GameDataConfig.ITEM_TYPE_USE && BOXES.includes(Number(item?.funid));
  }

  // Functions for equipment, gems and levels, implemented in other files

  readonly wornEquip = wearing.wornEquip;
  readonly getOtherSuitSame = wearing.getOtherSuitSame;
  readonly onClickAuto = wearing.onClickAuto;
  static readonly sendQuickSaveEquipReq = wearing.sendQuickSaveEquipReq;
  static readonly recvEquipUpdate = wearing.recvEquipUpdate;
  static readonly sendUninstallEquipmentReq = equipRequests.sendUninstallEquipmentReq;
  static readonly recvUninstallEquipment = equipRequests.recvUninstallEquipment;
  static readonly sendDecomposeEquipmentReq = equipRequests.sendDecomposeEquipmentReq;
  static readonly recvDecomposeEquipmentResp = equipRequests.recvDecomposeEquipmentResp;
  static readonly sendSmithyGetQuickSaveEquipReq = equipRequests.sendSmithyGetQuickSaveEquipReq;
  static readonly recvEquipmentInfo = equipRequests.recvEquipmentInfo;

  static readonly sendSmithySetStone = gems.sendSmithySetStone;
  static readonly recvSmithySetStone = gems.recvSmithySetStone;
  static readonly sendSmithyTakeStone = gems.sendSmithyTakeStone;
  static readonly recvSmithyTakeStone = gems.recvSmithyTakeStone;
  static readonly sendSmithyStoneEquipReq = gems.sendSmithyStoneEquipReq;
  static readonly recvSmithyStoneEquipResp = gems.recvSmithyStoneEquipResp;

  static readonly IntenPos = levels.gainsFrom;
  static readonly sendIntensifyOnePartReq = levels.sendIntensifyOnePartReq;
  static readonly recvIntensifyOnePartResp = levels.recvIntensifyOnePartResp;
  static readonly sendIntensifyAllPartReq = levels.sendIntensifyAllPartReq;
  static readonly recvIntensifyAllPartResp = levels.recvIntensifyAllPartResp;
  static readonly floatTips = levels.floatTips;
}
