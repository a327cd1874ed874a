import { easeByName } from '../Ease';
import { Tween } from '../Tween';
import type { GearData } from './PackageFormat';
import { packageText } from './UiConfig';
import type { UiObject } from './UiObject';

type Pair = [number, number];

interface Access {
  get(target: Gearable): unknown;
  set(target: Gearable, value: unknown): void;
  /**
   * For an animated change: the object's properties with their final values. Absent if the property can only change at
   * once.
   */
  numbers?: (value: unknown) => Record<string, number>;
}

// The optional properties exist only on some kinds of objects. Setting such a property on another kind of object has no
// effect.
type Gearable = UiObject & { strokeColor?: string; fontSize?: number; frame?: number; playing?: boolean };

const pair = (value: unknown) => value as Pair;

const ACCESS: Record<Exclude<GearData['property'], 'visible'>, Access> = {
  xy: {
    get: (o) => [o.x, o.y],
    set: (o, v) => o.setXY(pair(v)[0] + o.shift.x, pair(v)[1] + o.shift.y),
    numbers: (v) => ({ x: pair(v)[0], y: pair(v)[1] }),
  },
  size: {
    get: (o) => [o.width, o.height],
    set: (o, v) => o.setSize(pair(v)[0] + o.shift.width, pair(v)[1] + o.shift.height),
    numbers: (v) => ({ width: pair(v)[0], height: pair(v)[1] }),
  },
  scale: {
    get: (o) => [o.scaleX, o.scaleY],
    set: (o, v) => o.setScale(pair(v)[0], pair(v)[1]),
    numbers: (v) => ({ scaleX: pair(v)[0], scaleY: pair(v)[1] }),
  },
  alpha: { get: (o) => o.alpha, set: (o, v) => (o.alpha = v as number), numbers: (v) => ({ alpha: v as number }) },
  rotation: {
    get: (o) => o.rotation,
    set: (o, v) => (o.rotation = v as number),
    numbers: (v) => ({ rotation: v as number }),
  },
  grayed: { get: (o) => o.grayed, set: (o, v) => (o.grayed = v as boolean) },
  touchable: { get: (o) => o.touchable, set: (o, v) => (o.touchable = v as boolean) },
  color: { get: (o) => o.color, set: (o, v) => (o.color = v as string) },
  stroke: { get: (o) => o.strokeColor, set: (o, v) => (o.strokeColor = v as string) },
  text: { get: (o) => o.text, set: (o, v) => (o.text = v as string) },
  icon: { get: (o) => o.icon, set: (o, v) => (o.icon = v as string) },
  fontSize: { get: (o) => o.fontSize, set: (o, v) => (o.fontSize = v as number) },
  frame: { get: (o) => o.frame, set: (o, v) => (o.frame = v as number) },
  playing: { get: (o) => o.playing, set: (o, v) => (o.playing = v as boolean) },
};

/** Adds how far the object has moved and grown with its parent, which the values of the layout do not contain. */
function withShift(values: Record<string, number>, { shift }: UiObject): Record<string, number> {
  for (const key of ['x', 'y', 'width', 'height'] as const) if (key in values) values[key] += shift[key];
  return values;
}

/** Sets one property of an object to the value for the current page of a controller. */
export class Gear {
  /** Value of the property in the layout. Used on pages that have no value of their own. */
  private readonly layoutValue: unknown;

  constructor(
    readonly target: UiObject,
    readonly data: GearData,
  ) {
    this.layoutValue = data.property === 'visible' ? true : ACCESS[data.property].get(target);
  }

  /** Whether the object may show on this page of the controller. Only used if the property is 'visible'. */
  allows(page: number): boolean {
    return this.data.pages?.includes(page) ?? true;
  }

  /**
   * Called when the controller shows another page. With `animated`, the property changes gradually if the UI package
   * says so.
   */
  apply(page: number, animated: boolean): void {
    const { data, target } = this;
    // Several controllers can hide the same object, so its component calls `allows` and sets the visibility.
    if (data.property === 'visible') return;
    // The functions that set this property.
    const access = ACCESS[data.property];
    const value = this.valueOn(page);
    const { tween } = data;
    const { numbers: valuesToAnimate } = access;
    const isGradual = animated && tween && valuesToAnimate;
    if (!isGradual) {
      access.set(target, value);
      return;
    }
    // The values are those of the layout. The object may have moved and grown with its parent since then.
    const finalValues = withShift(valuesToAnimate(value), target);
    Tween.to(target, finalValues, tween.ms, easeByName(tween.ease ?? 'quadOut'), undefined, tween.delay);
  }

  private valueOn(page: number): unknown {
    const pageValue = this.data.values?.[page] ?? null;
    if (pageValue === null) return this.layoutValue;
    // Only the UI package's texts are translated. The layout's text was translated when the object was created.
    return this.data.property === 'text' ? packageText(pageValue as string) : pageValue;
  }
}
