import { Sprite, Texture } from 'pixi.js';
import { UiPackage } from '../../engine/ui/UiPackage';

/**
 * Shows a picture from the UI file `pkg` on a sprite as soon as it is loaded. If the picture does not exist, the sprite
 * stays empty.
 */
export function showPicture(sprite: Sprite, name: string, pkg = 'Battle'): Sprite {
  const found = UiPackage.itemByUrl(`ui://${pkg}/${name}`);
  if (found?.item.kind !== 'image') {
    sprite.texture = Texture.EMPTY;
    return sprite;
  }
  const { item } = found;
  sprite.label = name;
  found.pkg.texture(item.sprite, item, (texture) => {
    if (!sprite.destroyed && sprite.label === name) sprite.texture = texture;
  });
  return sprite;
}
