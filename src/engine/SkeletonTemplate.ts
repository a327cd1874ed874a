import { Rectangle, Texture } from 'pixi.js';
import { picturePath } from './AtlasFormat';
import { Callback } from './Callback';
import { EventDispatcher } from './EventDispatcher';
import { loader } from './Loader';
import type { SkeletonFile } from './SkeletonFormat';
import { textures } from './Textures';

/**
 * The data and pictures of a skeleton file, shared by all skeletons that `new Skeleton(template)` makes. Events:
 * 'complete', 'error' (url).
 */
export class SkeletonTemplate extends EventDispatcher {
  url = '';
  file: SkeletonFile | null = null;
  private pieces = new Map<string, Texture>();

  /** Loads a skeleton file with its picture. */
  load(url: string): void {
    this.url = url;
    loader.load(
      { url, type: 'skeleton' },
      Callback.of(this, (success: boolean) => {
        const isStillWanted = this.url === url;
        if (!isStillWanted) return;
        const file = success ? (loader.get(url) as SkeletonFile | null) : null;
        if (!file) {
          this.event('error', url);
          return;
        }
        this.file = file;
        this.cut(file);
        this.event('complete', this);
      }),
    );
  }

  /**
   * Whether the picture is still cached. A picture that was released from graphics memory counts, because drawing
   * uploads it again.
   */
  get hasPicture(): boolean {
    return !!this.file && textures.get(picturePath(this.url, this.file.image)) !== null;
  }

  piece(name: string): Texture {
    return this.pieces.get(name) ?? Texture.EMPTY;
  }

  /** Skeletons made from this template finish their current animation, but cannot start another. */
  destroy(): void {
    this.url = '';
    this.file = null;
    this.offAll();
  }

  /** Creates a texture for each part of the file's picture. */
  private cut(file: SkeletonFile): void {
    const scale = file.scale ?? 1;
    const source = textures.get(picturePath(this.url, file.image))?.source;
    this.pieces = new Map();
    if (!source) return;
    for (const [name, { x, y, w, h }] of Object.entries(file.pieces)) {
      this.pieces.set(name, new Texture({ source, frame: new Rectangle(x / scale, y / scale, w / scale, h / scale) }));
    }
  }
}
