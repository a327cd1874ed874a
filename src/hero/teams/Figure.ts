import { Skeleton } from '../../engine/Skeleton';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import { UiObject } from '../../engine/ui/UiObject';

/** The animated hero or soldier at one position of a team. */
export class Figure {
  /** Id of the hero or troop type; 0 for none. */
  private id = 0;
  /** Null while the file of the animation is loading. */
  private skeleton: Skeleton | null = null;

  /**
   * Draws a hero or soldier in `parent`; the id 0 removes him. If his file is still loading, the team window draws again
   * when the file has arrived.
   */
  show(id: number, parent: UiObject, scale: number): void {
    if (this.id !== id) this.remove();
    if (!id || this.skeleton) return;
    this.id = id;
    this.skeleton = SkeletonTemplet.inst.createSkeleton(id);
    if (!this.skeleton) return;
    this.skeleton.scale.set(scale);
    parent.node.addChild(this.skeleton);
    this.skeleton.play(0, true);
  }

  remove(): void {
    this.skeleton?.destroy();
    this.skeleton = null;
    this.id = 0;
  }
}
