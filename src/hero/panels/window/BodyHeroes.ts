import type { Skeleton } from '../../../engine/Skeleton';
import { SkeletonTemplet } from '../../../ui/framework/SkeletonTemplet';
import type { Body } from './arrangeBody';

const HERO_SCALE = 1.45;

/** The animated figures of the heroes on the bodies of `UnitBodies`. */
export class BodyHeroes {
  private readonly figures = new Map<Body, { id: number; skeleton: Skeleton }>();

  /** Shows a hero on a body; none for the id 0, or until his animation file has loaded. */
  show(body: Body, heroId: number): void {
    const area = body.getChild('btn_hero');
    area.visible = heroId > 0;
    if (this.figures.get(body)?.id === heroId) return;
    this.remove(body);
    const skeleton = heroId ? SkeletonTemplet.inst.createSkeleton(heroId) : null;
    if (!skeleton) return;
    this.figures.set(body, { id: heroId, skeleton });
    skeleton.label = 'NAME_HERO_SPINE_ANI';
    skeleton.scale.set(HERO_SCALE);
    area.getChild('g_ani').node.addChild(skeleton);
    skeleton.play(0, true);
  }

  /** Lets the hero of a body move, or makes him stand still. */
  setMoving(body: Body, moves: boolean): void {
    const skeleton = this.figures.get(body)?.skeleton;
    if (moves) skeleton?.resume();
    else skeleton?.pause();
  }

  remove(body: Body): void {
    this.figures.get(body)?.skeleton.destroy();
    this.figures.delete(body);
  }
}
