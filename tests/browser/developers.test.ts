import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../../server/main';
import { countInBag } from '../../server/player/rewards';
import { Game } from './Game';

const CODEX = 20080;

test('a developer adds items to his bag and starts a test battle without one hero', async () => {
  const server = await startServer({ forDevelopers: true });
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'developer', gamePort: server.port });
  const write = async (field: string, text: string) => {
    await game.click(field);
    await game.page.keyboard.press('Control+A');
    await game.page.keyboard.press('Delete');
    await game.page.keyboard.type(text);
  };
  await game.inPage('showPanel', 'DEBUG_DEBUG_MSG');
  await write('DEBUG_DEBUG_MSG/text_type1_item_id', String(CODEX));
  await write('DEBUG_DEBUG_MSG/text_type1_item_value', '7');
  await game.click('DEBUG_DEBUG_MSG/btn_type1_add_item');
  await expect.poll(() => countInBag([...server.everyone][0].player!, CODEX)).toBe(7);

  await game.click('DEBUG_DEBUG_MSG/btn_battletest');
  await game.click('BATTLE_TEST/btn_view4');
  await game.click('BATTLE_TEST/view4/btn_load2');
  const second = 'com_view1/com_hero1/txt_hero';
  await expect.poll(async () => (await game.at(second)).text).toMatch(/^\d+$/);
  await write(second, '');
  await game.click('BATTLE_TEST/btn_battle');
  await game.at('BattleScene');
});
