import { Callback } from '../engine/Callback';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';

/** Plays an animation once and then removes it from the screen. */
export function playAndRemove(clip: UiMovieClip): void {
  const [first, last] = [0, -1];
  const once = 1;
  clip.setPlaySettings(first, last, once, last, Callback.of(clip, clip.dispose));
}
