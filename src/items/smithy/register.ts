/*
 * Importing this module registers the smithy's windows with the panel framework. An entry ties a
 * panel id to the name of a class that `./panels` exports, its resources and its layer; all but
 * the gem window also give a factory for the record with their opening fields. The window classes
 * sit behind a dynamic import and load separately, while the record classes are imported directly.
 */
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';
import {
  SmithyDlgData,
  SmithyForgeData,
  SmithyGetMaterialData,
  SmithyMergeMaterialData,
  SmithyRandPropData,
  SmithySuitPropData,
} from './smithyRecords';

const { PANELLAYER, POPUPLAYER: parentID } = PanelManageLayer;
const resName = ['Common', 'Smithy'];

const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.SMITHY_DLG,
    _class: 'Smithy',
    resName,
    parentID: PANELLAYER,
    record: () => new SmithyDlgData(),
  },
  {
    name: PanelManageIdx.SMITHY_FORGE_WND,
    _class: 'SmithyForge',
    resName,
    parentID,
    record: () => new SmithyForgeData(),
  },
  {
    name: PanelManageIdx.SMITHY_GETMATERIAL_WND,
    _class: 'SmithyGetMaterial',
    resName,
    parentID,
    record: () => new SmithyGetMaterialData(),
  },
  { name: PanelManageIdx.SMITHY_MERGEGEM_WND, _class: 'SmithyGem', resName, parentID },
  {
    name: PanelManageIdx.SMITHY_MERGEMATERIAL_WND,
    _class: 'SmithyMergeMaterial',
    resName,
    parentID,
    record: () => new SmithyMergeMaterialData(),
  },
  {
    name: PanelManageIdx.SMITHY_RANDPROPERTY_WND,
    _class: 'SmithyRandProp',
    resName,
    parentID,
    record: () => new SmithyRandPropData(),
  },
  {
    name: PanelManageIdx.SMITHY_SUITPROPERTY_WND,
    _class: 'SmithySuitProp',
    resName,
    parentID,
    record: () => new SmithySuitPropData(),
  },
);

/**
 * Merges the types of these panels into the shared interface, so `panels` stays the only list to
 * maintain.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
