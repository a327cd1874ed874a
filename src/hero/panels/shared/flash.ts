import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';

/** Plays the clip of something that has just become active once. */
export function flash(clip: Pick<UiMovieClip, 'blendMode' | 'playOnce'>): void {
  clip.blendMode = 'add';
  clip.playOnce();
}
