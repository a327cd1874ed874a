import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';

/** Record of the panels that are opened for an item. */
export class BagItemData extends ComPublicData {
  itemID = 0;
}

/** Pages of the window that asks for a count. Pages without a name here sell items, too. */
export enum UsePage {
  count = 0,
  sell = 1,
  /** Uses a single item, without a count. */
  once = 2,
  /** Like `count`, for other windows that limit the count. */
  limited = 4,
  /** Asks for the level of the monster that the item calls. */
  level = 6,
}

export class BagUseData extends BagItemData {
  operType: number = UsePage.count;
  /** Missing amount of a resource, or a waiting time in seconds. The window suggests as many items as cover it. */
  needValue = 0;
  maxValue = 0;
  /** Id of the city on which the item is used. */
  cityId = '';
  /** Text that is shown when the player enters more items than can be used. */
  maxTextPrompt = '';
}

export class BagUseSelectData extends BagItemData {
  operType = 0;
}

export class ItemExchangeData extends BagItemData {
  /** True to choose what the player gives, false to choose what the player receives. */
  isLeft = false;
  /** The souls that are chosen on the other side of the exchange. They cannot be chosen on this side. */
  exclude = '';
  cOKHandler: Callback | null = null;
}
