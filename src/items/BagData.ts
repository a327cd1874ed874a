import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { type BagItem, numberOf, typeOf } from './BagItem';
import { ClearUpItemArray, ItemTemplateDataToArray } from './rewardTexts';
import { sortBag, sortBagTypeConsume, sortBagTypeFragment, sortedGems } from './bagOrder';

type WireItem = Messages['ProtoItem.ItemInfo'];
/** A piece of equipment in a message about suits. Its random attributes are a list, not a text as in `WireItem`. */
type WirePiece = Messages['ProtoSmithy.Equipment'];
type Id = number | string;

/**
 * All items and all equipment of the player. An item has one entry with its count, by its id. A piece of equipment has
 * an entry of its own, by its unique id, because equal pieces can have different random attributes.
 *
 * The server sends everything after the login (`init`), and later each item that has changed (`updateItem`). Windows
 * get sorted lists here.
 */
export class BagData {
  static readonly BAG_TYPE_CONSUME = 0;
  static readonly BAG_TYPE_FRAGMENT = 1;
  static readonly BAG_TYPE_MATERIAL = 2;
  static readonly BAG_TYPE_EQUIP = 3;
  static readonly ItemTemplateDataToArray = ItemTemplateDataToArray;
  static readonly ClearUpItemArray = ClearUpItemArray;
  private static _inst: BagData | null = null;

  /** Items by their id. */
  m_mapDataById = new Map<number, BagItem>();
  /** Pieces of equipment by their unique id. */
  m_mapEquipData = new Map<number, BagItem>();
  /** Gems by their kind, such as rubies, and by their id. */
  m_mapDiamonds = new Map<number, Map<number, WireItem>>();

  private constructor() {}

  static get inst(): BagData {
    return (BagData._inst ??= new BagData());
  }

  static clearData(): void {
    const bag = BagData.inst;
    bag.m_mapDataById = new Map();
    bag.m_mapEquipData = new Map();
    bag.m_mapDiamonds = new Map();
  }

  /** Replaces all items. Equipment stays, because some servers leave it out of this reply. */
  init(reply: Reply<'ProtoItem_ItemGetItemInfoReq'>): void {
    this.m_mapDataById = new Map();
    this.m_mapDiamonds = new Map();
    for (const item of reply.itemInfoResp) this.updateItem(item);
  }

  /** Stores an item with the count that the server has sent. With a count of 0, the player has no more of it. */
  updateItem(wire: WireItem): void {
    const row = TemplateReader.getTemplateById('Item', wire.itemId);
    if (!row) {
      console.error('temItem  is null !!!', wire);
      return;
    }
    const count = num(wire.num);
    const isEquipment = row.type === GameDataConfig.ITEM_TYPE_EQUIP;
    const store = isEquipment ? this.m_mapEquipData : this.m_mapDataById;
    // Two equal pieces of equipment can have different random attributes, so each piece has its own entry.
    const key = isEquipment ? wire.equipUid : wire.itemId;
    if (count <= 0) store.delete(key);
    else store.set(key, BagData.changeItemData(store.get(key) ?? null, wire));

    if (row.type !== GameDataConfig.ITEM_TYPE_GEM) return;
    // Gems are also listed by their kind.
    let gemsOfKind = this.m_mapDiamonds.get(row.funid);
    if (!gemsOfKind) this.m_mapDiamonds.set(row.funid, (gemsOfKind = new Map()));
    if (count <= 0) gemsOfKind.delete(wire.itemId);
    else gemsOfKind.set(wire.itemId, wire);
    GameEventManager.event(GameEventType.BAG_UPDATE_GEM);
  }

  /**
   * Stores the values of a message in an item. Updates an existing item in place, because other code may keep a
   * reference to it. Creates one if `item` is null.
   */
  static changeItemData(item: BagItem | null, wire: WireItem | WirePiece): BagItem {
    const changed = item ?? ({} as BagItem);
    changed.uid = wire.equipUid;
    changed.itemID = wire.itemId;
    // Messages about suits list single pieces, without a count.
    changed.itemNum = 'num' in wire ? num(wire.num) : 1;
    // `tab` is the suit in which the piece is worn; 0 for none.
    changed.isWear = wire.tab > 0 ? 1 : 0;
    changed.temItem = TemplateReader.getTemplateById('Item', wire.itemId);
    changed.tab = wire.tab || 0;
    changed.randProp = rollsOf(wire);
    return changed;
  }

  // Finding and counting owned items

  /** Number of these items in the bag. For equipment only 1 or 0: whether the player has any. */
  getItemNum(itemId: Id): number {
    const row = TemplateReader.getTemplateById('Item', itemId);
    if (!row) return 0;
    if (row.type === GameDataConfig.ITEM_TYPE_EQUIP) return this.getEquipHave(itemId) ? 1 : 0;
    return this.m_mapDataById.get(Number(itemId))?.itemNum ?? 0;
  }

  getItemInfo(uid: Id): BagItem | undefined {
    return this.m_mapEquipData.get(Number(uid));
  }

