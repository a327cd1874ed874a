import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { SysGameConfig } from '../core/SysGameConfig';

/** The step that a request tells the server of while the tutorial runs. */
export function guideStep(): number | undefined {
  return SysGameConfig.GUIDE_ONGOING ? SysGameConfig.GUIDE_CURSTEPID : undefined;
}

/** The player has done what the tutorial asked for. */
export function guideDone(): void {
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}
