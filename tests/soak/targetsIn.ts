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

/** What a tap in its middle would reach. */
export function targetsIn(
  object: UiObject,
  path = '',
  seen: (object: UiObject, path: string) => void = () => {},
): Target[] {
  if (!object.effectivelyVisible) return [];
  const own = `${path}/${object.name || object.item?.name || '-'}`;
  seen(object, own);
  const target = { path: own, object, ...placeOf(object).middle };
  const isReached = () => stage.input.hitPath(target.x, target.y).includes(object.node);
  const takesTaps = object.enabled && object.node.input?.hasListener('click') && isReached();
  return [...(takesTaps ? [target] : []), ...partsOf(object).flatMap((part) => targetsIn(part, own, seen))];
}

export const partsOf = (object: UiObject): readonly UiObject[] =>
  object instanceof UiLoader ? [object.component ?? []].flat() : object instanceof UiComponent ? object.children : [];
