import type { Container } from 'pixi.js';
import type { PointerInfo } from '../Input';
import { stage } from '../Stage';
import type { UiObject } from './UiObject';

/**
 * Called when a press outside of a bubble or menu closes it. The tap then clicks nothing, unless it hits another object
 * that is made from the same component as `opener`: that object's bubble opens at once.
 */
export function cancelOutsideClick({ target }: PointerInfo, opener: Container | null = null): void {
  let taker: Container | null = target;
  while (taker && !taker.input?.hasListener('click')) taker = taker.parent;
  if (!opener || taker === opener || kindOf(taker) !== kindOf(opener)) stage.input.cancelClicks();
}

const kindOf = (node: Container | null): string | undefined =>
  (node?.input?.area?.owner as UiObject | undefined)?.resourceURL;

/** Whether a press hits one of these nodes or something inside them. */
export function hitsAny({ target }: PointerInfo, ...nodes: (Container | undefined)[]): boolean {
  for (let at: Container | null = target; at; at = at.parent) if (nodes.includes(at)) return true;
  return false;
}
