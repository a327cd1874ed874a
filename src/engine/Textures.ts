import { ImageSource, Texture, TextureSource } from 'pixi.js';
import { EventDispatcher } from './EventDispatcher';
import type { Picture } from './Platform';

export interface TextureEntry {
  id: number;
  url: string;
  source: TextureSource;
  texture: Texture;
  /** Bytes on the graphics card while it is there. */
  bytes: number;
  locked: boolean;
  released: boolean;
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
    const options = { width: picture.width, height: picture.height, resolution, label: url, autoGenerateMipmaps: true };
    const source = picture.resource
      ? new ImageSource({ resource: picture.resource as HTMLImageElement, resolution, label: url, autoGenerateMipmaps: true })
      : new TextureSource(options);
    const entry: TextureEntry = {
      id: this.nextId++, url, source, texture: new Texture({ source, label: url }),
      bytes: picture.width * picture.height * 4, locked: false, released: false,
    };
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
    if (!entry || entry.locked) return;
    entry.source.unload();
    entry.released = true;
  }

  reload(url: string): void {
    const entry = this.byUrl.get(url);
    if (entry) entry.released = false;
    this.event('reloaded', url);
  }

  /** Forgets the picture for good; what still shows it turns empty. */
  remove(url: string): void {
    const entry = this.byUrl.get(url);
    if (!entry) return;
    this.byUrl.delete(url);
    entry.texture.destroy(true);
  }
}

export const textures = new Textures();
