import { expect, onTestFinished, test } from 'vitest';
import { GOLD } from '../../server/player/attributes';
import { startServer } from '../../server/main';
import { countInBag } from '../../server/player/rewards';
import { Game } from './Game';

test('the first turn of the wheel is free; a tap skips the animation, and the next turn costs gold once', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'turner', gamePort: server.port });
  const player = [...server.everyone][0].player!;
  const gold = countInBag(player, GOLD);
  await game.click(await game.showIcon('Wheel of Souls'));
  await game.click('ACTIVITY_RECRUIT/btn_once');
  // A complete tap could end after the animation and close the reward window, so press first and release later. The
  // middle of the wheel has a button to another window.
  const { x, y } = await game.at('ACTIVITY_RECRUIT/btn_hero');
  await game.page.mouse.move(x, y);
  await game.page.mouse.down();
  await game.at('ACTIVITY_RECRUIT/g_select');
  await game.page.mouse.up();
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  expect(countInBag(player, GOLD)).toBe(gold);
  await game.click('ACTIVITY_RECRUIT/btn_once');
  await expect.poll(() => countInBag(player, GOLD)).toBe(gold - 50);
});
