import type { Ease } from './Ease';

/** A figure of pictures that hang on each other, with named movements. */
export interface SkeletonFile {
  image: string;
  /** Picture pixels to a stage unit; 1 without. */
  scale?: number;
  /** Pieces of the picture: place and size in pixels, and the point in it that stands on the bone (0 to 1). */
  pieces: Record<string, { x: number; y: number; w: number; h: number; pivotX?: number; pivotY?: number }>;
  /** Parents stand before their children; later ones are drawn over earlier ones. */
  bones: SkeletonBone[];
  animations: SkeletonAnimation[];
}

export interface SkeletonBone extends Partial<Record<BoneProperty, number>> {
  name: string;
  parent?: string;
  piece?: string;
}

/** Rotation in degrees. */
export type BoneProperty = 'x' | 'y' | 'rotation' | 'scaleX' | 'scaleY' | 'alpha';

export interface SkeletonAnimation {
  name: string;
  /** Milliseconds. */
  duration: number;
  tracks: SkeletonTrack[];
  labels?: { name: string; time: number }[];
}

export interface SkeletonTrack {
  bone: string;
  property: BoneProperty;
  /** Time, value, and how it goes on to the next key (linear without). */
  keys: [time: number, value: number, ease?: keyof typeof Ease][];
}
