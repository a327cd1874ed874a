import { Requests } from '../core/Requests';
import { Proto } from '../proto/Proto';

export class ResouMapLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendTreasureGetPlayerMarchRouteInfo(): void {}

  static sendGetStartAreaInfo(): void {}

  /** Calls a march of the field map back. */
  static sendTreasureRecallMarch(heroIdsStr: string): void {
    Requests.send(Proto.API.ProtoQinHuangTreasure_TreasureRecallMarchReq, { heroIdsStr }, { once: heroIdsStr });
  }
}
