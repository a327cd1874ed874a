/*
 * Importing this module registers the login with the game: its logic class, the handlers of two
 * protocol messages, the login scene and the reconnect panel. The type declarations at the end
 * derive from the registered classes and panels, so both stay in step.
 */
import { addHandlers, provide } from '../core/features';
import type { GameEventType } from '../core/GameEventType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { SceneType } from '../core/SceneType';
import { addFirstPanels } from '../ui/framework/addPanels';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { ComSocketReconnect } from './ComSocketReconnect';
import { LoginLogic } from './LoginLogic';
import { LoginScene } from './LoginScene';

const classes = provide({ LoginLogic });

addHandlers({
  ProtoPlayer_PlayerLoginReq: LoginLogic.onReceiveLogin,
  ProtoPlayer_PlayerBlueDiamondSignReq: LoginLogic.reqGetBlueVipInfoMsg,
});

QF_SceneManage.initSceneObject.push({
  ID: SceneType.LOGIN,
  _class: LoginScene,
  name: 'LoginScene',
  resName: ['NewLogin'],
});

const panels = addFirstPanels({
  name: PanelManageIdx.COMMON_SOCKET_RECONNECT,
  _class: ComSocketReconnect,
  resName: ['Common', 'SceneSwitch'],
  parentID: PanelManageLayer.TOPLAYER,
});

/**
 * Merges into the interfaces of `features`. Through `typeof`, a class or panel added above is
 * known there without another edit.
 */
declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
  interface EventData {
    [GameEventType.LOGIN_REFUSED]: [reason: number];
  }
}
