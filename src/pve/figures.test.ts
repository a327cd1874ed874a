/*
 * Checks where `showEnemy` and `showDuellist` put a figure, with one mocked table row for every
 * hero.
 */
import { expect, it, vi } from 'vitest';
import { TemplateReader } from '../core/TemplateReader';
import { startHeadless } from '../engine/testing/headless';
import { UiObject } from '../engine/ui/UiObject';
import { showDuellist, showEnemy } from './figures';
import { partOf } from '../core/testing/partOf';

it('figures have the offset and direction from their table rows, also when drawn again', () => {
  startHeadless();
  vi.spyOn(TemplateReader, 'getTemplateById').mockReturnValue(partOf({ deviationMo: '8:-5', deviationDf: '1:20:3' }));
  const place = new UiObject();
  place.setSize(100, 200);
  const stance = () => {
    const { x, y, scale } = place.node.children[0];
    return [x, y, scale.x];
  };
  showEnemy(place, 1001);
  showEnemy(place, 1001);
  // Offsets count from the bottom centre (50, 200), so 8:-5 gives 58 and 195. Adding them again on
  // the second call would give 66 and 190.
  expect(stance()).toEqual([58, 195, 1]);
  showDuellist(place, 1002, true);
  // 50 + 20 and 200 + 3; the leading 1 mirrors the figure.
  expect(stance()).toEqual([70, 203, -1]);
});
