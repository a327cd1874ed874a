import type { PointData } from 'pixi.js';
import type { PointerInfo } from './Input';
import { stage } from './Stage';

/** How far a finger has slipped since it was there, across or along, in pixels of the page: those are what it feels, however small the game is drawn. */
export const slipOf = (from: PointData, { stageX, stageY }: Pick<PointerInfo, 'stageX' | 'stageY'>): number =>
  Math.max(Math.abs(stageX - from.x), Math.abs(stageY - from.y)) / stage.pixel;
