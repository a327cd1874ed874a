import type { UiObject } from '../../../engine/ui/UiObject';
import type { Page } from '../../../ui/framework/Page';

/** A part of a popup becomes as high as its list, which stands last. */
export function fitTo(page: Page, list: UiObject): void {
  page.view.height = list.y + list.height;
  page.setSize(page.view.width, page.view.height);
}
