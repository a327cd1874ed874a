import type { Container } from 'pixi.js';
import type { PointerInfo } from '../Input';
import { stage } from '../Stage';
import type { UiObject } from './UiObject';

/** For bubbles and menus that a press beside them closes: the same tap does nothing else. Only what looks like the `opener` may open its own at once. */
export function onlyCloses({ target }: PointerInfo, opener: Container | null = null): void {
  let taker: Container | null = target;
  while (taker && !taker.input?.hasListener('click')) taker = taker.parent;
  if (!opener || taker === opener || kindOf(taker) !== kindOf(opener)) stage.input.cancelClicks();
}

const kindOf = (node: Container | null): string | undefined =>
  (node?.input?.area?.owner as UiObject | undefined)?.resourceURL;

/** Whether a press meets one of these nodes, or something in it. */
export function meets({ target }: PointerInfo, ...nodes: (Container | undefined)[]): boolean {
  for (let at: Container | null = target; at; at = at.parent) if (nodes.includes(at)) return true;
  return false;
}
