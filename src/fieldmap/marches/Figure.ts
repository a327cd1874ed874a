import { type Container, Sprite, type Texture } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ResConfig } from '../../core/ResConfig';
import { loadFrames, loadedFrames } from '../../engine/atlasFrames';

const DIRECTIONS = 8;
const NO_ANIMATION = -1;
const LOAD_PRIORITY = 2;
/** Empty pixels above most figures in their pictures. */
const USUAL_SPACE_ABOVE = 42;

/**
 * Animated figure of a hero or soldier. The caller counts the frames for all figures, so that none needs a timer of its
 * own.
 */
export class Figure extends Sprite {
  /** Number of the shown behaviour and direction: behaviour × `DIRECTIONS` + direction. */
  private animation = NO_ANIMATION;
  private url = '';
  private frames: readonly Texture[] | null = null;
  private unit = '';
  private kind = '';

  /** `firstFrame`: differs between the soldiers of a march, so that they don't move in step. */
  constructor(private readonly firstFrame = 0) {
    super();
    this.pivot.set(BattleConfig.UINIT_PIVOTX, BattleConfig.UINIT_PIVOTY);
  }

  setUnit(unit: string, kind: string): void {
    if (unit === this.unit && kind === this.kind) return;
    this.unit = unit;
    this.kind = kind;
    this.animation = NO_ANIMATION;
  }

  /**
   * Shows a frame of a behaviour (`UNIT_BEHAVIOR_…`) in one of eight directions. Until the pictures have been loaded,
   * the figure keeps its last picture.
   */
  show(behavior: number, direction: number, frame: number): void {
    // Directions to the left use the mirrored pictures of those to the right.
    this.scale.x = BattleConfig.ANI_RES_DIR_SCALEX[direction] * Math.abs(this.scale.x);
    const animation = behavior * DIRECTIONS + direction;
    if (animation !== this.animation) {
      this.animation = animation;
      this.changePictures(ResConfig.getAniUrl(this.unit, behavior, direction, this.kind));
    }
    this.showFrame(frame + this.firstFrame);
  }

  private showFrame(frame: number): void {
    // `frames` is null until the new pictures have been loaded.
    this.frames ??= loadedFrames(this.url);
    if (this.frames?.length) this.texture = this.frames[frame % this.frames.length];
  }

  /** Height of the figure above its feet in map pixels. Until its pictures have been loaded, that of most figures. */
  get heightAboveFeet(): number {
    const emptyPixelsAbove = this.frames?.[0]?.trim?.y ?? USUAL_SPACE_ABOVE;
    return (this.pivot.y - emptyPixelsAbove) * this.scale.y;
  }

  /** Changes the pictures of the animation. Loads them if necessary. */
  private changePictures(url: string): void {
    this.url = url;
    this.frames = loadedFrames(url);
    if (!this.frames) loadFrames(url, undefined, url, LOAD_PRIORITY);
  }
}

/** Figures are sorted again when one is more than this many pixels out of order. */
const SORT_TOLERANCE = 2;

/**
 * Draws figures that are lower on the screen in front of higher ones. Sorting makes the renderer rebuild the scene, so
 * figures are sorted only when one is more than `SORT_TOLERANCE` out of order.
 */
export function sortByDepth({ children: figures }: Container): void {
  let previousY = -Infinity;
  for (const { visible, y } of figures) {
    if (!visible) continue;
    const isOutOfOrder = y < previousY - SORT_TOLERANCE;
    if (isOutOfOrder) {
      for (const figure of figures) figure.zIndex = figure.y;
      return;
    }
    previousY = y;
  }
}

/** Converts an angle in degrees (0 points right) to one of eight directions: 0 is up, the others follow clockwise. */
export const directionOf = (degrees: number): number => (((Math.round(degrees / 45) + 2) % 8) + 8) % 8;
