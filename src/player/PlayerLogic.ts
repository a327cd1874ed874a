import { Requests } from '../core/Requests';
import { Proto } from '../proto/Proto';

export class PlayerLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static dealBattleSyncDelayCache(): void {}

  static sendPlayerLogPanel(_text: string): void {}

  /** Records a one-off sign on the server. */
  static sendPlayerComRwdSign(key: string, value: string): void {
    Requests.send(Proto.API.ProtoPlayer_PlayerGetComRwdSignReq, { key, value });
  }

  static sendBuildSkin(): void {}

  static sendPlayerGetDiamondInfo(): void {}

  static sendFreeBox(): void {}

  static sendPlayerFunctionLvRewardReq(): void {}

  static sendWuShengUpgrade(_type: number): void {}
}
