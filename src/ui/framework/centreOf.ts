import type { PointData } from 'pixi.js';
import type { UiObject } from '../../engine/ui/UiObject';

/** The middle of an object, as a position on the stage. */
export const centreOf = (object: UiObject): PointData => object.localToStage(object.width / 2, object.height / 2);
