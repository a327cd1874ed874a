import { Callback } from '../../../engine/Callback';
import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';

/** Something has just become active: its clip lights up once. */
export function flash(clip: Pick<UiMovieClip, 'visible' | 'blendMode' | 'setPlaySettings'>): void {
  clip.visible = true;
  clip.blendMode = 'add';
  clip.setPlaySettings(
    0,
    -1,
    1,
    -1,
    Callback.of(null, () => (clip.visible = false)),
  );
}
