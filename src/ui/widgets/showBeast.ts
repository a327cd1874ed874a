import { ResConfig } from '../../core/ResConfig';
import type { RowOf } from '../../core/TemplateReader';
import type { UiLoader } from '../../engine/ui/UiLoader';

/** Position of each loader before the first call of `showBeast`. Otherwise a second call would add the offset again. */
const originalPositions = new WeakMap<UiLoader, [number, number]>();

/**
 * Shows the large picture of a beast. `scale` and `offset` are the values "x,y" from the beast's table row for this
 * window.
 */
export function showBeast(loader: UiLoader, beast: RowOf<'Horse'>, scale: unknown, offset: unknown): void {
  loader.url = ResConfig.getHorseImgUrl(beast.avatar);
  const [scaleX, scaleY] = String(scale || '1,1')
    .split(',')
    .map(Number);
  const [offsetX, offsetY] = String(offset || '0,0')
    .split(',')
    .map(Number);
  loader.setPivot(0.5, 0.5);
  loader.setScale(scaleX, scaleY);
  // A repeated call must not add the offset to the previous one.
  const originalPosition = (originalPositions.get(loader) ??
    originalPositions.set(loader, [loader.x, loader.y]).get(loader))!;
  loader.setXY(originalPosition[0] + offsetX, originalPosition[1] + offsetY);
}
