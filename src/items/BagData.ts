import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import type { BagItem, RewardItem } from './BagItem';
import { gemKinds } from './gems';

type WireItem = Messages['ProtoItem.ItemInfo'];
/** A piece of equipment in a message about suits. Its random attributes are a list, not a text as in `WireItem`. */
type WirePiece = Messages['ProtoSmithy.Equipment'];
type Id = number | string;

/** Order of the item types in the tab of consumables. Other types come last. */
const CONSUME_RANK: Record<number, number> = { 3: 1, 10: 2, 9: 3, 8: 4, 2: 5, 11: 6, 4: 7 };
const LAST_RANK = 99;

const type = (item: BagItem) => Number(item.temItem?.type);
const column = (item: BagItem, name: keyof RowOf<'Item'>) => Number(item.temItem?.[name] ?? 0);

/** All items and all equipment of the player. */
export class BagData {
  static readonly BAG_TYPE_CONSUME = 0;
  static readonly BAG_TYPE_FRAGMENT = 1;
  static readonly BAG_TYPE_MATERIAL = 2;
  static readonly BAG_TYPE_EQUIP = 3;
  /** Position of each gem kind in the sort order, from 1, by kind. */
  static StoneMapWeight: Record<string, number> = {};
  private static _inst: BagData | null = null;

  m_mapDataById = new Map<number, BagItem>();
  m_mapEquipData = new Map<number, BagItem>();
  m_mapDiamonds = new Map<number, Map<number, WireItem>>();

  private constructor() {
    BagData.StoneMapWeight = Object.fromEntries(gemKinds().map((kind, i) => [kind, i + 1]));
  }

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

  updateItem(wire: WireItem): void {
    const row = TemplateReader.getTemplateById('Item', wire.itemId);
    if (!row) {
      console.error('temItem  is null !!!', wire);
      return;
    }
    const count = num(wire.num);
    const equipment = row.type === GameDataConfig.ITEM_TYPE_EQUIP;
    const store = equipment ? this.m_mapEquipData : this.m_mapDataById;
    const key = equipment ? wire.equipUid : wire.itemId;
    if (count <= 0) store.delete(key);
    else store.set(key, BagData.changeItemData(store.get(key) ?? null, wire));
    if (row.type !== GameDataConfig.ITEM_TYPE_GEM) return;
    const kind = row.funid;
    let gems = this.m_mapDiamonds.get(kind);
    if (!gems) this.m_mapDiamonds.set(kind, (gems = new Map()));
    if (count <= 0) gems.delete(wire.itemId);
    else gems.set(wire.itemId, wire);
    GameEventManager.event(GameEventType.BAG_UPDATE_GEM);
  }

  /**
   * Updates an existing record in place, because other code may keep a reference to it. Creates a record if `item` is
   * null.
   */
  static changeItemData(item: BagItem | null, wire: WireItem | WirePiece): BagItem {
    const record = item ?? ({} as BagItem);
    record.uid = wire.equipUid;
    record.itemID = wire.itemId;
    record.itemNum = 'num' in wire ? num(wire.num) : 1;
    record.isWear = wire.tab > 0 ? 1 : 0;
    record.temItem = TemplateReader.getTemplateById('Item', wire.itemId);
    record.tab = wire.tab || 0;
    record.randProp = rollsOf(wire);
    return record;
  }

  // Finding and counting owned items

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

  getEquipCanSet(itemId: Id): boolean {
    return this.hasPiece((item) => item.itemID === Number(itemId) && !item.isWear);
  }

  getEquipCount(): number {
    return this.m_mapEquipData.size;
  }

  getEquipCountByFunid(position: Id): number {
    return this.equipment((item) => column(item, 'funid') === Number(position)).length;
  }

  getItemArrayByItemType(itemType: Id): BagItem[] {
    const candidates = Number(itemType) === GameDataConfig.ITEM_TYPE_EQUIP ? this.equipment() : this.items();
    return candidates.filter((item) => type(item) === Number(itemType)).sort(BagData.sortBag);
  }

  // Lists of items that windows show

