import { expect } from 'vitest';
import type { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import type { Game } from './Game';

/** Turns the pages of the list of battle modes until the mode appears, and opens it. */
export async function openMode(game: Game, mode: FunctionManageIdx): Promise<void> {
  const card = `INSTANCE_LIST/instance_${mode}`;
  let lastTitle = '';
  /** Waits until the next page has stopped moving: a tap during the animation would skip a page. */
  const waitForNewPage = () =>
    expect
      .poll(async () => {
        const title = await game.inPage('findStill', 'INSTANCE_LIST/text_name');
        const now = title && !title.obstacle ? `${title.text} at ${title.x}` : lastTitle;
        const isNew = now !== lastTitle;
        lastTitle = now;
        return isNew;
      })
      .toBe(true);
  await waitForNewPage();
  while (!(await game.inPage('find', card))) {
    await game.click('INSTANCE_LIST/btn_next');
    await waitForNewPage();
  }
  await game.click(card);
}
