import type { Texture } from 'pixi.js';
import { UiPackage } from '../engine/ui/UiPackage';
import type { ImageData } from '../engine/ui/PackageFormat';

/** Loads a picture of the UI package "Resource" for objects that are drawn in large numbers. */
export function packagePicture(name: string, ready: (texture: Texture) => void): void {
  const found = UiPackage.itemByUrl(`ui://Resource/${name}`);
  const image = found?.item as ImageData | undefined;
  if (found && image) found.pkg.texture(image.sprite, image, ready);
}
