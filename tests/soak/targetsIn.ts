import { stage } from '../../src/engine/Stage';
import { placeOf } from '../../src/engine/testing/placeOf';
import { UiComponent } from '../../src/engine/ui/UiComponent';
import { UiLoader } from '../../src/engine/ui/UiLoader';
import type { UiObject } from '../../src/engine/ui/UiObject';

export interface Target {
  path: string;
  object: UiObject;
  x: number;
  y: number;
}

/** All objects inside `object` that a tap on their centre would reach. Calls `onObject` for every visible object. */
export function targetsIn(
  object: UiObject,
  path = '',
  onObject: (object: UiObject, path: string) => void = () => {},
): Target[] {
  if (!object.effectivelyVisible) return [];
  const ownPath = `${path}/${object.name || object.item?.name || '-'}`;
  onObject(object, ownPath);
  const target = { path: ownPath, object, ...placeOf(object).middle };
  const isReached = () => stage.input.hitPath(target.x, target.y).includes(object.node);
  const takesTaps = object.enabled && object.node.input?.hasListener('click') && isReached();
  return [...(takesTaps ? [target] : []), ...partsOf(object).flatMap((part) => targetsIn(part, ownPath, onObject))];
}

export const partsOf = (object: UiObject): readonly UiObject[] =>
  object instanceof UiLoader ? [object.component ?? []].flat() : object instanceof UiComponent ? object.children : [];
