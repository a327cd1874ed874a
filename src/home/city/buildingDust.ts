import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';

/** Number of places at a building where dust rises while it is under construction. */
const WORKPLACES = 3;
const DUST_FRAMES = 10;

/** Lets dust rise at each workplace ("g_uplevel1" to "g_uplevel3") while the building is under construction. */
export function showDust(view: UiComponent, isUnderConstruction: boolean): void {
  for (let workplace = 1; workplace <= WORKPLACES; workplace++) {
    const place = view.findChild(`g_uplevel${workplace}`) as UiObject | null;
    const shownDust = view.findChild(`g_uplevel_ani${workplace}`) as UiMovieClip | null;
    if (!isUnderConstruction) {
      shownDust?.dispose();
      continue;
    }
    if (shownDust || !place) continue;
    const dust = UiPackage.create('UIAni', 'ani_building') as UiMovieClip | null;
    if (!dust) return;
    dust.name = `g_uplevel_ani${workplace}`;
    dust.setPivot(0.5, 0.5, true);
    dust.setXY(place.x, place.y);
    // Each cloud starts at another frame, so that they do not move in step.
    dust.frame = Math.floor(Math.random() * DUST_FRAMES);
    dust.touchable = false;
    view.addChild(dust);
  }
}
