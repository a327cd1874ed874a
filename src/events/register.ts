import { addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { PanelManage } from '../ui/framework/PanelManage';
import { TimeAxisInfo } from './TimeAxisInfo';
import { TimeAxisInfoData } from './TimeAxisInfoData';
import { TimeAxisLogic } from './TimeAxisLogic';
import { TimeAxisWindow } from './TimeAxisWindow';

addHooks({ TimeAxisLogic });

const { PANELLAYER } = PanelManageLayer;

PanelManage.initPanelObject.push(
  {
    name: PanelManageIdx.TIME_AXIS,
    className: 'TimeAxisWindow',
    _class: TimeAxisWindow,
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.TIME_AXIS_INFO,
    className: 'TimeAxisInfo',
    _class: TimeAxisInfo,
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
    record: () => new TimeAxisInfoData(),
  },
);
