import { type Container, Texture, TextureSource } from 'pixi.js';
import { platform } from './Platform';

/** A picture of a node as it looks now, of this size, from this corner of the node. The caller destroys it: `texture.destroy(true)`. */
export function takeSnapshot(node: Container, width: number, height: number, x = 0, y = 0): Texture {
  const size = { width: Math.max(Math.ceil(width), 1), height: Math.max(Math.ceil(height), 1) };
  return platform.snapshot?.(node, x, y, size.width, size.height) ?? new Texture({ source: new TextureSource(size) });
}
