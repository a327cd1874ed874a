import { Requests } from '../../core/Requests';
import { QF_SceneManage } from './QF_SceneManage';

interface Wish {
  scene: number;
}

/** The `context` of a request whose answer is to open a panel. */
export const panelWish = (): Wish => ({ scene: QF_SceneManage.CurrSceneID });

/** Whether the answer that is being handled was wished for, and the player still is where he asked. */
export function isWished(): boolean {
  const wish = Requests.answered as Partial<Wish> | null | undefined;
  return wish?.scene !== undefined && wish.scene === QF_SceneManage.CurrSceneID;
}
