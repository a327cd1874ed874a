import type { Skeleton } from '../engine/Skeleton';
import type { UiObject } from '../engine/ui/UiObject';
import { SkeletonTemplet } from '../ui/framework/SkeletonTemplet';

/**
 * The animated figure of a hero in a window. `show` adds the figure if its skeleton is loaded. Otherwise call `show`
 * again after `SKELETON_TEMPLET_COMPLETE`.
 */
export class HeroFigure {
  /** Id of the hero; 0 for none. */
  hero = 0;
  private skeleton: Skeleton | null = null;

  /** `arrange` sets the size and position of a new figure. */
  constructor(
    private readonly parent: UiObject,
    private readonly arrange: (figure: Skeleton, hero: number) => void,
  ) {}

  /** Shows a hero instead of the previous one; 0 removes the figure. Does nothing else until his skeleton is loaded. */
  show(hero: number): void {
    if (this.hero !== hero) this.remove();
    this.hero = hero;
    const isShown = !!this.skeleton;
    if (isShown || !hero) return;
    this.skeleton = SkeletonTemplet.inst.createSkeleton(hero);
    if (!this.skeleton) return;
    this.arrange(this.skeleton, hero);
    this.parent.node.addChild(this.skeleton);
    this.skeleton.play(0, true);
  }

  remove(): void {
    this.skeleton?.destroy();
    this.skeleton = null;
    this.hero = 0;
  }
}

/**
 * Sets the scale and position of a hero's figure. Both come from a table as text "x,y". A missing text means scale 1 or
 * position 0.
 */
export function placeFigure(figure: Skeleton, scale: string | undefined, offset: string | undefined): void {
  const [scaleX = 1, scaleY = scaleX] = scale ? scale.split(',').map(Number) : [];
  const [x = 0, y = 0] = offset ? offset.split(',').map(Number) : [];
  figure.scale.set(scaleX, scaleY);
  figure.position.set(x, y);
}