  static getIdxByItem(item: BagItem): number {
    switch (type(item)) {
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

  getItemArrayByBagType(bagType: Id): BagItem[] {
    const tab = Number(bagType);
    const candidates = tab === BagData.BAG_TYPE_EQUIP ? this.equipment((item) => !item.isWear) : this.items();
    const list = candidates.filter((item) => item.temItem && BagData.getIdxByItem(item) === tab);
    if (tab === BagData.BAG_TYPE_CONSUME) return list.sort(BagData.sortBagTypeConsume);
    return tab === BagData.BAG_TYPE_FRAGMENT ? BagData.sortBagTypeFragment(list) : list.sort(BagData.sortBag);
  }

  /**
   * Equipment that is not worn. `position` limits it to one place of a suit, such as the helmet; 0 means all places.
   */
  getEquipArrayByPos(position: Id): BagItem[] {
    const pieces = this.getItemArrayByBagType(BagData.BAG_TYPE_EQUIP);
    return Number(position) === 0
      ? pieces
      : pieces.filter((item) => item.tab === 0 && column(item, 'funid') === Number(position));
  }

  getEquipMapByPos(): Record<number, BagItem[]> {
    const pieces = this.getEquipArrayByPos(0);
    const map: Record<number, BagItem[]> = { 0: pieces };
    for (const item of pieces) (map[column(item, 'funid')] ??= []).push(item);
    return map;
  }

  getDiamondsAryByFunid(kind: Id): BagItem[] {
    const isAnyKind = Number(kind) === GameDataConfig.STONE_TYPE_ALL;
    return this.items()
      .filter(
        (item) => type(item) === GameDataConfig.ITEM_TYPE_GEM && (isAnyKind || column(item, 'funid') === Number(kind)),
      )
      .sort(BagData.sortGemByFunId);
  }

  /** Whether `count` fragments are enough to merge them into at least one complete item. */
  static isReadyToMerge(row: RowOf<'Item'> | undefined, count: number): boolean {
    return Number(row?.funid) === GameDataConfig.ITEM_USE_FUNID_108 && count >= Number(String(row?.data).split(',')[0]);
  }

  // Sorting items and equipment

  static sortBag(this: void, a: BagItem, b: BagItem): number {
    if (type(a) === GameDataConfig.ITEM_TYPE_EQUIP && type(b) === GameDataConfig.ITEM_TYPE_EQUIP)
      return b.isWear - a.isWear || a.uid - b.uid;
    return column(b, 'quality') - column(a, 'quality') || b.itemID - a.itemID;
  }

  static sortBagTypeConsume(this: void, a: BagItem, b: BagItem): number {
    const ready = (item: BagItem) => Number(BagData.isReadyToMerge(item.temItem, item.itemNum));
    const rank = (item: BagItem) => CONSUME_RANK[type(item)] ?? LAST_RANK;
    return ready(b) - ready(a) || rank(a) - rank(b) || column(b, 'funid') - column(a, 'funid') || b.itemID - a.itemID;
  }

  static sortBagTypeFragment(list: BagItem[]): BagItem[] {
    const groups: ((item: BagItem) => boolean)[] = [
      (item) => type(item) === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT,
      (item) => type(item) === GameDataConfig.ITEM_TYPE_MOUNTS_FRAGMENT,
      (item) => type(item) === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && column(item, 'funid') === 1,
      (item) => type(item) === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && column(item, 'funid') !== 1,
    ];
    const ordered = [...list].sort(BagData.sortBag);
    return groups.flatMap((group) =>
      ordered.filter(group).sort((a, b) => column(b, 'quality') - column(a, 'quality') || b.itemNum - a.itemNum),
    );
  }

  static sortGemByFunId(this: void, a: BagItem, b: BagItem): number {
    const weight = (item: BagItem) => BagData.StoneMapWeight[column(item, 'funid')] ?? 0;
    return column(b, 'level') - column(a, 'level') || weight(a) - weight(b);
  }

  // Reward texts: "type:id:count[:owned]", separated by commas

  static ItemTemplateDataToArray(text: unknown): RewardItem[] {
    if (typeof text !== 'string' || !text) return [];
    return text.split(',').map((piece) => {
      const [itemType, itemID, count, owned] = piece.split(':');
      const item: RewardItem = { itemType, itemID, itemNum: Number(count) };
      if (owned !== undefined) item.owned = owned;
      return item;
    });
  }

  /** Reads the first item of each reward text, and adds up the counts of items with the same id. */
  static ClearUpItemArray(texts: string[]): string[] {
    const sums = new Map<number, RewardItem>();
    for (const text of texts) {
      const [item] = BagData.ItemTemplateDataToArray(text);
      if (!item) continue;
      const existing = sums.get(Number(item.itemID));
      if (existing) existing.itemNum += item.itemNum;
      else sums.set(Number(item.itemID), item);
    }
    return [...sums].sort(([a], [b]) => a - b).map(([, item]) => `${item.itemType}:${item.itemID}:${item.itemNum}`);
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
 * Random attributes. Each text has up to four fields. A fifth field "1" means that the attribute has its highest value.
 */
function rollsOf(wire: WireItem | WirePiece): BagItem['randProp'] {
  const entries = 'prop' in wire ? wire.prop : wire.propStr.split(',').map((prop) => ({ prop, isMax: 0 }));
  return entries
    .filter(({ prop }) => prop)
    .map(({ prop, isMax }) => {
      const fields = prop.split('_');
      return { prop: fields.slice(0, 4).join('_'), isMax: fields[4] === '1' || isMax === 1 };
    });
}
