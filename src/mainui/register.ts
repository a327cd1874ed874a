import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { PanelManage } from '../ui/framework/PanelManage';
import type { PanelRow } from '../ui/framework/PanelRow';
import { ComResShowFull } from './ComResShowFull';
import { MainInterface } from './MainInterface';

const { MAINUI } = PanelManageLayer;

PanelManage.initPanelObject.push(
  { name: PanelManageIdx.MAIN_INTERFACE, className: 'MainInterface', _class: MainInterface as unknown as PanelRow['_class'], resName: ['Common', 'MainInterface'], parentID: MAINUI },
  { name: PanelManageIdx.MAIN_RESSHOW, className: 'ComResShowFull', _class: ComResShowFull as unknown as PanelRow['_class'], resName: ['Common', 'MainInterface'], parentID: MAINUI },
);
