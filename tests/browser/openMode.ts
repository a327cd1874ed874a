import type { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import type { Game } from './Game';

/** Turns the pages of the campaigns until the mode is there, and opens it. */
export async function openMode(game: Game, mode: FunctionManageIdx): Promise<void> {
  const card = `INSTANCE_LIST/instance_${mode}`;
  await game.at('INSTANCE_LIST/btn_next');
  while (!(await game.inPage('find', card))) await game.click('INSTANCE_LIST/btn_next');
  await game.click(card);
}
