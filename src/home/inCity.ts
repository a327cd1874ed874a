import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';

const LOOK_AGAIN = 100;

/** Shows something in the city, from wherever the player is. The map still has to load when it is first seen. */
export function inCity(show: () => void): void {
  const { PanelManage, SceneManage } = ManageBasis;
  const arrive = () => {
    if (PanelManage.IsPanelShow(PanelManageIdx.HOME_MAP)) {
      // He looks at what he is led to: no news comes up over it at once.
      stage.input.lastTouch = timer.now;
      show();
    } else if (SceneManage.CurrSceneID === SceneType.HOME) timer.once(LOOK_AGAIN, inCity, arrive);
  };
  if (SceneManage.CurrSceneID === SceneType.HOME) arrive();
  else SceneManage.changeScene(SceneType.HOME, false, Callback.of(null, arrive));
}
