import type { Relief } from '../relief/relief';
import type { BoneProperty, SkeletonAnimation, SkeletonBone } from '../../../src/engine/SkeletonFormat';

/** The content of an SVG with the width and height `size`. */
export interface ModelPiece {
  size: number;
  body: string;
  /** The point that lies on the bone: shares of the width and height. */
  pivot?: [number, number];
  /** Gives the piece volume by light and shade. `scale` counts in the units of `size`. */
  relief?: Relief;
}

/** An animation of several pieces before they are painted. */
export interface Model {
  pieces: Record<string, ModelPiece>;
  bones: SkeletonBone[];
  animations: SkeletonAnimation[];
}

export type Track = SkeletonAnimation['tracks'][number];

/** The changes of one property of a bone. Each key is a time in milliseconds, a value, and how the change begins. */
export const track = (bone: string, property: BoneProperty, ...keys: Track['keys']): Track => ({
  bone,
  property,
  keys,
});

/** A soft round light, 200 wide. */
export const glow = (color: string): string =>
  `<defs><radialGradient id="w"><stop offset="0" stop-color="${color}" stop-opacity=".8"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></radialGradient></defs><circle cx="100" cy="100" r="100" fill="url(#w)"/>`;
