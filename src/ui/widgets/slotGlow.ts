import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import { UiPackage } from '../../engine/ui/UiPackage';
import { GameDataConfig } from '../../core/GameDataConfig';

// The glow of slots with valuable items. Unused glows are kept for reuse.

const TOP_GLOW = 'ani_potential';
const GLOW = 'ani_inSide';
const poolGoldAniVec: UiMovieClip[] = [];
const poolRedAniVec: UiMovieClip[] = [];

/** Name of the glow for items of this quality. */
export const glowOf = (quality: number): string => (quality === GameDataConfig.MAX_ITEM_QUALITY ? TOP_GLOW : GLOW);

const unusedGlows = (name: string): UiMovieClip[] => (name === TOP_GLOW ? poolGoldAniVec : poolRedAniVec);

/** Returns an unused glow or a new one, which is already playing. */
export function takeGlow(name: string): UiMovieClip | null {
  const glow = unusedGlows(name).shift() ?? (UiPackage.create('Head', name) as UiMovieClip | null);
  if (!glow) return null;
  glow.name = name;
  glow.touchable = false;
  glow.setPivot(0.5, 0.5, true);
  glow.setXY(48, 48);
  glow.setScale(2, 2);
  glow.blendMode = 'add';
  glow.playing = true;
  return glow;
}

export function recycleGlow(glow: UiMovieClip): void {
  glow.removeFromParent();
  glow.playing = false;
  unusedGlows(glow.name).push(glow);
}
