import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';

const RETRY_MS = 100;

/** Changes to the city if necessary, and calls `show` as soon as the city map is loaded. */
export function inCity(show: () => void): void {
  const { PanelManage, SceneManage } = ManageBasis;
  const isInCity = () => SceneManage.CurrSceneID === SceneType.HOME;
  const showWhenLoaded = () => {
    if (PanelManage.IsPanelShow(PanelManageIdx.HOME_MAP)) {
      // Count this moment as a touch by the player. Panels open by themselves only after a while without a touch, so
      // none can immediately cover what `show` shows.
      stage.input.lastTouch = timer.now;
      show();
    } else if (isInCity()) timer.once(RETRY_MS, inCity, showWhenLoaded);
  };
  if (isInCity()) showWhenLoaded();
  else SceneManage.changeScene(SceneType.HOME, false, Callback.of(null, showWhenLoaded));
}
