import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { PanelManageLayer } from '../../src/core/PanelManageLayer';
import { Requests } from '../../src/core/Requests';
import type { UiComponent } from '../../src/engine/ui/UiComponent';
import { ComponentBasis } from '../../src/ui/framework/ComponentBasis';
import { GameUI } from '../../src/ui/framework/GameUI';

/** Windows that close by themselves. */
export const TEMPORARY_WINDOWS = new Set([
  P.COMMON_PROMPT_TEXT,
  P.COMMON_NOTICE,
  P.COMMON_ANNOUNCE,
  P.COMMON_ACHIEVE,
  P.COMMON_WARNEFFECT,
  P.COMMON_ONLOADING,
  P.COMMON_WAIT,
  P.COMMON_SOCKET_RECONNECT,
  P.GAME_RES_LOADING,
  P.SCENE_JUMP_ANIM,
  P.GUIDE_DIALOG_MASK,
]);

const MS_BETWEEN_CHECKS = 100;
/** Time without a change after which windows count as settled. A new window ignores taps for a moment. */
const UNCHANGED_MS = 800;
const LONGEST_WAIT_MS = 20_000;

/** All open windows from bottom to top, including hidden ones. */
export const windows = () =>
  GameUI.inst.children
    .slice(PanelManageLayer.MAINUI)
    .flatMap((layer) => (layer as UiComponent).children)
    .filter(
      (one) => one instanceof ComponentBasis && one.panelID > 0 && !TEMPORARY_WINDOWS.has(one.panelID),
    ) as ComponentBasis[];

export const topmost = () => windows().findLast((one) => one.effectivelyVisible);

/** Waits until the open windows no longer change. Calls `onCheck` at each check. */
export async function settle(wait: (ms: number) => Promise<void>, onCheck: () => void = () => {}): Promise<void> {
  let last = '';
  for (
    let unchanged = 0, waited = 0;
    unchanged < UNCHANGED_MS && waited < LONGEST_WAIT_MS;
    waited += MS_BETWEEN_CHECKS
  ) {
    await wait(MS_BETWEEN_CHECKS);
    const { SceneManage, PanelManage } = ManageBasis;
    const isBusy = Requests.isWaiting || SceneManage.IsChangeScene || PanelManage.AddPackagePid.size > 0;
    // Files and code load in real time, not in game time.
    if (isBusy) await new Promise((resolve) => setTimeout(resolve, 5));
    onCheck();
    const now = windows()
      .map(({ name }) => name)
      .join();
    unchanged = !isBusy && now === last ? unchanged + MS_BETWEEN_CHECKS : 0;
    last = now;
  }
}
