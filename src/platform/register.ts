import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { PanelManage } from '../ui/framework/PanelManage';
import { ActivitySdkNewLogic } from './ActivitySdkNewLogic';
import { AntiaddictionTips } from './AntiaddictionTips';
import { ComCodeShow } from './ComCodeShow';
import { ComExternalWeb } from './ComExternalWeb';
import { ComExternalWebData } from './ComExternalWebData';
import { ComUserAgreement } from './ComUserAgreement';
import { ComWellComment } from './ComWellComment';
import { CustomerService } from './CustomerService';
import { CustomerServiceLogic } from './CustomerServiceLogic';
import { FollowGifts } from './FollowGifts';
import { PayAnswerData } from './PayAnswerData';
import { SDKShowPayErweima } from './SDKShowPayErweima';

Object.assign(ManageBasis.classes, { ActivitySdkNewLogic, ComWellComment });

addHandlers({ ProtoPlayer_PlayerSendSpecialInfoByTypeReq: ActivitySdkNewLogic.recvSpecialInfoByType });

addHooks({ CustomerServiceLogic });

const { POPUPLAYER } = PanelManageLayer;
PanelManage.initPanelObject.push(
  {
    name: PanelManageIdx.COMMON_EXTERNAL_WAB,
    className: 'ComExternalWeb',
    _class: ComExternalWeb,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new ComExternalWebData(),
  },
  {
    name: PanelManageIdx.COMMON_USER_AGREEMENT,
    className: 'ComUserAgreement',
    _class: ComUserAgreement,
    resName: ['NewLogin'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.COMMON_WELL_COMMENT,
    className: 'ComWellComment',
    _class: ComWellComment,
    resName: ['Common'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.FOLLOW_QUILLO_GIFTS,
    className: 'FollowGifts',
    _class: FollowGifts,
    resName: ['Activity'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.ANTI_ADDICTION_TIPS,
    className: 'AntiaddictionTips',
    _class: AntiaddictionTips,
    resName: ['NewLogin'],
    parentID: PanelManageLayer.MSAGBOXLAYER,
  },
  {
    name: PanelManageIdx.PAY_SDK_POP,
    className: 'SDKShowPayErweima',
    _class: SDKShowPayErweima,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new PayAnswerData(),
  },
  {
    name: PanelManageIdx.COM_CODE_SHOW,
    className: 'ComCodeShow',
    _class: ComCodeShow,
    resName: ['Common'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.CUSTOMER_SERVICE,
    className: 'CustomerService',
    _class: CustomerService,
    resName: ['Corvak'],
    parentID: POPUPLAYER,
  },
);
