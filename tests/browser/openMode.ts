import { expect } from 'vitest';
import type { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import type { Game } from './Game';

/** Turns the pages of the campaigns until the mode is there, and opens it. */
export async function openMode(game: Game, mode: FunctionManageIdx): Promise<void> {
  const card = `INSTANCE_LIST/instance_${mode}`;
  let shown = '';
  /** Whoever taps while a page still turns would pass over the next one. */
  const pageStands = () =>
    expect
      .poll(async () => {
        const title = await game.inPage('findStill', 'INSTANCE_LIST/text_name');
        const now = title && !title.obstacle ? `${title.text} at ${title.x}` : shown;
        const isNew = now !== shown;
        shown = now;
        return isNew;
      })
      .toBe(true);
  await pageStands();
  while (!(await game.inPage('find', card))) {
    await game.click('INSTANCE_LIST/btn_next');
    await pageStands();
  }
  await game.click(card);
}
