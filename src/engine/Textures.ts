import { ImageSource, Texture, TextureSource } from 'pixi.js';
import { EventDispatcher } from './EventDispatcher';
import type { Picture } from './Platform';

class TextureEntry {
  locked = false;
  private gone = false;

  constructor(
    readonly id: number,
    readonly url: string,
    readonly source: TextureSource,
    readonly texture: Texture,
  ) {}

  /** Bytes that it takes on the graphics card. */
  get bytes(): number {
    return this.released ? 0 : this.source.pixelWidth * this.source.pixelHeight * 4;
  }

  /** Whether the graphics card was told to forget it and has not drawn it since. */
  get released(): boolean {
    if (this.gone && Object.keys(this.source._gpuData).length) this.gone = false;
    return this.gone;
  }

  release(): void {
    this.source.unload();
    this.gone = true;
  }

  reload(): void {
    this.gone = false;
  }
}

/**
 * Every loaded picture by its file URL. A released one gives its graphics memory back and
 * comes back by itself when it is drawn again, so a release never shows. Event: 'reloaded' (url).
 */
export class Textures extends EventDispatcher {
  private readonly byUrl = new Map<string, TextureEntry>();
  private nextId = 1;

  add(url: string, picture: Picture, resolution = 1): TextureEntry {
    this.remove(url);
    // Frames squeezed one way only would lose the thin lines that run the other way.
    const options = { resolution, label: url, autoGenerateMipmaps: true, maxAnisotropy: 8 };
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

  /** Forgets the picture. What still shows it keeps it alive, and with the last of them it goes. */
  remove(url: string): void {
    this.byUrl.get(url)?.source.unload();
    this.byUrl.delete(url);
  }
}

export const textures = new Textures();
