import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanelRecord } from '../core/panelRecords';
import { PanelManage } from '../ui/framework/PanelManage';
import { ActivitySdkNewLogic } from './ActivitySdkNewLogic';
import { ComExternalWeb } from './ComExternalWeb';
import { ComExternalWebData } from './ComExternalWebData';
import { ComUserAgreement } from './ComUserAgreement';
import { CustomerServiceLogic } from './CustomerServiceLogic';

ManageBasis.classes.ActivitySdkNewLogic = ActivitySdkNewLogic;

addHandlers({ ProtoPlayer_PlayerSendSpecialInfoByTypeReq: ActivitySdkNewLogic.recvSpecialInfoByType });

addHooks({ CustomerServiceLogic });

addPanelRecord('ComExternalWebData', () => new ComExternalWebData());

PanelManage.initPanelObject.push(
  { name: PanelManageIdx.COMMON_EXTERNAL_WAB, className: 'ComExternalWeb', _class: ComExternalWeb, resName: ['Common'], parentID: PanelManageLayer.POPUPLAYER },
  { name: PanelManageIdx.COMMON_USER_AGREEMENT, className: 'ComUserAgreement', _class: ComUserAgreement, resName: ['NewLogin'], parentID: PanelManageLayer.POPUPLAYER },
);
