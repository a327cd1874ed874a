import { Callback } from '../engine/Callback';
import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { SysGameConfig } from './SysGameConfig';

/** The tutorial step that a request reports to the server. Undefined while no tutorial runs. */
export function currentGuideStep(): number | undefined {
  return SysGameConfig.GUIDE_ONGOING ? SysGameConfig.GUIDE_CURSTEPID : undefined;
}

/** Moves the values that the tutorial has set on a button into the record of the panel that this button opens. */
export function takeFromGuide(button: object, names: readonly string[]): Record<string, unknown> {
  const values = button as Record<string, unknown>;
  const taken = Object.fromEntries(
    names.filter((name) => values[name] !== undefined).map((name) => [name, values[name]]),
  );
  for (const name of names) values[name] = undefined;
  return taken;
}

/** Ends the current tutorial step, because the player has done what it asked for. */
export function guideDone(): void {
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}

/** Callback for a panel that ends the current tutorial step when it is shown. Null while no tutorial runs. */
export function thenGuideDone(): Callback | null {
  return SysGameConfig.GUIDE_ONGOING ? Callback.of(null, guideDone) : null;
}
