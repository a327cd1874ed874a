import type { RowOf } from '../core/TemplateReader';

/** An item in the bag with its count, or a single piece of equipment. */
export interface BagItem {
  /** Unique id of a piece of equipment; 0 for other items. */
  uid: number;
  itemID: number;
  itemNum: number;
  /** 1 if the piece is worn in a suit. */
  isWear: number;
  temItem: RowOf<'Item'> | undefined;
  /** Number of the suit in which the piece is worn; 0 for none. */
  tab: number;
  randProp: { prop: string; isMax: boolean }[];
}

/** An item of a reward text "type:id:count". */
export interface RewardItem {
  itemType: string;
  itemID: string;
  itemNum: number;
  /** '1' if the player already had this reward when it was granted. */
  owned?: string;
}

export const typeOf = (item: Pick<BagItem, 'temItem'>) => Number(item.temItem?.type);
export const numberOf = (item: BagItem, name: keyof RowOf<'Item'>) => Number(item.temItem?.[name] ?? 0);
