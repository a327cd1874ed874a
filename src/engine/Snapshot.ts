import { type Container, Sprite, Texture, TextureSource } from 'pixi.js';
import { platform } from './Platform';

/** A picture of a node as it looked then, of this size, from the left upper corner of the node. */
export class Snapshot extends Sprite {
  constructor(node: Container, width: number, height: number) {
    const size = { width: Math.max(Math.ceil(width), 1), height: Math.max(Math.ceil(height), 1) };
    super(platform.snapshot?.(node, 0, 0, size.width, size.height) ?? new Texture({ source: new TextureSource(size) }));
  }

  /** Nobody else shows its texture. */
  override destroy(): void {
    if (!this.destroyed) super.destroy({ texture: true, textureSource: true });
  }
}
