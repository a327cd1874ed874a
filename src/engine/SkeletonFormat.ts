import type { Ease } from './Ease';

/** The file of a skeleton: pictures on a tree of bones, with named animations that move the bones. */
export interface SkeletonFile {
  image: string;
  /** Picture pixels per stage unit; 1 if absent. */
  scale?: number;
  /** Parts of the picture by name: position and size in pixels, and the point that lies on the bone (0 to 1). */
  pieces: Record<string, { x: number; y: number; w: number; h: number; pivotX?: number; pivotY?: number }>;
  /** Parents come before their children. Later bones are drawn over earlier ones. */
  bones: SkeletonBone[];
  animations: SkeletonAnimation[];
}

export interface SkeletonBone extends Partial<Record<BoneProperty, number>> {
  name: string;
  parent?: string;
  piece?: string;
}

/** Properties that an animation can change. `rotation` is in degrees. */
export type BoneProperty = 'x' | 'y' | 'rotation' | 'scaleX' | 'scaleY' | 'alpha';

export interface SkeletonAnimation {
  name: string;
  /** Length of one cycle in milliseconds. */
  duration: number;
  tracks: SkeletonTrack[];
  labels?: { name: string; time: number }[];
}

export interface SkeletonTrack {
  bone: string;
  property: BoneProperty;
  /** Time in milliseconds, value, and the easing towards the next key (linear if absent). */
  keys: [time: number, value: number, ease?: keyof typeof Ease][];
}
