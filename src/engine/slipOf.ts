import type { PointData } from 'pixi.js';
import type { PointerInfo } from './Input';
import { stage } from './Stage';

/**
 * How far a pointer has moved from `from`, horizontally or vertically, whichever is more. In page pixels, so that the
 * game's size does not matter.
 */
export const slipOf = (from: PointData, { stageX, stageY }: Pick<PointerInfo, 'stageX' | 'stageY'>): number =>
  Math.max(Math.abs(stageX - from.x), Math.abs(stageY - from.y)) / stage.pixel;
