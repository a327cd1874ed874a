import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';

interface Place {
  addChild(child: UiObject): unknown;
}

/** A flash of light where a star appears. The animation is created once and reused. */
export class StarBurst {
  private clip: UiMovieClip | null = null;

  constructor(
    private readonly name: 'ani_star' | 'ani_star_new',
    private readonly scale = 1,
  ) {}

  /** Shows the flash once at a position inside `place`. */
  play(place: Place, { x, y }: { x: number; y: number }): void {
    this.clip ??= this.make();
    const { clip } = this;
    place.addChild(clip);
    clip.setXY(x, y);
    clip.playOnce();
  }

  hide(): void {
    if (this.clip) this.clip.visible = false;
  }

  private make(): UiMovieClip {
    const clip = UiPackage.create('UIAni', this.name) as UiMovieClip;
    clip.blendMode = 'add';
    clip.touchable = false;
    clip.setPivot(0.5, 0.5, true);
    clip.setScale(this.scale, this.scale);
    return clip;
  }
}
