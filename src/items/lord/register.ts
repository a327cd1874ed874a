/*
 * Registers the windows for equipment, levels, resonance and gems when it is imported; their
 * classes are loaded through a dynamic import, while the records that carry their opening fields
 * are imported at once.
 */
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';
import { BagIntensifyData, BagResonancePropData, BagResonanceSuccessData, EquipDetailData } from './lordRecords';

const parentID = PanelManageLayer.POPUPLAYER;
const resName = ['Common', 'Bag'];

const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.BAG_EQUIP_DETAIL,
    _class: 'BagEquipDetailCom',
    resName: ['Common'],
    parentID,
    record: () => new EquipDetailData(),
  },
  {
    name: PanelManageIdx.BAG_INTENSIFY,
    _class: 'BagIntensify',
    resName,
    parentID,
    // A factory instead of a finished record, so none is created while the panels are being
    // registered.
    record: () => new BagIntensifyData(),
  },
  {
    name: PanelManageIdx.BAG_RESONANCE_PROP,
    _class: 'BagResonanceProp',
    resName,
    parentID,
    record: () => new BagResonancePropData(),
  },
  {
    name: PanelManageIdx.BAG_RESONANCE_SUCCESS,
    _class: 'BagResonanceSuccess',
    resName,
    parentID,
    record: () => new BagResonanceSuccessData(),
  },
  { name: PanelManageIdx.BAG_SET_STONE, _class: 'BagSetStone', resName, parentID },
);

/**
 * Merges the types derived from the list above into the shared interface, so a new entry there
 * needs no second declaration here.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
