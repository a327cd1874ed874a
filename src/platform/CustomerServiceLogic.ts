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

const OPEN_SECONDS_SETTING = 930045;
const CLOSED_SECONDS_SETTING = 930046;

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

  /** Whether the player's channel and app have this service, and his level is high enough for it. */
  private static isOffered(): boolean {
    const service = hostPage.vipkefu;
    const hasService = SysGameConfig.Platform === Platform.CORVAK && Number(service?.show) === 1;
    if (!hasService || !FunctionManage.inst.IsOpen(FunctionManageIdx.CUSTOMER_SERVICE)) return false;
    // The host page can name an app whose users do not get this service.
    const isExcluded = service.packagename && SysGameConfig.PackageName.includes(service.packagename);
    return !isExcluded;
  }

  /** Whether the main screen shows the icon of the customer service: only during its open periods. */
  static isShow(): boolean {
    if (!CustomerServiceLogic.isOffered()) return false;
    // The server stores for each player when his first period begins.
    const startMs = parseInt(ManageBasis.CharData.comRwdSignMap?.exclusiveService_startTime ?? '', 10);
    const openSeconds = numberSetting(OPEN_SECONDS_SETTING);
    const closedSeconds = numberSetting(CLOSED_SECONDS_SETTING);
    if (!startMs || !(openSeconds > 0) || !(closedSeconds > 0)) return false;
    CustomerServiceLogic.startTime = TimeUtil.getMidNightTime(startMs / 1000);
    const passedSeconds = ManageBasis.CharData.getCurServerTime() - CustomerServiceLogic.startTime;
    // Each period begins with its open part.
    return passedSeconds >= 0 && passedSeconds % (openSeconds + closedSeconds) <= openSeconds;
  }
}
