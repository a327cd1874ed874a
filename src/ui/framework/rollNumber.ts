import { ComFunConfig } from '../../core/ComFunConfig';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { Tween } from '../../engine/Tween';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiRichText } from '../../engine/ui/UiRichText';
import { UiText } from '../../engine/ui/UiText';

/** Milliseconds for which a difference stays after the number has been counted up or down. */
const DIFFERENCE_MS = 700;

/** Pages of `c_showadd`: the difference that is shown beside a number. */
enum Difference {
  NONE,
  INCREASE,
  DECREASE,
}

/** An animated number. The caller can stop its tween. */
export type Rolled = { value: number };

/**
 * Counts a number up or down on the screen. `component` is a text, or a component with the text `text_power`, which
 * can also show the difference. Returns the animated objects, so that the caller can stop their tweens.
 */
export function rollNumber(
  from: number,
  to: number,
  component: UiObject,
  duration: number,
  showsDifference: boolean,
): Rolled[] {
  if (component instanceof UiText) {
    const formatNumber = component instanceof UiRichText ? shortNumber : String;
    return [countInText(component, from, to, duration, formatNumber)];
  }
  const animated: Rolled[] = [];
  const parts = component as UiComponent;
  if (showsDifference) animated.push(showDifference(parts, from, to, duration + DIFFERENCE_MS));
  const text = parts.findChild('text_power') as UiText | null;
  if (text) animated.push(countInText(text, from, to, duration, shortNumber));
  return animated;
}

/**
 * Shows the difference between two numbers, for example "+25", for `ms` milliseconds. Returns the object whose tween
 * the caller can stop.
 */
function showDifference(component: UiComponent, from: number, to: number, ms: number): Rolled {
  const isIncrease = to > from;
  component.setPage('c_showadd', isIncrease ? Difference.INCREASE : Difference.DECREASE);
  const text = component.findChild('text_addpower') as UiText | null;
  if (text) text.text = (isIncrease ? '+' : '-') + Math.abs(to - from);
  const hide = () => {
    if (!component.isDisposed) component.setPage('c_showadd', Difference.NONE);
  };
  // The tween changes nothing on the screen and only measures the time.
  const time = { value: 0 };
  Tween.to(time, { value: 1 }, ms, Ease.linear, Callback.of(null, hide));
  return time;
}

/** Shortens a large number, for example to "12.3K". */
const shortNumber = (value: number): string => ComFunConfig.frameValue(value);

/** Counts from one number to another in a text, within `ms` milliseconds. */
function countInText(text: UiText, from: number, to: number, ms: number, format: (value: number) => string): Rolled {
  const show = (value: number) => void (text.text = format(Math.trunc(value)));
  show(from);
  const number = animatedNumber(from, (value) => {
    if (!text.isDisposed) show(value);
  });
  Tween.to(number, { value: to }, ms);
  return number;
}

/** Creates a number that a tween can change. `show` is called for each change. */
function animatedNumber(start: number, show: (value: number) => void): Rolled {
  let value = start;
  return {
    get value() {
      return value;
    },
    set value(next: number) {
      value = next;
      show(next);
    },
  };
}
