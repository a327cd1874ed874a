import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { PanelManage } from '../../ui/framework/PanelManage';
import { Smithy } from './Smithy';
import { SmithyForge } from './SmithyForge';
import { SmithyGem } from './SmithyGem';
import { SmithyGetMaterial } from './SmithyGetMaterial';
import { SmithyMergeMaterial } from './SmithyMergeMaterial';
import { SmithyRandProp } from './SmithyRandProp';
import {
  SmithyDlgData,
  SmithyForgeData,
  SmithyGetMaterialData,
  SmithyMergeMaterialData,
  SmithyRandPropData,
  SmithySuitPropData,
} from './smithyRecords';
import { SmithySuitProp } from './SmithySuitProp';

const { PANELLAYER, POPUPLAYER: parentID } = PanelManageLayer;
const resName = ['Common', 'Smithy'];

PanelManage.initPanelObject.push(
  {
    name: PanelManageIdx.SMITHY_DLG,
    className: 'Smithy',
    _class: Smithy,
    resName,
    parentID: PANELLAYER,
    record: () => new SmithyDlgData(),
  },
  {
    name: PanelManageIdx.SMITHY_FORGE_WND,
    className: 'SmithyForge',
    _class: SmithyForge,
    resName,
    parentID,
    record: () => new SmithyForgeData(),
  },
  {
    name: PanelManageIdx.SMITHY_GETMATERIAL_WND,
    className: 'SmithyGetMaterial',
    _class: SmithyGetMaterial,
    resName,
    parentID,
    record: () => new SmithyGetMaterialData(),
  },
  { name: PanelManageIdx.SMITHY_MERGEGEM_WND, className: 'SmithyGem', _class: SmithyGem, resName, parentID },
  {
    name: PanelManageIdx.SMITHY_MERGEMATERIAL_WND,
    className: 'SmithyMergeMaterial',
    _class: SmithyMergeMaterial,
    resName,
    parentID,
    record: () => new SmithyMergeMaterialData(),
  },
  {
    name: PanelManageIdx.SMITHY_RANDPROPERTY_WND,
    className: 'SmithyRandProp',
    _class: SmithyRandProp,
    resName,
    parentID,
    record: () => new SmithyRandPropData(),
  },
  {
    name: PanelManageIdx.SMITHY_SUITPROPERTY_WND,
    className: 'SmithySuitProp',
    _class: SmithySuitProp,
    resName,
    parentID,
    record: () => new SmithySuitPropData(),
  },
);
