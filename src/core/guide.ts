import { Callback } from '../engine/Callback';
import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { SysGameConfig } from './SysGameConfig';

/** The step that a request tells the server of while the tutorial runs. */
export function currentGuideStep(): number | undefined {
  return SysGameConfig.GUIDE_ONGOING ? SysGameConfig.GUIDE_CURSTEPID : undefined;
}

/** The player has done what the tutorial asked for. */
export function guideDone(): void {
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}

/** For a panel whose showing ends a step of the tutorial. */
export function thenGuideDone(): Callback | null {
  return SysGameConfig.GUIDE_ONGOING ? Callback.of(null, guideDone) : null;
}
