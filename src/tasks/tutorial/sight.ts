import { ManageBasis } from '../../core/ManageBasis';
import { isAtHomeOrMap, mayInterrupt } from '../../core/mayInterrupt';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { findReachable, hasNothingToClaim } from './targets';

const NOTICES = [P.PLAYER_UPLEVEL, P.FUNCTION_OPEN, P.MAP_PEOPLERTRIBUTE, P.COMMON_MESSAGEBOX];

/** What stands before the player; where there are several, the first of these. */
export enum Sight {
  /** Whoever sees it deals with it first. */
  NOTICE,
  /** A scene, a window or the answer to his tap is on its way. */
  LOADING,
  /** What he shall tap, and can. */
  TARGET,
  BATTLE,
  /** Something else that he has opened. */
  WINDOW,
  NOTHING,
}

/** `address` is what a step points at just now, if anything. Some look only when all answers are there. */
export function whatPlayerSees(address: string, awaitsAnswers: boolean): Sight {
  const { PanelManage } = ManageBasis;
  if (NOTICES.some((id) => PanelManage.IsPanelShow(id, true))) return Sight.NOTICE;
  if (isLoading() || (awaitsAnswers && Requests.isWaiting)) return Sight.LOADING;
  const isAsked = !hasNothingToClaim(address);
  if (isAsked && findReachable(address)) return Sight.TARGET;
  if (isFighting()) return Sight.BATTLE;
  // Who has nothing to claim need not come back from his window for it.
  return isAsked && PanelManage.IsNoMainUIShow() ? Sight.WINDOW : Sight.NOTHING;
}

/** The player only looks at his land, no lesson leads him, and nothing waits to be shown. */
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
