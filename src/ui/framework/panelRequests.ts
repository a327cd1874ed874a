import { Requests } from '../../core/Requests';
import { QF_SceneManage } from './QF_SceneManage';

interface PanelRequest {
  scene: number;
}

/**
 * Pass this as `context` of a request whose reply opens a panel. The panel opens only if the player is still in the
 * same scene.
 */
export const opensPanel = (): PanelRequest => ({ scene: QF_SceneManage.CurrSceneID });

/**
 * Whether the reply that is being handled may open its panel: the request asked for it, and the player is still in the
 * same scene.
 */
export function mayOpenPanel(): boolean {
  const request = Requests.answered as Partial<PanelRequest> | null | undefined;
  return request?.scene !== undefined && request.scene === QF_SceneManage.CurrSceneID;
}
