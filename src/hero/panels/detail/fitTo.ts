import type { UiObject } from '../../../engine/ui/UiObject';
import type { Page } from '../../../ui/framework/Page';

/** Makes a section of a popup end below `list`, which must be its last element. */
export function fitTo(page: Page, list: UiObject): void {
  page.view.height = list.y + list.height;
  page.setSize(page.view.width, page.view.height);
}
