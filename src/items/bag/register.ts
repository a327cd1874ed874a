/*
 * Registers the item windows under their `PanelManageIdx` names, which `useItem` passes to
 * `openPanel`. An entry names the window's class and resources, and usually a factory for its
 * parameter record. Dynamic imports keep the window code out of this module's own loading.
 */
import { ComPublicData } from '../../core/ComPublicData';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPages, addPanels } from '../../ui/framework/addPanels';
import { BagItemData, BagUseData, BagUseSelectData, ItemExchangeData } from './bagRecords';

const parentID = PanelManageLayer.POPUPLAYER;

/**
 * Each `_class` string must match an export of `./panels`.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.BAG_USE_WND,
    _class: 'BagUse',
    resName: ['Common', 'Head'],
    parentID,
    // A new record starts with `operType` 0, `UsePage.count`, which suits calls that pass only
    // `itemID`.
    record: () => new BagUseData(),
  },
  {
    name: PanelManageIdx.BAG_SELL,
    _class: 'BagSell',
    resName: ['Common', 'Bag'],
    parentID,
    record: () => new BagItemData(),
  },
  {
    name: PanelManageIdx.BAG_MERGE_WND,
    _class: 'BagMerge',
    resName: ['Common', 'Head'],
    parentID,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.BAG_USE_SELECT_WND,
    _class: 'BagUseSelect',
    resName: ['Common', 'Head'],
    parentID,
    record: () => new BagUseSelectData(),
  },
  {
    name: PanelManageIdx.BAG_USE_SELECTMORE_WND,
    _class: 'BagUseSelectMore',
    resName: ['Common', 'Head'],
    parentID,
    record: () => new BagItemData(),
  },
  {
    name: PanelManageIdx.BAG_ITEM_EXCHANGE,
    _class: 'ItemExchange',
    resName: ['Common', 'Exchange', 'Head'],
    parentID,
    record: () => new BagItemData(),
  },
  {
    name: PanelManageIdx.BAG_ITEM_EXCHANGE_SELECT,
    _class: 'ItemExchangeSelect',
    resName: ['Common', 'Exchange', 'Head'],
    parentID,
    record: () => new ItemExchangeData(),
  },
  { name: PanelManageIdx.BAG_PROPERTY_POPUP, _class: 'BagPropertyPopup', resName: ['Common', 'Bag'], parentID },
);

// `./lordPages` exports nothing; its effect comes from being loaded.
addPages(PanelManageIdx.BAG_DLG, () => import('./lordPages'));

/**
 * Merges the panel types into the shared interface, with no effect at run time.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
