import { Requests } from '../core/Requests';
import { Proto } from '../proto/Proto';

export class CityWarLogic {
  static cityState = 0;

  static receiveLogin(): void {}

  static clearData(): void {}

  /** Asks which of the player's groups stand in which city wars. */
  static getPlayerDispatchGroup(type = 0): void {
    Requests.send(Proto.API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq, { type });
  }

  static cityWarEnter(_cityId: number): void {}

  static PLAY_SPEED = 1;
  static cityWarData: { cityId: number; end: boolean } | null = null;
}
