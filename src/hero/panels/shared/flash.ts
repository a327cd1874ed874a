import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';

/** Plays an animation once, to highlight something that has just become active. */
export function flash(clip: Pick<UiMovieClip, 'blendMode' | 'playOnce'>): void {
  clip.blendMode = 'add';
  clip.playOnce();
}
