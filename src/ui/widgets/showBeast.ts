import { ResConfig } from '../../core/ResConfig';
import type { RowOf } from '../../core/TemplateReader';
import type { UiLoader } from '../../engine/ui/UiLoader';

/** Position of each loader before the first call of `showBeast`. Otherwise a second call would add the offset again. */
const originalPositions = new WeakMap<UiLoader, [number, number]>();

function originalPositionOf(loader: UiLoader): [x: number, y: number] {
  const position = originalPositions.get(loader) ?? [loader.x, loader.y];
  originalPositions.set(loader, position);
  return position;
}

/** Reads "x,y". */
const pairOf = (text: unknown) => String(text).split(',').map(Number);

/**
 * Shows the large picture of a beast. `scale` and `offset` are the values "x,y" from the beast's table row for this
 * window.
 */
export function showBeast(loader: UiLoader, beast: RowOf<'Horse'>, scale: unknown, offset: unknown): void {
  loader.url = ResConfig.getHorseImgUrl(beast.avatar);
  const [scaleX, scaleY] = pairOf(scale || '1,1');
  const [offsetX, offsetY] = pairOf(offset || '0,0');
  loader.setPivot(0.5, 0.5);
  loader.setScale(scaleX, scaleY);
  const [x, y] = originalPositionOf(loader);
  loader.setXY(x + offsetX, y + offsetY);
}
