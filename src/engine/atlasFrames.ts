import { Rectangle, Texture } from 'pixi.js';
import { type AtlasFile, filePath, picturePath } from './AtlasFormat';
import { Callback } from './Callback';
import { loader } from './Loader';
import { textures } from './Textures';

// The frames of animations. Each atlas is loaded and cut into frames only once: all its animations share the textures.

/** The frames of each loaded atlas, by the key that `loadFrames` was called with. */
const framesByKey = new Map<string, Texture[]>();

/** Frames of the atlas that was loaded under this key, or null. */
export function loadedFrames(key: string): Texture[] | null {
  return framesByKey.get(key) ?? null;
}

/** Loads the frames of an atlas. `complete` runs with false if that fails. */
export function loadFrames(url: string, complete?: Callback, key = url, priority: 1 | 2 | 3 | 4 = 1): void {
  if (framesByKey.has(key)) {
    complete?.runWith(true);
    return;
  }
  loader.load(
    { url, type: 'atlas', priority },
    Callback.of(null, (success: boolean) => {
      const file = success ? (loader.get(url) as AtlasFile | null) : null;
      if (file && !framesByKey.has(key)) framesByKey.set(key, cutFrames(url, file));
      complete?.runWith(!!file);
    }),
  );
}

/** Removes an atlas from the caches. Animations that already play it continue. */
export function forgetFrames(key: string): void {
  framesByKey.delete(key);
  const file = loader.get(key) as AtlasFile | null;
  loader.remove(key);
  if (file) loader.remove(picturePath(key, file.image));
}

/** Creates the textures of an atlas's frames, in stage units. */
function cutFrames(url: string, file: AtlasFile): Texture[] {
  const pixelsPerUnit = file.scale ?? 1;
  const inUnits = (pixels: number) => pixels / pixelsPerUnit;
  const source = textures.get(picturePath(url, file.image))?.source;
  const frames = framesIn(file, url);
  if (!source || !frames) return [];
  return frames.map(({ x, y, w, h, left = 0, top = 0 }) => {
    const onPicture = new Rectangle(inUnits(x), inUnits(y), inUnits(w), inUnits(h));
    return new Texture({
      source,
      frame: onPicture,
      // All frames have the same size on the stage. Their empty borders were cut off in the picture.
      orig: new Rectangle(0, 0, file.width, file.height),
      trim: new Rectangle(inUnits(left), inUnits(top), onPicture.width, onPicture.height),
    });
  });
}

/** The frames of an atlas. A URL "file.atlas#name" selects those of the animation `name`. */
function framesIn(file: AtlasFile, url: string): AtlasFile['frames'] | undefined {
  const path = filePath(url);
  const hasAnimation = url !== path;
  return hasAnimation ? file.sequences?.[url.slice(path.length + '#'.length)] : file.frames;
}
