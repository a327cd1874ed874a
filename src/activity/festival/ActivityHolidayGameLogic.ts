import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityHolidayGameInfo, boardOf, type CardState, serverValuesOf } from './ActivityHolidayGameInfo';
import { withCoinId } from './festivalRows';

const STORAGE_KEY = 'GAME_INFO_CARD';
/** Award ids for finding all pairs, with and without the bonus for few turns. */
export const IN_TIME = 100;
const TOO_LATE = 101;

/**
 * The memory game. Its cards are stored after each change, so that the player can continue after closing the window or
 * the client.
 *
 * `initGameInfo` loads the game when the window opens. `checkGetReward` claims the reward when all pairs are found, and
 * `dealNext` begins the next game after that.
 */
export class ActivityHolidayGameLogic {
  static HolidayCardGameInfo: ActivityHolidayGameInfo | null = null;

  /** Loads the stored game, or deals the first cards. Called when the window opens. */
  static initGameInfo(activity: ActivityInfo): void {
    const stored = ComFunConfig.LoadLocalUserData(STORAGE_KEY);
    if (stored) ActivityHolidayGameLogic.HolidayCardGameInfo = Object.assign(new ActivityHolidayGameInfo(), stored);
    if (!ActivityHolidayGameLogic.HolidayCardGameInfo) ActivityHolidayGameLogic.updateGameInfo(activity);
    ActivityHolidayGameLogic.checkUpdateInfo(activity);
    // The player may have found all pairs, but the claim for the reward was lost: send it again.
    ActivityHolidayGameLogic.checkGetReward(activity);
  }

  static updateGameInfo(activity: ActivityInfo): void {
    ActivityHolidayGameLogic.HolidayCardGameInfo = new ActivityHolidayGameInfo().init(activity);
    ActivityHolidayGameLogic.saveGameInfo();
  }

  /**
   * Deals new cards only when the server's values have changed. Otherwise the stored round stays, because its reward
   * may not be claimed yet.
   */
  static checkUpdateInfo(activity: ActivityInfo): void {
    const info = ActivityHolidayGameLogic.HolidayCardGameInfo;
    const serverValues = serverValuesOf(activity);
    const fields = Object.keys(serverValues) as (keyof typeof serverValues)[];
    const isCurrent = !!info && fields.every((field) => info[field] === serverValues[field]);
    if (isCurrent) return;
    ActivityHolidayGameLogic.updateGameInfo(activity);
    GameEventManager.event(GameEventType.ACTIVITY_HOLIDAY_GAME_UPDATE);
  }

  /** Claims the reward if all pairs are found. The bonus is added if the player has needed only a few turns. */
  static checkGetReward(activity: ActivityInfo): void {
    const info = ActivityHolidayGameLogic.HolidayCardGameInfo;
    if (!info?.isCleared) return;
    const { time: turnsForBonus = Infinity, rewards = '', rewards1: bonus = '' } = boardOf(activity) ?? {};
    const isInTime = info.turnTimes <= turnsForBonus;

    // The player can play several times a day, but wins the rewards and the bonus only once.
    const { baseStatus: hasWonToday, otherStatus: hasWonBonusToday } = info;
    const won: string[] = [];
    if (!hasWonToday) won.push(rewards);
    if (isInTime && !hasWonBonusToday) won.push(bonus);
    const rewardText = won.filter(Boolean).join(',');
    sendGetReward(activity.activityId, isInTime ? IN_TIME : TOO_LATE, withCoinId(rewardText, activity));
  }

  /**
   * Deals new cards after the reward for finding all pairs is claimed. Some servers do not send new values then, so
   * `checkUpdateInfo` would not deal any.
   */
  static dealNext(activity: ActivityInfo): void {
    if (!ActivityHolidayGameLogic.HolidayCardGameInfo?.isCleared) return;
    ActivityHolidayGameLogic.updateGameInfo(activity);
    GameEventManager.event(GameEventType.ACTIVITY_HOLIDAY_GAME_UPDATE);
  }

  static get isUnderWay(): boolean {
    const info = ActivityHolidayGameLogic.HolidayCardGameInfo;
    return !!info?.turnTimes && !info.isCleared;
  }

  static saveGameInfo(): void {
    ComFunConfig.SaveLocalUserData(STORAGE_KEY, ActivityHolidayGameLogic.HolidayCardGameInfo);
  }

  static saveHolidaCardGameInfo<K extends keyof ActivityHolidayGameInfo>(
    field: K,
    value: ActivityHolidayGameInfo[K],
    isKept = false,
  ): void {
    ActivityHolidayGameLogic.HolidayCardGameInfo![field] = value;
    if (!isKept) ActivityHolidayGameLogic.saveGameInfo();
  }

  static saveHolidaCardGameStatus(pos: string | number, status: CardState): void {
    ActivityHolidayGameLogic.HolidayCardGameInfo!.mapCard[pos].status = status;
    ActivityHolidayGameLogic.saveGameInfo();
  }

  static receiveLogin(): void {}

  static clearData(): void {
    ActivityHolidayGameLogic.HolidayCardGameInfo = null;
  }
}
