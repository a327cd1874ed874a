import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';

/** Plays the clip of something that has just become active. The clip is not repeated. */
export function flash(clip: Pick<UiMovieClip, 'blendMode' | 'playOnce'>): void {
  clip.blendMode = 'add';
  clip.playOnce();
}
