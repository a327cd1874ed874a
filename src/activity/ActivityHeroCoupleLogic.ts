import { Requests } from '../core/Requests';
import { Proto } from '../proto/Proto';

export class ActivityHeroCoupleLogic {
  /** The sets, missions and points of the hero couples. */
  static sendGetLOLMsg(): void {
    Requests.send(Proto.API.ProtoActivity_ActivityGetLOLMsgReq);
  }
}
