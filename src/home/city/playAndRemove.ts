import { Callback } from '../../engine/Callback';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';

/** Plays an animation once and then removes it from the screen. */
export function playAndRemove(clip: UiMovieClip): void {
  clip.playOnce(Callback.of(clip, clip.dispose));
}
