import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';

export class GuideLogic {
  /** A mission of the main line can be claimed. */
  static isShowRedPoint = false;

  static setRedPoint(shown: boolean): void {
    GuideLogic.isShowRedPoint = shown;
    GameEventManager.event(GameEventType.GUIDE_MISSION_RED_UPDATE, shown);
  }
}