  getEquipHave(itemId: Id): boolean {
    return this.hasPiece((item) => item.itemID === Number(itemId));
  }

  /** Whether the player has such a piece that he does not wear yet. */
  getEquipCanSet(itemId: Id): boolean {
    return this.hasPiece((item) => item.itemID === Number(itemId) && !item.isWear);
  }

  getEquipCount(): number {
    return this.m_mapEquipData.size;
  }

  /** Number of pieces for a place of a suit, such as the helmet. */
  getEquipCountByFunid(position: Id): number {
    return this.equipment((item) => numberOf(item, 'funid') === Number(position)).length;
  }

  getItemArrayByItemType(itemType: Id): BagItem[] {
    const candidates = Number(itemType) === GameDataConfig.ITEM_TYPE_EQUIP ? this.equipment() : this.items();
    return candidates.filter((item) => typeOf(item) === Number(itemType)).sort(sortBag);
  }

  // Lists of items that windows show

  /** The tab of the bag that lists this item. */
  static getIdxByItem(item: Pick<BagItem, 'temItem'>): number {
    switch (typeOf(item)) {
      case GameDataConfig.ITEM_TYPE_ITEM:
      case GameDataConfig.ITEM_TYPE_USE:
      case GameDataConfig.ITEM_TYPE_CD:
        return BagData.BAG_TYPE_CONSUME;
      case GameDataConfig.ITEM_TYPE_HERO_FRAGMENT:
      case GameDataConfig.ITEM_TYPE_MOUNTS_FRAGMENT:
      case GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT:
        return BagData.BAG_TYPE_FRAGMENT;
      case GameDataConfig.ITEM_TYPE_EQUIP:
        return BagData.BAG_TYPE_EQUIP;
      default:
        return BagData.BAG_TYPE_MATERIAL;
    }
  }

  /** The items of a tab of the bag, in the order in which they are shown. */
  getItemArrayByBagType(bagType: Id): BagItem[] {
    const tab = Number(bagType);
    const candidates = tab === BagData.BAG_TYPE_EQUIP ? this.equipment((item) => !item.isWear) : this.items();
    const list = candidates.filter((item) => item.temItem && BagData.getIdxByItem(item) === tab);
    if (tab === BagData.BAG_TYPE_CONSUME) return list.sort(sortBagTypeConsume);
    return tab === BagData.BAG_TYPE_FRAGMENT ? sortBagTypeFragment(list) : list.sort(sortBag);
  }

  /**
   * Equipment that is not worn. `position` limits it to one place of a suit, such as the helmet; 0 means all places.
   */
  getEquipArrayByPos(position: Id): BagItem[] {
    const pieces = this.getItemArrayByBagType(BagData.BAG_TYPE_EQUIP);
    return Number(position) === 0
      ? pieces
      : pieces.filter((item) => item.tab === 0 && numberOf(item, 'funid') === Number(position));
  }

  /** Equipment that is not worn, by place of a suit. Key 0 has all of it. */
  getEquipMapByPos(): Record<number, BagItem[]> {
    const pieces = this.getEquipArrayByPos(0);
    const map: Record<number, BagItem[]> = { 0: pieces };
    for (const item of pieces) (map[numberOf(item, 'funid')] ??= []).push(item);
    return map;
  }

  /** The player's gems of one kind, such as rubies, or of all kinds. The highest levels come first. */
  getDiamondsAryByFunid(kind: Id): BagItem[] {
    const isAnyKind = Number(kind) === GameDataConfig.STONE_TYPE_ALL;
    const isOfKind = (gem: BagItem) => isAnyKind || numberOf(gem, 'funid') === Number(kind);
    return sortedGems(this.items().filter((item) => typeOf(item) === GameDataConfig.ITEM_TYPE_GEM && isOfKind(item)));
  }

  private items(): BagItem[] {
    return [...this.m_mapDataById.values()];
  }

  private equipment(keep: (item: BagItem) => boolean = () => true): BagItem[] {
    return [...this.m_mapEquipData.values()].filter(keep);
  }

  /**
   * Whether the player has a piece of equipment that fulfils `is`. Creates no array, because costs, lists and red dots
   * need this very often.
   */
  private hasPiece(is: (item: BagItem) => boolean): boolean {
    for (const item of this.m_mapEquipData.values()) if (is(item)) return true;
    return false;
  }
}

/** Number of items with this id that the player owns. */
export const ownedCount = (id: Id) => BagData.inst.getItemNum(id);

/**
 * Random attributes of a piece of equipment. Each text has up to four fields, such as "atk_700_0_0". A fifth field "1"
 * means that the attribute has its highest value.
 */
function rollsOf(wire: WireItem | WirePiece): BagItem['randProp'] {
  const attributes = 'prop' in wire ? wire.prop : wire.propStr.split(',').map((prop) => ({ prop, isMax: 0 }));
  return attributes
    .filter(({ prop }) => prop)
    .map(({ prop, isMax }) => {
      const fields = prop.split('_');
      return { prop: fields.slice(0, 4).join('_'), isMax: fields[4] === '1' || isMax === 1 };
    });
}
