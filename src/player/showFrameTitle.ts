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
  let animation = (loader.node.getChildByLabel(ANIMATION_LABEL) as FrameAnimation | null) ?? null;
  const moves = Number(row?.icon) === ANIMATED;
  if (animation) animation.visible = moves;
  if (!row) return;
  loader.url = moves ? '' : ResConfig.getHeroFrameTitle(row.id);
  if (!moves) return;
  if (!animation) {
    animation = new FrameAnimation();
    animation.label = ANIMATION_LABEL;
    loader.node.addChild(animation);
  }
  const shown = animation;
  const url = ResConfig.getHeroFrameTitleAtlas(row.id);
  shown.clear();
  shown.loadAtlas(
    url,
    Callback.of(null, () => shown.play(0, true, url)),
  );
}
