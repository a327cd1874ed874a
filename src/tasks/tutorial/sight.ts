import { ManageBasis } from '../../core/ManageBasis';
import { isAtHomeOrMap, mayInterrupt } from '../../core/mayInterrupt';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { findReachable } from './reach';
import { hasNothingToClaim } from './targetKinds';

const NOTICES = [P.PLAYER_UPLEVEL, P.FUNCTION_OPEN, P.MAP_PEOPLERTRIBUTE, P.COMMON_MESSAGEBOX];

/** What the player sees now. If several values apply, the first one counts. */
export enum Sight {
  /** A notice that the player must close first, such as his new level. */
  NOTICE,
  /** A scene, a panel or the reply to a request is loading. */
  LOADING,
  /** The target of the step, which can be tapped. */
  TARGET,
  BATTLE,
  /** Another panel that the player has opened. */
  WINDOW,
  NOTHING,
}

/**
 * Finds out what the player sees now. `address` is the target of the current step, or empty. With `awaitsAnswers`, a
 * request without a reply counts as loading.
 */
export function whatPlayerSees(address: string, awaitsAnswers: boolean): Sight {
  const { PanelManage } = ManageBasis;
  if (NOTICES.some((id) => PanelManage.IsPanelShow(id, true))) return Sight.NOTICE;
  if (isLoading() || (awaitsAnswers && Requests.isWaiting)) return Sight.LOADING;
  // The tutorial skips a mission or daily task without a reward to claim, even while a panel is open.
  const isSkipped = hasNothingToClaim(address);
  if (!isSkipped && findReachable(address)) return Sight.TARGET;
  if (isFighting()) return Sight.BATTLE;
  return !isSkipped && PanelManage.IsNoMainUIShow() ? Sight.WINDOW : Sight.NOTHING;
}

/**
 * Whether a lesson may start: the player is on the home or world map, all panels are closed, and none waits to open.
 */
export const isFree = (): boolean =>
  mayInterrupt() &&
  isAtHomeOrMap() &&
  !ManageBasis.PanelManage.PanelConflictsArr.size &&
  whatPlayerSees('', true) === Sight.NOTHING;

function isLoading(): boolean {
  const { PanelManage, SceneManage } = ManageBasis;
  return SceneManage.IsChangeScene || PanelManage.IsPanelShow(P.SCENE_JUMP_ANIM) || PanelManage.AddPackagePid.size > 0;
}

export function isFighting(): boolean {
  const { PanelManage, SceneManage } = ManageBasis;
  return SceneManage.CurrSceneID === SceneType.BATTLE || PanelManage.IsPanelShow(P.CITY_WAR_DLG);
}
