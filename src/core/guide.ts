import { Callback } from '../engine/Callback';
import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { SysGameConfig } from './SysGameConfig';

/** The step that a request tells the server of while the tutorial runs. */
export function currentGuideStep(): number | undefined {
  return SysGameConfig.GUIDE_ONGOING ? SysGameConfig.GUIDE_CURSTEPID : undefined;
}

/** Moves what the tutorial has written on a button into the record of the screen that the button opens. */
export function takeFromGuide(button: object, names: readonly string[]): Record<string, unknown> {
  const values = button as Record<string, unknown>;
  const taken = Object.fromEntries(
    names.filter((name) => values[name] !== undefined).map((name) => [name, values[name]]),
  );
  for (const name of names) values[name] = undefined;
  return taken;
}

/** The player has done what the tutorial asked for. */
export function guideDone(): void {
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}

/** For a panel whose showing ends a step of the tutorial. */
export function thenGuideDone(): Callback | null {
  return SysGameConfig.GUIDE_ONGOING ? Callback.of(null, guideDone) : null;
}
