import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { PanelManageLayer } from '../../src/core/PanelManageLayer';
import { Requests } from '../../src/core/Requests';
import type { UiComponent } from '../../src/engine/ui/UiComponent';
import { ComponentBasis } from '../../src/ui/framework/ComponentBasis';
import { GameUI } from '../../src/ui/framework/GameUI';

/** They pass by themselves. */
export const PASSING = new Set([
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

const LOOK = 100;
/** A window that has just opened takes no taps for a moment. */
const STILL = 800;
const LONGEST = 20_000;

/** From bottom to top, also those out of sight. */
export const windows = () =>
  GameUI.inst.children
    .slice(PanelManageLayer.MAINUI)
    .flatMap((layer) => (layer as UiComponent).children)
    .filter((one) => one instanceof ComponentBasis && one.panelID > 0 && !PASSING.has(one.panelID)) as ComponentBasis[];

export const topmost = () => windows().findLast((one) => one.effectivelyVisible);

/** Until nothing changes any more. */
export async function settle(wait: (ms: number) => Promise<void>, look: () => void = () => {}): Promise<void> {
  let last = '';
  for (let still = 0, waited = 0; still < STILL && waited < LONGEST; waited += LOOK) {
    await wait(LOOK);
    const { SceneManage, PanelManage } = ManageBasis;
    const isBusy = Requests.isWaiting || SceneManage.IsChangeScene || PanelManage.AddPackagePid.size > 0;
    // Files and code come in their own time.
    if (isBusy) await new Promise((resolve) => setTimeout(resolve, 5));
    look();
    const now = windows()
      .map(({ name }) => name)
      .join();
    still = !isBusy && now === last ? still + LOOK : 0;
    last = now;
  }
}
