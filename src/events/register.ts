import { addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { TimeAxisInfoData } from './TimeAxisInfoData';
import { TimeAxisLogic } from './TimeAxisLogic';
import { ServerMissionLogic } from './ServerMissionLogic';

const classes = provide({ ServerMissionLogic });

addHooks({ TimeAxisLogic });

const { PANELLAYER } = PanelManageLayer;

const panels = addPanels(
  () => import('./panels'),
  { name: PanelManageIdx.TIME_AXIS, _class: 'TimeAxisWindow', resName: ['Common', 'AcEvent'], parentID: PANELLAYER },
  {
    name: PanelManageIdx.TIME_AXIS_INFO,
    _class: 'TimeAxisInfo',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
    record: () => new TimeAxisInfoData(),
  },
);

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface RecordOfPanel extends RecordsOf<typeof panels> {}
}
