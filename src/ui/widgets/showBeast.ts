import { ResConfig } from '../../core/ResConfig';
import type { RowOf } from '../../core/TemplateReader';
import type { UiLoader } from '../../engine/ui/UiLoader';

/** Where loaders stood first. */
const places = new WeakMap<UiLoader, [number, number]>();

/** A large picture, moved and scaled as the beast's row says for this place. */
export function showBeast(loader: UiLoader, beast: RowOf<'Horse'>, scale: unknown, offset: unknown): void {
  loader.url = ResConfig.getHorseImgUrl(beast.avatar);
  const [scaleX, scaleY] = String(scale || '1,1')
    .split(',')
    .map(Number);
  const [x, y] = String(offset || '0,0')
    .split(',')
    .map(Number);
  loader.setPivot(0.5, 0.5);
  loader.setScale(scaleX, scaleY);
  const place = (places.get(loader) ?? places.set(loader, [loader.x, loader.y]).get(loader))!;
  loader.setXY(place[0] + x, place[1] + y);
}
