/*
 * Puts the managers for the login on the shared object `ManageBasis`, where other code reads them
 * by key. The interface at the end takes its types from the same list, so a new entry is typed as
 * soon as it is added.
 */
import { FunctionManage } from '../core/FunctionManage';
import { ManageBasis } from '../core/ManageBasis';
import { GameSocket } from '../net/GameSocket';
import { QF_DataStatistics } from '../platform/QF_DataStatistics';
import { QF_SdkProcess } from '../platform/QF_SdkProcess';
import { PanelManage } from '../ui/framework/PanelManage';
import { PopPanelLogic } from '../ui/framework/PopPanelLogic';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { TweenEffect } from '../ui/framework/TweenEffect';

/**
 * A function, so that each `inst` is read when the managers are filled and not while the modules
 * still load. `DataStatistics` is created anew on each call.
 */
const managers = () => ({
  PanelManage: PanelManage.inst,
  GameSocket: GameSocket.inst,
  SceneManage: QF_SceneManage.inst,
  FunctionManage: FunctionManage.inst,
  TweenEffect: TweenEffect.inst,
  PopPanelLogic: PopPanelLogic.inst,
  DataStatistics: new QF_DataStatistics(),
  SdkProcess: QF_SdkProcess.inst,
});

/**
 * Adds the managers that the login needs to `ManageBasis`. src/app/managers.ts adds the managers of the rest of the
 * game.
 */
export function fillLoginManagers(): void {
  Object.assign(ManageBasis, managers());
}

declare module '../core/ManageBasis' {
  interface Managers extends ReturnType<typeof managers> {}
}
