import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { Proto, type Reply } from '../proto/Proto';
import { ObtainItemDialogData } from '../ui/widgets/ObtainItemDialogData';
import { showRewards } from '../ui/widgets/showRewards';
import { BagData } from './BagData';
import * as levels from './placeLevels';
import * as gems from './setGems';
import * as wearing from './wearing';

const { API } = Proto;

/** Milliseconds in which updates of the bag are combined into one event. */
const COMBINE_MS = 400;
const QUIET_MS = 251;
const USED_TEXT = 110105;
const GO_TO_MONSTER_TEXT = 110100;
const LAST_BOUGHT_TEXT = 105785;
const BOUGHT_TEXT = 713070;
const TRADED_TEXT = 110208;
const UNSELLABLE = '-1';

/** Values of `funid` for items whose contents can be viewed. */
const BOXES: readonly number[] = [1, 2, 3, 5, 11, 13, 101, 108];
const LEADS_TO_MONSTER: readonly number[] = [GameDataConfig.ITEM_USE_FUNID_110, GameDataConfig.ITEM_USE_FUNID_114];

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

/** Sends the requests to load, use and sell items, and handles the replies. */
export class BagLogic {
  private static _inst: BagLogic | null = null;

  static laseUseItemId = 0;
  static laseShopId = 0;
  static m_aryAutoCreateItems: string[] = [];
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
    Requests.send(API.ProtoItem_ItemGetItemInfoReq, null, { context: true });
  }

  static recvBagInfo(reply: Reply<'ProtoItem_ItemGetItemInfoReq'>): void {
    // Items that are missing in the reply were lost while there was no connection, so clear the bag first. Some servers
    // leave the equipment out of this reply; it must then stay.
    if (Requests.answered && (Requests.areNamed || reply.itemInfoResp.some(({ equipUid }) => equipUid)))
      BagData.clearData();
    BagData.inst.init(reply);
    GameEventManager.event(GameEventType.BAG_UPDATE);
  }

  static recvBagItemUpdate(push: Reply<'ProtoItem_ItemUpdateReq'>): void {
    const { inst } = BagLogic;
    for (const item of push.itemInfo) BagData.inst.updateItem(item);
    if (!inst.updateCount) timer.once(COMBINE_MS, inst, inst.sendChangeEvent);
    inst.updateCount++;
    const material = push.itemInfo.some(
      ({ itemId }) =>
        Number(TemplateReader.getTemplateById('Item', itemId)?.type) === GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL,
    );
    if (material) GameEventManager.event(GameEventType.BAG_GET_MATERIAL);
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

  static sendUseItem(use: ItemUse): void {
    const { itemID, itemNum, buyNum, shopID, isReturn = 0, selectItem, selectLv, cityId } = use;
    const itemDefStr = cityId ? String(cityId) : selectLv ? `0:${selectLv}:0` : selectItem;
    const itemInfo = [{ itemId: itemID, num: itemNum, buyNum, shopId: shopID }];
    if (Requests.send(API.ProtoItem_ItemUseItemReq, { itemInfo, isReturn, itemDefStr }, { once: true, wait: 2 }))
      BagLogic.storeLastUse(itemID, shopID);
  }

  static sendUseItemEx({ aryItems }: { aryItems: ItemUse[] }): void {
    const itemInfo = aryItems.map(({ itemID, itemNum, buyNum, shopID }) => ({
      itemId: itemID,
      num: itemNum,
      buyNum,
      shopId: shopID,
    }));
    if (Requests.send(API.ProtoItem_ItemUseItemReq, { itemInfo }, { once: true, wait: 2 })) BagLogic.storeLastUse(0);
  }

  /**
   * Stores the used item and its shop entry, because the reply does not name them. 0 means an ordinary item, whose
   * reply needs neither.
   */
  private static storeLastUse(itemId: number, shopId = 0): void {
    BagLogic.laseUseItemId = itemId;
    BagLogic.laseShopId = shopId;
  }

  static recvUseItem({ itemInfo }: Reply<'ProtoItem_ItemUseItemReq'>): void {
    const record = new ObtainItemDialogData();
    for (const item of itemInfo) {
      if (item.propStr) record.aryEquip.push(item);
      else
        record.item.push(
          `${item.itemType || GameDataConfig.COST_TYPE_ITEM}:${item.itemId}:${num(item.num)}${item.owned === 1 ? ':1' : ''}`,
        );
    }
    const { laseUseItemId: used, laseShopId: shop } = BagLogic;
    BagLogic.storeLastUse(0);
    const { PanelManage } = ManageBasis;
    if (BagLogic.isBuildAutoCreateItem(used)) {
      if (shop) {
        prompt(BagData.inst.getItemNum(used) ? BOUGHT_TEXT : LAST_BOUGHT_TEXT);
      } else {
        prompt(USED_TEXT);
        if (!PanelManage.getPanelById(PanelManageIdx.BUILD_AUTO_CREATE_RESULT, false)?.parent)
          PanelManage.showPanel(PanelManageIdx.BUILD_AUTO_CREATE_RESULT, record);
      }
    }
    const row = TemplateReader.getTemplateById('Item', used);
    const kind = Number(row?.type) === GameDataConfig.ITEM_TYPE_USE ? Number(row?.funid) : 0;
    if (kind === GameDataConfig.ITEM_USE_FUNID_15) prompt(TRADED_TEXT);
    if (LEADS_TO_MONSTER.includes(kind)) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        content: TemplateReader.getLanguageById(GO_TO_MONSTER_TEXT),
        okHandler: Callback.of(null, BagLogic.jumpMonster, [used]),
      });
    } else if (kind >= GameDataConfig.ITEM_USE_FUNID_111 && kind <= GameDataConfig.ITEM_USE_FUNID_115) {
      prompt(USED_TEXT);
    } else if (
      (record.item.length || record.aryEquip.length) &&
      !PanelManage.getPanelById(PanelManageIdx.WAREHOUSE_DLG, false)?.parent
    ) {
      PanelManage.showPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, record);
    }
  }

  static sendSellItem({ itemID, itemNum }: { itemID: number; itemNum: number }): void {
    Requests.send(API.ProtoItem_ItemSellItemReq, { itemInfo: { itemId: itemID, num: itemNum } }, { once: true });
  }

  static recvSellItem({ itemInfo }: Reply<'ProtoItem_ItemSellItemReq'>): void {
    GameEventManager.event(GameEventType.BAG_UPDATE);
    const price = TemplateReader.getTemplateById('Item', itemInfo?.itemId)?.price ?? UNSELLABLE;
    if (!itemInfo || price === UNSELLABLE) return;
    const [type, id, each] = price.split(':');
    showRewards(`${type}:${id}:${Number(each) * num(itemInfo.num)}`);
  }

  static sendExchangeItem(uid: number): void {
    Requests.send(API.ProtoItem_ItemExchangeItemReq, { exchangeItemUid: uid }, { once: uid });
  }

  static recvExchangeItem(): void {
    prompt(Text.EXCHANGED);
  }

  /** Another player has used an item whose effect also helps this player. */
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

  static getItemType(item: RowOf<'Item'> | null | undefined): boolean {
    return Number(item?.type) === GameDataConfig.ITEM_TYPE_USE && BOXES.includes(Number(item?.funid));
  }

  /** Ids of the items for automatic building that the shop sells. */
  static getBuildAutoCreateItems(): string[] {
    if (!BagLogic.m_aryAutoCreateItems.length) {
      BagLogic.m_aryAutoCreateItems = (
        TemplateReader.getShopByType(GameDataConfig.SHOP_TYPE_BUILD_AUTO_CREATE) ?? []
      ).map((row) => row.item.split(':')[1]);
    }
    return BagLogic.m_aryAutoCreateItems;
  }

  static isBuildAutoCreateItem(itemId: number | string): boolean {
    return BagLogic.getBuildAutoCreateItems().includes(String(itemId));
  }

  static jumpMonster(itemId: number): void {
    ManageBasis.PanelManage.Jump('4:0', `ResourceJumpSpecialID:3_${itemId}`);
  }

  // Functions for equipment, gems and levels, implemented in other files

  readonly wornEquip = wearing.wornEquip;
  readonly getOtherSuitSame = wearing.getOtherSuitSame;
  readonly onClickAuto = wearing.onClickAuto;
  static readonly sendQuickSaveEquipReq = wearing.sendQuickSaveEquipReq;
  static readonly recvEquipUpdate = wearing.recvEquipUpdate;
  static readonly sendUninstallEquipmentReq = wearing.sendUninstallEquipmentReq;
  static readonly recvUninstallEquipment = wearing.recvUninstallEquipment;
  static readonly sendDecomposeEquipmentReq = wearing.sendDecomposeEquipmentReq;
  static readonly recvDecomposeEquipmentResp = wearing.recvDecomposeEquipmentResp;
  static readonly sendSmithyGetQuickSaveEquipReq = wearing.sendSmithyGetQuickSaveEquipReq;
  static readonly recvEquipmentInfo = wearing.recvEquipmentInfo;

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
