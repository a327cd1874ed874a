import { ImageSource, Texture, TextureSource } from 'pixi.js';
import { EventDispatcher } from './EventDispatcher';
import type { Picture } from './Platform';

class TextureEntry {
  locked = false;
  private isReleased = false;

  constructor(
    readonly id: number,
    readonly url: string,
    readonly source: TextureSource,
    readonly texture: Texture,
  ) {}

  /** Graphics memory that the picture takes, in bytes. */
  get bytes(): number {
    return this.released ? 0 : this.source.pixelWidth * this.source.pixelHeight * 4;
  }

  /** Whether the picture was removed from graphics memory and has not been drawn since. */
  get released(): boolean {
    const isUploadedAgain = this.isReleased && Object.keys(this.source._gpuData).length > 0;
    if (isUploadedAgain) this.isReleased = false;
    return this.isReleased;
  }

  release(): void {
    this.source.unload();
    this.isReleased = true;
  }

  reload(): void {
    this.isReleased = false;
  }
}

/**
 * All loaded pictures by their file URL. `release` frees the graphics memory of a picture. Drawing the picture uploads
 * it again, so a release is never visible. Event: 'reloaded' (url).
 */
export class Textures extends EventDispatcher {
  private readonly byUrl = new Map<string, TextureEntry>();
  private nextId = 1;

  /** Stores a loaded picture in place of an earlier one. `resolution`: picture pixels per stage unit. */
  add(url: string, picture: Picture, resolution = 1): TextureEntry {
    this.remove(url);
    // `maxAnisotropy`: without it, pictures that are shrunk in one direction only, such as window borders, would lose
    // thin lines.
    const options = { resolution, label: url, autoGenerateMipmaps: true, maxAnisotropy: 8 };
    // Without a screen, for example in tests, only the picture's size is known.
    const source = picture.resource
      ? new ImageSource({ ...options, resource: picture.resource as HTMLImageElement })
      : new TextureSource({ ...options, width: picture.width / resolution, height: picture.height / resolution });
    const entry = new TextureEntry(this.nextId++, url, source, new Texture({ source, label: url }));
    this.byUrl.set(url, entry);
    return entry;
  }

  get(url: string): Texture | null {
    return this.byUrl.get(url)?.texture ?? null;
  }

  entry(url: string): TextureEntry | null {
    return this.byUrl.get(url) ?? null;
  }

  entries(): Iterable<TextureEntry> {
    return this.byUrl.values();
  }

  get count(): number {
    return this.byUrl.size;
  }

  lock(url: string, locked: boolean): void {
    const entry = this.byUrl.get(url);
    if (entry) entry.locked = locked;
  }

  release(url: string): void {
    const entry = this.byUrl.get(url);
    if (entry && !entry.locked) entry.release();
  }

  reload(url: string): void {
    this.byUrl.get(url)?.reload();
    this.event('reloaded', url);
  }

  /** Removes the picture from the cache. Sprites that still show it keep it in memory. */
  remove(url: string): void {
    this.byUrl.get(url)?.source.unload();
    this.byUrl.delete(url);
  }
}

export const textures = new Textures();
