import type { PointData } from 'pixi.js';
import type { UiObject } from '../ui/UiObject';

export interface Place {
  left: number;
  top: number;
  right: number;
  bottom: number;
  middle: PointData;
}

/**
 * The area of the stage that an object covers. `localToStage(0, 0)` is not its corner if the object is placed by its
 * anchor.
 */
export function placeOf(object: UiObject): Place {
  const { width, height } = object;
  const [pivotX, pivotY] = object.pivotAsAnchor ? [object.pivotX, object.pivotY] : [0, 0];
  const { x: left, y: top } = object.localToStage(-pivotX * width, -pivotY * height);
  const { x: right, y: bottom } = object.localToStage((1 - pivotX) * width, (1 - pivotY) * height);
  return { left, top, right, bottom, middle: { x: (left + right) / 2, y: (top + bottom) / 2 } };
}
