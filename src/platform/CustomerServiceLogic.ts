import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { Platform } from '../core/Platform';
import { SysGameConfig } from '../core/SysGameConfig';
import { TimeUtil } from '../core/TimeUtil';
import { Proto } from '../proto/Proto';

const OPEN_SECONDS = 930045;
const CLOSED_SECONDS = 930046;

/**
 * Customer service of the distribution channel Corvak. Open and closed periods alternate, beginning on a day that the
 * server sets.
 */
export class CustomerServiceLogic {
  static startTime = 0;

  static receiveLogin(): void {
    GameEventManager.onMsg(
      Proto.API.ProtoPlayer_PlayerGetComRwdSignReq,
      CustomerServiceLogic,
      CustomerServiceLogic.everyUpdate,
    );
  }

  static clearData(): void {
    CustomerServiceLogic.startTime = 0;
    GameEventManager.offMsg(
      Proto.API.ProtoPlayer_PlayerGetComRwdSignReq,
      CustomerServiceLogic,
      CustomerServiceLogic.everyUpdate,
    );
  }

  static everyUpdate(): void {
    GameEventManager.event(GameEventType.CUSTOMER_SERVICE_UPDATE);
  }

  static isShow(): boolean {
    const service = hostPage.vipkefu;
    if (
      SysGameConfig.Platform !== Platform.CORVAK ||
      !FunctionManage.inst.IsOpen(FunctionManageIdx.CUSTOMER_SERVICE) ||
      Number(service?.show) !== 1
    )
      return false;
    if (service.packagename && SysGameConfig.PackageName.includes(service.packagename)) return false;
    const begin = parseInt(ManageBasis.CharData.comRwdSignMap?.exclusiveService_startTime ?? '', 10);
    const open = numberSetting(OPEN_SECONDS);
    const closed = numberSetting(CLOSED_SECONDS);
    if (!begin || !(open > 0) || !(closed > 0)) return false;
    CustomerServiceLogic.startTime = TimeUtil.getMidNightTime(begin / 1000);
    const passed = ManageBasis.CharData.getCurServerTime() - CustomerServiceLogic.startTime;
    return passed >= 0 && passed % (open + closed) <= open;
  }
}
