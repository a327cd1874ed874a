import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { PanelManage } from '../ui/framework/PanelManage';
import { PubMain } from './PubMain';

const { PANELLAYER } = PanelManageLayer;

PanelManage.initPanelObject.push(
  { name: PanelManageIdx.PUB_DLG, className: 'PubMain', _class: PubMain, resName: ['Pub', 'Common', 'Head', 'Guide'], parentID: PANELLAYER },
);
