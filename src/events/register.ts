import { ManageBasis } from '../core/ManageBasis';
import { addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels, type RecordsOf } from '../ui/framework/addPanels';
import { TimeAxisInfo } from './TimeAxisInfo';
import { TimeAxisInfoData } from './TimeAxisInfoData';
import { TimeAxisLogic } from './TimeAxisLogic';
import { TimeAxisWindow } from './TimeAxisWindow';
import { ServerMissionLogic } from './ServerMissionLogic';
import { WorldBossData } from './WorldBossData';

const provided = { ServerMissionLogic, WorldBossData };
type Provided = typeof provided;
declare module '../core/ManageBasis' {
  interface FeatureClasses extends Provided {}
}
Object.assign(ManageBasis.classes, provided);

addHooks({ TimeAxisLogic });

const { PANELLAYER } = PanelManageLayer;

const panels = addPanels(
  {
    name: PanelManageIdx.TIME_AXIS,
    _class: TimeAxisWindow,
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.TIME_AXIS_INFO,
    _class: TimeAxisInfo,
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
    record: () => new TimeAxisInfoData(),
  },
);
declare module '../core/RecordOfPanel' {
  interface RecordOfPanel extends RecordsOf<typeof panels> {}
}
