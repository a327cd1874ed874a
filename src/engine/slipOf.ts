import type { PointData } from 'pixi.js';
import type { PointerInfo } from './Input';
import { stage } from './Stage';

/**
 * The larger of the horizontal and the vertical distance that a pointer has moved from `from`. In page pixels, so that
 * the game's size does not matter.
 */
export const slipOf = (from: PointData, { stageX, stageY }: Pick<PointerInfo, 'stageX' | 'stageY'>): number =>
  Math.max(Math.abs(stageX - from.x), Math.abs(stageY - from.y)) / stage.pixel;
