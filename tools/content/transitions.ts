import type { TransitionData, TransitionKey } from '../../src/engine/ui/PackageFormat';
import { flag } from './elements';
import { color } from './palette';
import type { Element } from './xml';

/** Reads `<transition>`, an animation of a component. Without `ms` it lasts until the end of its last key. */
export function readTransition({ attrs, children }: Element): TransitionData {
  const keys = children.flatMap(readKeys);
  const length = Math.max(0, ...keys.map(({ time, duration = 0 }) => time + duration));
  const data: TransitionData = { name: attrs.name, duration: Number(attrs.ms ?? length), keys };
  if (attrs.auto) data.auto = { times: Number(attrs.auto) };
  return data;
}

/**
 * Reads `<key of="child" at="0" for="200" alpha="0 > 1" xy="0 40 > 0 0"/>`, which animates several properties of a
 * child. The result has one key for each property.
 */
function readKeys({ attrs }: Element): TransitionKey[] {
  const { of, at, for: length, ease, label, repeat, yoyo, ...changes } = attrs;
  const begin = { time: Number(at ?? 0), target: of || undefined };
  const course = {
    duration: length ? Number(length) : undefined,
    ease,
    repeat: repeat ? Number(repeat) : undefined,
    yoyo: flag(yoyo) || undefined,
  };

  const keys = Object.entries(changes).map(([property, text]): TransitionKey => {
    // "0 > 1" for a gradual change, "1" for one that happens at once.
    const [start, secondValue] = text.split('>');
    // The only value of a shake is its strength, which stays the same.
    const end = property === 'shake' ? (secondValue ?? start) : secondValue;
    return {
      ...begin,
      ...course,
      property: property as TransitionKey['property'],
      start: valueOf(property, start),
      end: end === undefined ? undefined : valueOf(property, end),
    };
  });
  // A label changes nothing: the game can run code when the animation reaches it.
  if (label) keys.push({ ...begin, property: 'none', label });
  return keys;
}

/** The value of an animated property. A "-" in a list of numbers leaves this number as it is. */
function valueOf(property: string, source: string): unknown {
  const text = source.trim();
  switch (property) {
    case 'visible':
      return flag(text);
    case 'color':
      return color(text);
    case 'text':
    case 'icon':
      return text;
    case 'transition':
      return { name: text };
    default: {
      const list = text.split(/[\s,]+/).map((part) => (part === '-' ? null : Number(part)));
      return list.length === 1 ? list[0] : list;
    }
  }
}
