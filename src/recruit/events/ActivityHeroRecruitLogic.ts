import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Requests } from '../../core/Requests';
import { Proto } from '../../proto/Proto';

export class ActivityHeroRecruitLogic {
  /** Whether the player has opened the exchange shop since the game was started. */
  static isFirstIn = false;

  static sendAddHeroChallengeTime(activityId: number): void {
    Requests.send(Proto.API.ProtoActivity_ActivityHeroRecruitBuyReq, { activityId }, { once: true });
  }

  static recvAddHeroChallengeTime(this: void): void {
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }
}
