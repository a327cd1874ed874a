import { expect, onTestFinished, test } from 'vitest';
import { Context } from '../../server/core/Context';
import { ItemId } from '../../src/core/testing/ids';
import { startServer } from '../../server/main';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { give } from '../../server/player/rewards';
import { Game } from './Game';
import { logInAs } from '../../server/testing/logInAs';

/** The level that opens the field map. */
const FIELD_MAP_LEVEL = 12;

test('a new level opens its window, and a reconnect does not duplicate parts of the interface', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'riser', gamePort: server.port, allowed: /WebSocket connection/ });
  await game.at('MAIN_INTERFACE');
  await game.gone('SCENE_JUMP_ANIM');

  const [connection] = server.everyone;
  const context = new Context(server, connection.player!);
  give(context, `3:${ItemId.EXPERIENCE}:600`);
  for (const { name, body } of context.pushesBeforeReply) connection.push(name, body);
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

test('the main interface leaves the scene visible and tappable on every screen size and level', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const sizes = [
    [667, 375],
    [844, 390],
    [1334, 750],
    [1920, 1080],
  ];
  const crowded: string[] = [];
  for (const level of [1, 7, 15, 25, 45, 60]) {
    const account = `level${level}`;
    const player = logInAs(server, account);
    attributesOf(player)[LEVEL] = level;
    const game = await Game.open({ account, gamePort: server.port });
    await game.at('MAIN_INTERFACE');
    await game.gone('SCENE_JUMP_ANIM');
    const sceneButtons = [
      'btn_rightmovenc',
      'btn_rightmovecz',
      ...(level >= FIELD_MAP_LEVEL ? ['btn_rightmovezc'] : []),
    ];
    for (const way of sceneButtons) {
      await game.click('gro_menu_down/ChangeScene');
      await game.click(`gro_menu_down/${way}`);
      await game.gone('SCENE_JUMP_ANIM');
      for (const [width, height] of sizes) {
        await game.page.setViewportSize({ width, height });
        const { faults, land } = await game.inPage('crowding');
        const where = `level ${level}, ${way}, ${width}x${height}`;
        crowded.push(...faults.map((fault) => `${where}: ${fault}`));
        if (land < 0.6) crowded.push(`${where}: taps reach only ${land} of the land`);
      }
    }
    await game.page.close();
  }
  expect(crowded).toEqual([]);
});
