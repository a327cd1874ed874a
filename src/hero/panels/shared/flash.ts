import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';

/** Something has just become active: its clip lights up once. */
export function flash(clip: Pick<UiMovieClip, 'blendMode' | 'playOnce'>): void {
  clip.blendMode = 'add';
  clip.playOnce();
}
