import { expect, onTestFinished, test } from 'vitest';
import { Context } from '../../server/core/Context';
import { startServer } from '../../server/main';
import { give } from '../../server/player/rewards';
import { Game } from './Game';

test('a new level is celebrated and shown; a mended line doubles nothing', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'riser', gamePort: server.port, allowed: /WebSocket connection/ });
  await game.at('MAIN_INTERFACE');
  await game.gone('SCENE_JUMP_ANIM');

  const [connection] = server.everyone;
  const context = new Context(server, connection.player!);
  give(context, '3:10021:600');
  for (const { name, body } of context.before) connection.push(name, body);
  await game.at('PLAYER_UPLEVEL');
  expect((await game.at('PlayerUplevel_new/text_level_desR')).text).toContain('5');
  await game.click('PlayerUplevel_new/btn_getReward');
  await game.gone('PLAYER_UPLEVEL');

  server.cutAll();
  await expect.poll(() => server.online === 1 && [...server.everyone][0] !== connection).toBe(true);
  await game.gone('Com_Onloading');
  await game.at('MAIN_INTERFACE');
  const parts = (await game.inPage('outline', 6)).match(/MainInterface_\w+\)|Com_Res\)/g)!;
  expect(parts.length).toBeGreaterThan(5);
  expect(parts).toEqual([...new Set(parts)]);
});
