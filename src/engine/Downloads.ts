import type { Texture } from 'pixi.js';
import { picturePath } from './AtlasFormat';
import { platform } from './Platform';
import type { PublishedFiles } from './PublishedFiles';
import { textures } from './Textures';

export type LoadType = 'image' | 'atlas' | 'buffer' | 'json' | 'text' | 'font' | 'skeleton';

/** A file to download. */
export interface Download {
  url: string;
  type: LoadType;
  /** Downloads the file even if the browser has stored it. */
  ignoreCache: boolean;
  abort: AbortController;
  /** Receives the share of the file that has arrived, from 0 to 1. */
  progress?: (share: number) => void;
}

/** Downloads files and decodes them by their type. */
export class Downloads {
  /** The pictures of atlases and skeletons that are being loaded. */
  private readonly pictures = new Map<string, Promise<void>>();

  /** `storePicture` receives the pictures of atlases and skeletons, which `fetch` does not return. */
  constructor(
    private readonly published: PublishedFiles,
    private readonly storePicture: (url: string, texture: Texture) => void,
  ) {}

  /** Downloads a file and returns what `loader.get` returns for it: a texture, the name of a font, bytes, text or JSON data. */
  async fetch(job: Download): Promise<unknown> {
    const url = this.published.resolve(job.url);
    const { signal } = job.abort;
    switch (job.type) {
      case 'image': {
        const picture = await platform.loadPicture(url, signal, job.ignoreCache);
        // The load may have been cancelled while the picture was decoded.
        if (signal.aborted) return null;
        return textures.add(job.url, picture).texture;
      }
      case 'font': {
        const name = /([^/]+)\.\w+$/.exec(job.url)?.[1] ?? job.url;
        await platform.loadFont(name, url);
        return name;
      }
      case 'buffer':
        return platform.fetchBytes(url, signal, job.ignoreCache, job.progress);
      case 'text':
        return new TextDecoder().decode(await platform.fetchBytes(url, signal, job.ignoreCache));
      default: {
        const data = JSON.parse(new TextDecoder().decode(await platform.fetchBytes(url, signal, job.ignoreCache)));
        // An atlas or a skeleton can only be used with the picture that its file names.
        if (job.type !== 'json') {
          await this.fetchPicture(picturePath(job.url, data.image), data.scale ?? 1, job.ignoreCache);
        }
        return data;
      }
    }
  }

  /** Loads the picture of an atlas or skeleton. Several atlases may share a picture, so a running load is reused. */
  private fetchPicture(url: string, scale: number, fresh: boolean): Promise<void> {
    if (!fresh && textures.get(url)) return Promise.resolve();
    let pending = this.pictures.get(url);
    if (!pending) {
      pending = platform
        .loadPicture(this.published.resolve(url), undefined, fresh)
        .then((picture) => void this.storePicture(url, textures.add(url, picture, scale).texture))
        .finally(() => this.pictures.delete(url));
      this.pictures.set(url, pending);
    }
    return pending;
  }
}

/** Guesses the type of a file from the ending of its name. */
export function typeByUrl(url: string): LoadType {
  const ending = /\.(\w+)(\?.*)?$/.exec(url)?.[1] ?? '';
  if (/^(png|jpg|jpeg|webp)$/.test(ending)) return 'image';
  if (/^(ttf|woff2?|otf)$/.test(ending)) return 'font';
  if (ending === 'json') return 'json';
  if (ending === 'atlas') return 'atlas';
  if (ending === 'sk') return 'skeleton';
  if (ending === 'txt') return 'text';
  return 'buffer';
}
