import { ResConfig } from '../core/ResConfig';
import type { RowOf } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { FrameAnimation } from '../engine/FrameAnimation';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiLoader } from '../engine/ui/UiLoader';

const ANIMATION_LABEL = 'name_frame_ani';
const ANIMATED = 1;

/** Shows the title of a head frame, as a picture or as an animation in the same place. */
export function showFrameTitle(component: UiComponent, row: RowOf<'HeadFrame'> | undefined): void {
  component.visible = !!row;
  const loader = component.findChild('lod_frame') as UiLoader | null;
  if (!loader) return;
  const isAnimated = Number(row?.icon) === ANIMATED;
  // Created for the first animated title in this component. Later animated titles use it again, pictures hide it.
  const oldAnimation = (loader.node.getChildByLabel(ANIMATION_LABEL) as FrameAnimation | null) ?? null;
  if (oldAnimation) oldAnimation.visible = isAnimated;
  if (!row) return;
  loader.url = isAnimated ? '' : ResConfig.getHeroFrameTitle(row.id);
  if (isAnimated) playTitle(oldAnimation ?? addAnimation(loader), row.id);
}

function addAnimation(loader: UiLoader): FrameAnimation {
  const animation = new FrameAnimation();
  animation.label = ANIMATION_LABEL;
  loader.node.addChild(animation);
  return animation;
}

function playTitle(animation: FrameAnimation, frameId: number): void {
  const url = ResConfig.getHeroFrameTitleAtlas(frameId);
  animation.clear();
  animation.loadAtlas(
    url,
    Callback.of(null, () => animation.play(url)),
  );
}
