import type { Transition } from '../engine/ui/Transition';

/** Repeats an animation while something is the case, for example the shaking of a chest that the player can open. */
export function repeatWhile(isActive: boolean, animation: Transition): void {
  if (!isActive) animation.stop();
  else if (!animation.playing) animation.repeat();
}
