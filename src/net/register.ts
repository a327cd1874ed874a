import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { SceneType } from '../core/SceneType';
import { PanelManage } from '../ui/framework/PanelManage';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { MessageBox } from '../ui/widgets/MessageBox';
import { ComSocketReconnect } from './ComSocketReconnect';
import { LoginLogic } from './LoginLogic';
import { LoginScene } from './LoginScene';

ManageBasis.classes.LoginLogic = LoginLogic;

addHandlers({
  ProtoPlayer_PlayerLoginReq: LoginLogic.onReceiveLogin,
  ProtoPlayer_PlayerBlueDiamondSignReq: LoginLogic.reqGetBlueVipInfoMsg,
});

addHooks({ CommonLabelController, MessageBox });

QF_SceneManage.initSceneObject.push({
  ID: SceneType.LOGIN,
  _class: LoginScene,
  name: 'LoginScene',
  resName: ['Common'],
});

PanelManage.initPanelObject.push({
  name: PanelManageIdx.COMMON_SOCKET_RECONNECT,
  className: 'ComSocketReconnect',
  _class: ComSocketReconnect,
  resName: ['SceneSwitch'],
  parentID: PanelManageLayer.TOPLAYER,
});
