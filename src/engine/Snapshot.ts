import { type Container, Sprite, Texture, TextureSource } from 'pixi.js';
import { platform } from './Platform';

/**
 * A picture of a node as it looks when the snapshot is created. Shows `width` by `height` units from the node's upper
 * left corner.
 */
export class Snapshot extends Sprite {
  constructor(node: Container, width: number, height: number) {
    const size = { width: Math.max(Math.ceil(width), 1), height: Math.max(Math.ceil(height), 1) };
    super(platform.snapshot?.(node, 0, 0, size.width, size.height) ?? new Texture({ source: new TextureSource(size) }));
  }

  /** Destroys the texture too, because no other sprite uses it. */
  override destroy(): void {
    if (!this.destroyed) super.destroy({ texture: true, textureSource: true });
  }
}
