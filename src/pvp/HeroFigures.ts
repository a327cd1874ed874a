import type { Skeleton } from '../engine/Skeleton';
import type { UiObject } from '../engine/ui/UiObject';
import { SkeletonTemplet } from '../ui/framework/SkeletonTemplet';

interface Figure {
  id: number;
  skeleton: Skeleton | null;
}

/** Animated heroes in a window, one in each place. */
export class HeroFigures {
  private readonly figures = new Map<UiObject, Figure>();

  constructor(private readonly scale = 1) {}

  /** Shows the hero `id` in a place; 0 empties it. */
  show(place: UiObject, id: number): void {
    const before = this.figures.get(place);
    if (before?.id === id) return;
    before?.skeleton?.destroy();
    this.figures.set(place, { id, skeleton: null });
    this.showLoaded();
  }

  /** Creates the figures whose pictures have been loaded meanwhile. Call it on `SKELETON_TEMPLET_COMPLETE`. */
  showLoaded(): void {
    for (const [place, figure] of this.figures) {
      if (figure.skeleton || !figure.id) continue;
      figure.skeleton = SkeletonTemplet.inst.createSkeleton(figure.id);
      if (!figure.skeleton) continue;
      figure.skeleton.scale.set(this.scale);
      place.node.addChild(figure.skeleton);
      figure.skeleton.play(0, true);
    }
  }

  clear(): void {
    for (const { skeleton } of this.figures.values()) skeleton?.destroy();
    this.figures.clear();
  }
}
