import type { Container } from 'pixi.js';
import type { PointerInfo } from '../Input';
import { stage } from '../Stage';

/** For bubbles and menus that a press beside them closes: the same tap does not close the window below, too. Buttons there still hear of it. */
export function onlyCloses({ target }: PointerInfo): void {
  let taker: Container | null = target;
  while (taker && !taker.input?.hasListener('click')) taker = taker.parent;
  const size = taker?.input?.area?.owner;
  if (size && size.width >= stage.width && size.height >= stage.height) stage.input.cancelClicks();
}
