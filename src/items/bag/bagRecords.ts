import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';

/** What a window asks for an item. */
export class BagItemData extends ComPublicData {
  itemID = 0;
}

/** Pages of the window that asks for a count; every other page sells. */
export enum UsePage {
  count = 0,
  sell = 1,
  once = 2,
  limited = 4,
  level = 6,
}

export class BagUseData extends BagItemData {
  operType: number = UsePage.count;
  /** What the player still lacks of a resource or waits for: the window proposes as many items as cover it. */
  needValue = 0;
  maxValue = 0;
  /** A city that the use is for. */
  cityId = '';
  /** Said when the player asks for more than he may use. */
  maxTextPrompt = '';
}

export class BagUseSelectData extends BagItemData {
  operType = 0;
}

export class ItemExchangeData extends BagItemData {
  /** What to give; else what to get. */
  isLeft = false;
  /** The choice of the other side, which is not offered here. */
  exclude = '';
  cOKHandler: Callback | null = null;
}
