import { ComFunConfig } from '../../core/ComFunConfig';
import type { Skeleton } from '../../engine/Skeleton';
import { timer } from '../../engine/Timers';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import type { UiObject } from '../../engine/ui/UiObject';

const FIGURE_SCALE = 0.9;
/** Index of the movement that every hero has. */
const DEFAULT_MOVEMENT = 0;

/**
 * The animated hero of a notice. The table describes him as "hero" or "hero|movement:seconds,…". Example:
 * "1003|2:4,0:3" plays movement 2 for four seconds, then movement 0 for three seconds, and so on in turn.
 */
export class NoticeFigure {
  private figure: { hero: string; moves: string[][]; skeleton: Skeleton | null } | null = null;

  constructor(private readonly place: UiObject) {}

  setFigure(text: string): void {
    this.removeFigure();
    const [hero, movements = ''] = text.split('|');
    if (!Number(hero)) return;
    this.figure = { hero, moves: ComFunConfig.StringToArray3(movements), skeleton: null };
    this.showFigure();
  }

  /** Creates the animated hero. If his pictures are still loading, this is called again when they have arrived. */
  showFigure(): void {
    const { figure } = this;
    if (!figure || figure.skeleton) return;
    figure.skeleton = SkeletonTemplet.inst.createSkeleton(figure.hero);
    if (!figure.skeleton) return;
    figure.skeleton.scale.set(FIGURE_SCALE);
    this.place.node.addChild(figure.skeleton);
    this.SpineStateTimeLoop(0);
  }

  /** Repeats a movement of the hero for its seconds, and then begins the next one. */
  private SpineStateTimeLoop(index: number): void {
    const { skeleton, moves: movements = [] } = this.figure ?? {};
    const [movement = DEFAULT_MOVEMENT, seconds] = movements[index] ?? [];
    const hasMovement = skeleton?.play(movement, true);
    if (!hasMovement) skeleton?.play(DEFAULT_MOVEMENT, true);
    if (movements.length > 1)
      timer.once(Number(seconds) * 1000, this, this.SpineStateTimeLoop, [(index + 1) % movements.length]);
  }

  removeFigure(): void {
    timer.clear(this, this.SpineStateTimeLoop);
    this.figure?.skeleton?.destroy();
    this.figure = null;
  }
}
