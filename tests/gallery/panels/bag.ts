/*
 * Supplies samples for the bag windows. Each entry fills the shared BagData from the item
 * templates through bag() and then returns the fields that select an item or tab.
 */
import { TemplateReader } from '../../../src/core/TemplateReader';
import { BagData } from '../../../src/items/BagData';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

/** Fills the bag with items of every kind. */
export function bag(): void {
  heroes();
  for (const { id, type } of TemplateReader.getTemplateArray(TemplateReader.ITEM)) {
    const piece = type === 5;
    // Of the type 5 templates only ids ending in 0 to 4 are kept.
    if (piece && id % 10 > 4) continue;
    // Type 5 items get a count of one and their own id as equipUid, so they stay distinct. Others
    // get 3 to 42 pieces: id 30116 gives 3 + 36 = 39.
    BagData.inst.updateItem(
      Object.assign(decode('ProtoItem.ItemInfo', new Uint8Array()), {
        itemId: id,
        num: piece ? 1n : BigInt(3 + (id % 40)),
        equipUid: piece ? id : 0,
      }),
    );
  }
}

const withBag = (fields: Record<string, unknown>) => () => {
  bag();
  return fields;
};

export const panels: PanelSamples = {
  BAG_USE_WND: withBag({ itemID: 30116 }),
  BAG_SELL: withBag({ itemID: 30116 }),
  BAG_MERGE_WND: withBag({ tab: 30111 }),
  BAG_USE_SELECT_WND: withBag({ itemID: 30103 }),
  BAG_USE_SELECTMORE_WND: withBag({ itemID: 30104 }),
  BAG_ITEM_EXCHANGE: withBag({ itemID: 30109 }),
  BAG_ITEM_EXCHANGE_SELECT: withBag({ itemID: 30109, isLeft: true }),
  BAG_PROPERTY_POPUP: withBag({}),
};
