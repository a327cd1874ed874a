/*
 * Connects the platform features to the core when this module is imported: it provides classes,
 * registers a message handler and hooks, and describes the panels. The results of `provide` and
 * `addPanels` then serve as the source of the types that are merged into `../core/features`.
 */
import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { ActivitySdkNewLogic } from './ActivitySdkNewLogic';
import { ComExternalWebData } from './ComExternalWebData';
import { ComWellComment } from './ComWellComment';
import { CustomerServiceLogic } from './CustomerServiceLogic';
import { PayAnswerData } from './PayAnswerData';

const classes = provide({ ActivitySdkNewLogic, ComWellComment });

// The key must be the name of the message that `sendSpecialInfoByType` sends, since the handler
// deals with the reply to it.
addHandlers({ ProtoPlayer_PlayerSendSpecialInfoByTypeReq: ActivitySdkNewLogic.recvSpecialInfoByType });

addHooks({ CustomerServiceLogic });

const { POPUPLAYER } = PanelManageLayer;
/**
 * The dynamic import lets the panel code load later than this module. Each `_class` is the name of
 * an export of `./panels`, so renaming one means changing both.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.COMMON_EXTERNAL_WAB,
    _class: 'ComExternalWeb',
    resName: ['Common'],
    parentID: POPUPLAYER,
    // A function rather than an object, so that each call makes a fresh record.
    record: () => new ComExternalWebData(),
  },
  {
    name: PanelManageIdx.COMMON_USER_AGREEMENT,
    _class: 'ComUserAgreement',
    resName: ['NewLogin'],
    parentID: POPUPLAYER,
  },
  { name: PanelManageIdx.COMMON_WELL_COMMENT, _class: 'ComWellComment', resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.FOLLOW_QUILLO_GIFTS, _class: 'FollowGifts', resName: ['Activity'], parentID: POPUPLAYER },
  {
    name: PanelManageIdx.ANTI_ADDICTION_TIPS,
    _class: 'AntiaddictionTips',
    resName: ['NewLogin'],
    parentID: PanelManageLayer.MSAGBOXLAYER,
  },
  {
    name: PanelManageIdx.PAY_SDK_POP,
    _class: 'SDKShowPayErweima',
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new PayAnswerData(),
  },
  { name: PanelManageIdx.COM_CODE_SHOW, _class: 'ComCodeShow', resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.CUSTOMER_SERVICE, _class: 'CustomerService', resName: ['Corvak'], parentID: POPUPLAYER },
);

/**
 * Exists only for the type checker and adds no code at run time. New classes and panels get their
 * types here through `typeof`, without a second list.
 */
declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
