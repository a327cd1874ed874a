/**
 * The file of a frame animation. All frames lie on one picture. Positions and sizes on the picture are in pixels, all
 * other lengths in stage units.
 */
export interface AtlasFile {
  /**
   * File name in the folder of the atlas, or a path that begins with "res/" for a picture that several atlases share.
   */
  image: string;
  /** Picture pixels per stage unit; 1 if absent. */
  scale?: number;
  /** Size of every frame before its empty borders were cut off. */
  width: number;
  height: number;
  frames: AtlasFrame[];
  /** Further animations on the same picture. The URL "file.atlas#name" selects one. */
  sequences?: Record<string, AtlasFrame[]>;
}

export interface AtlasFrame {
  /** Position and size on the picture, in pixels. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** Width of the empty border that was cut off at the left, and height of the one at the top, in pixels. */
  left?: number;
  top?: number;
}

/** Removes the name of an animation ("#name") from a URL. */
export function filePath(url: string): string {
  const at = url.indexOf('#');
  return at < 0 ? url : url.slice(0, at);
}

/** Path of the picture that an atlas or skeleton file names. */
export function picturePath(fileUrl: string, image: string): string {
  return image.startsWith('res/') ? image : fileUrl.replace(/[^/]*$/, '') + image;
}
