import type { RowOf } from '../core/TemplateReader';

/** What the player holds of one item, or one piece of equipment. */
export interface BagItem {
  /** Of a piece of equipment; 0 for ordinary items. */
  uid: number;
  itemID: number;
  itemNum: number;
  /** 1 when the piece is worn in a suit. */
  isWear: number;
  temItem: RowOf<'Item'> | undefined;
  /** The suit that the piece is worn in. */
  tab: number;
  randProp: { prop: string; isMax: boolean }[];
}

/** One thing of a reward text. */
export interface RewardItem {
  itemType: string;
  itemID: string;
  itemNum: number;
  /** '1' for a granted thing that the player had already. */
  owned?: string;
}
