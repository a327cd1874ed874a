import { ResConfig } from '../../core/ResConfig';
import { Skeleton } from '../../engine/Skeleton';
import type { UiObject } from '../../engine/ui/UiObject';

const figures = new WeakMap<UiObject, { hero: string; skeleton: Skeleton }>();
/** The height that a hero is drawn for. */
const HEIGHT = 480;

/** A moving hero who stands at the bottom of a place of the screen; none without an id. */
export function showHeroFigure(place: UiObject, hero: number | string | null | undefined, mirrored = false): void {
  const shown = figures.get(place);
  if (shown && shown.hero === String(hero ?? '') && !shown.skeleton.destroyed) return;
  shown?.skeleton.destroy();
  figures.delete(place);
  if (!hero) return;
  const skeleton = new Skeleton();
  const scale = place.height / HEIGHT;
  skeleton.position.set(place.width / 2, place.height);
  skeleton.scale.set(mirrored ? -scale : scale, scale);
  place.node.addChild(skeleton);
  skeleton.load(ResConfig.getHeroSpineAni(hero));
  figures.set(place, { hero: String(hero), skeleton });
}
