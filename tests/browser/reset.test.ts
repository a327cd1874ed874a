import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { startServer } from '../../server/main';
import { DAY } from '../../src/core/day';
import { Game } from './Game';
import { logInAs } from '../../server/testing/logInAs';

test('a player who was away when the cities fell is informed and prepares for the season', async () => {
  const server = await startServer({ lords: 20 });
  onTestFinished(() => server.close());
  const player = logInAs(server, 'sleeper');
  Object.assign(attributesOf(player), { [LEVEL]: 25, [GOLD]: 500 });
  player.slice('seenResets', () => ({ resets: 0 }));
  // Move the clock to the day before a season (a contest of four servers) begins.
  server.clockOffset += 21 * DAY;
  const game = await Game.open({ account: 'sleeper', gamePort: server.port });

  await game.dismiss('EPICTASKS_WRTINGOFF/lod_add');
  await game.dismiss('GUIDE_DIALOG_TALK/text_talk');
  await game.at('EPICTASKS_CITYSUBMERGE/lst_message');
  await game.dismiss('EPICTASKS_CITYSUBMERGE/text_tips1');
  await game.dismiss('GUIDE_DIALOG_TALK/text_talk');

  await game.click('SERVER_MISSION/part_1');
  await game.click('SERVER_MISSION/goods_1/btn_buy');
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  expect(attributesOf(player)[GOLD]).toBe(470);
  await game.click('SERVER_MISSION/btn_close');
  // Open the list of events, which contains the king's missions. The main interface takes taps again, since all windows
  // are closed.
  await game.click('gro_menu_down/shijian');
  // Scroll to the king's missions.
  const { x, y } = await game.ready('AC_EVENT/event_6');
  await game.page.mouse.move(x, y);
  await game.page.mouse.wheel(0, 500);
  await game.click('AC_EVENT/event_12');
  await game.click('AC_EVENT/plan_1');
  await game.at('EVENT_KING_MISSION_RANK/lst_rank');
});
