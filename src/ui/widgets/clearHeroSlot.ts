import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';

const FIRST_PAGE = 0;
export const NO_STARS = 0;
const STATE_CONTROLLERS = ['status', 'cArmy', 'c_activity', 'c_county', 'c_union'];
const PICTURE_LOADERS = ['lod_bg', 'lod_bottom', 'lod_frame', 'lod_icon', 'lod_job', 'lod_quality', 'lod_ani'];
const TEXT_FIELDS = ['text_area', 'text_lv', 'text_name', 'text_army'];

/** Empties the component of a portrait, for a place without a hero. */
export function clearSlot(component: UiComponent): void {
  for (const name of STATE_CONTROLLERS) component.setPage(name, FIRST_PAGE);
  component.findChild('com_star')?.setPage('c_star', NO_STARS);
  for (const name of PICTURE_LOADERS) {
    const loader = component.findChild(name);
    if (loader) loader.icon = '';
  }
  setPicture(component.findChild('com_icon'), 'lod_icon', '');
  for (const name of TEXT_FIELDS) {
    const field = component.findChild(name);
    if (field) field.text = '';
  }
}

/** Sets the picture `name` in a component. Returns whether the component has such a picture. */
export function setPicture(component: UiObject | null, name: string, url: string): boolean {
  const loader = (component as UiComponent | null)?.findChild(name);
  if (loader) loader.icon = url;
  return !!loader;
}
