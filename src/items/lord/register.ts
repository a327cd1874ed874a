import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { PanelManage } from '../../ui/framework/PanelManage';
import { BagEquipDetailCom } from './BagEquipDetailCom';
import { BagIntensify } from './BagIntensify';
import { BagResonanceProp } from './BagResonanceProp';
import { BagResonanceSuccess } from './BagResonanceSuccess';
import { BagSetStone } from './BagSetStone';
import { BagIntensifyData, BagResonancePropData, BagResonanceSuccessData, EquipDetailData } from './lordRecords';

const parentID = PanelManageLayer.POPUPLAYER;
const resName = ['Common', 'Bag'];

PanelManage.initPanelObject.push(
  {
    name: PanelManageIdx.BAG_EQUIP_DETAIL,
    className: 'BagEquipDetailCom',
    _class: BagEquipDetailCom,
    resName: ['Common'],
    parentID,
    record: () => new EquipDetailData(),
  },
  {
    name: PanelManageIdx.BAG_INTENSIFY,
    className: 'BagIntensify',
    _class: BagIntensify,
    resName,
    parentID,
    record: () => new BagIntensifyData(),
  },
  {
    name: PanelManageIdx.BAG_RESONANCE_PROP,
    className: 'BagResonanceProp',
    _class: BagResonanceProp,
    resName,
    parentID,
    record: () => new BagResonancePropData(),
  },
  {
    name: PanelManageIdx.BAG_RESONANCE_SUCCESS,
    className: 'BagResonanceSuccess',
    _class: BagResonanceSuccess,
    resName,
    parentID,
    record: () => new BagResonanceSuccessData(),
  },
  { name: PanelManageIdx.BAG_SET_STONE, className: 'BagSetStone', _class: BagSetStone, resName, parentID },
);
