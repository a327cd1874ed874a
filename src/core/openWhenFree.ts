import { timer } from '../engine/Timers';
import { GameDataConfig } from './GameDataConfig';
import { ManageBasis } from './ManageBasis';
import { isAtHomeOrMap, isIdle, isSceneVisible, mayInterrupt } from './mayInterrupt';
import { SceneType } from './SceneType';

/** The animation of the city reset (`IS_RESET_SERVETMISSION`) must not be covered by other windows. */
const isFree = () => isIdle() && !GameDataConfig.IS_RESET_SERVETMISSION;
const isFreeForNews = () => isAtHomeOrMap() && isFree();

/**
 * Conditions for windows that open without a tap, by kind of window. At a bad moment, such a window would cover or end
 * what the player is writing, deciding or watching.
 */
const MAY_OPEN = {
  /**
   * Not a window, but a text that rises over the scene, such as the gains of a finished building. Delayed until the end
   * of a battle, and until no window covers the scene.
   */
  text: isSceneVisible,
  /**
   * The window belongs to the player's current action. Only the tutorial, battles, the login and scene changes delay
   * it.
   */
  urgent: mayInterrupt,
  /**
   * The window reports the end of something that the player has started, or an event at another place that needs him.
   * Delayed until no window is open and the player has stopped tapping.
   */
  result: isFree,
  /** The window reports something new. Also delayed until the player is in the home city or on the world map. */
  news: isFreeForNews,
  /**
   * The window advertises an event. Delayed like `news`. After the first few such windows, the next ones open only at
   * long intervals.
   */
  offer: () => isFreeForNews() && ManageBasis.PopPanelLogic.rateLimit.admitsAnother(),
};
type Kind = keyof typeof MAY_OPEN;

const RETRY_AFTER_MS = 1000;

/**
 * Opens a window if the condition for its kind in `MAY_OPEN` is met. Returns whether the window opened. `open` returns
 * false if it has opened nothing.
 */
export function openIfFree(kind: Kind, open: () => unknown): boolean {
  if (!MAY_OPEN[kind]() || open() === false) return false;
  if (kind === 'offer') ManageBasis.PopPanelLogic.rateLimit.countPopUp();
  return true;
}

/**
 * Opens a window as soon as the condition for its kind in `MAY_OPEN` is met. Gives up when the player returns to the
 * login scene.
 */
export function openWhenFree(kind: Kind, open: () => unknown): void {
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) return;
  if (MAY_OPEN[kind]()) openIfFree(kind, open);
  else timer.once(RETRY_AFTER_MS, open, openWhenFree, [kind, open]);
}
