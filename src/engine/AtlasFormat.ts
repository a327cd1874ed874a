/** A frame animation: its frames lie on one picture. Lengths are in stage units except those on the picture. */
export interface AtlasFile {
  /** Beside the atlas, or a whole path from "res/" for a picture that many atlases share. */
  image: string;
  /** Picture pixels to a stage unit; 1 without. */
  scale?: number;
  /** Size of every frame before its empty borders were cut off. */
  width: number;
  height: number;
  frames: AtlasFrame[];
  /** Further animations on the same picture; "file.atlas#name" asks for one of them. */
  sequences?: Record<string, AtlasFrame[]>;
}

export interface AtlasFrame {
  /** Place on the picture, in pixels. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** How much was cut off on the left and above, in pixels. */
  left?: number;
  top?: number;
}

/** The file's path without the name of an animation in it. */
export function filePath(url: string): string {
  const at = url.indexOf('#');
  return at < 0 ? url : url.slice(0, at);
}

/** The picture's own path. */
export function picturePath(fileUrl: string, image: string): string {
  return image.startsWith('res/') ? image : fileUrl.replace(/[^/]*$/, '') + image;
}
