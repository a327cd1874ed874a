import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { isWarOn } from '../../server/field/warState';
import { foundLegion } from '../../server/legion/membership';
import { startServer } from '../../server/main';
import { Work, countSeasonWork } from '../../server/season/rivalry';
import { startSeason } from '../../server/core/season';
import { DAY, HOUR } from '../../src/core/day';
import { Game } from './Game';
import { logInAs } from '../../server/testing/logInAs';

/** Turns the pages of the story that opens a season (a contest of four servers), and closes the daily report. */
async function readSeasonStory(game: Game): Promise<void> {
  for (const page of [2, 3, 4]) {
    await game.at('COMMON_CROSS_CARTOON/btn_right');
    await game.click('COMMON_CROSS_CARTOON/btn_more');
    await game.at(`COMMON_CROSS_CARTOON/words${page}`);
  }
  await game.at('COMMON_CROSS_CARTOON/btn_left');
  await game.click('COMMON_CROSS_CARTOON/btn_more');
  await game.click('COMMON_CROSS_REPORT/btn_close');
  await game.gone('COMMON_CROSS_REPORT');
}

test("a season opens with its story and daily report, and pays for the player's work", async () => {
  const server = await startServer({ lords: 20 });
  onTestFinished(() => server.close());
  startSeason(server);
  const player = logInAs(server, 'banner');
  Object.assign(attributesOf(player), { [LEVEL]: 25 });
  countSeasonWork(server, player.uid, Work.BATTLE, 120);
  countSeasonWork(server, player.uid, Work.ARENA, 20);
  const game = await Game.open({ account: 'banner', gamePort: server.port });

  await readSeasonStory(game);
  await game.click(await game.showIcon('Season of Four Realms'));
  const before = attributesOf(player)[GOLD];
  await game.click('ACTIVITY_CROSS_SUPREMACY/btn_add');
  await game.at('COMMON_OBTAIN_DIALOG');
  expect(attributesOf(player)[GOLD]).toBe(before + 200);
});

test('on the evening of a great battle the event leads to the field of all four servers', async () => {
  const server = await startServer({ lords: 20 });
  onTestFinished(() => server.close());
  // If a season starts at noon, all four servers fight each other in a great battle on its seventh evening.
  server.clockOffset += 1.5 * DAY - (server.now % DAY);
  startSeason(server);
  server.clockOffset += 6 * DAY + 8 * HOUR + 600;
  // The clock was moved past the start of the battle: wait until the server has started it.
  await expect.poll(() => isWarOn(server)).toBe(true);
  const player = logInAs(server, 'captain');
  Object.assign(attributesOf(player), { [LEVEL]: 25 });
  foundLegion(server, player, { name: 'Wolves', tag: 'WLV', flag: '1100:1:#ffffff' });
  const game = await Game.open({ account: 'captain', gamePort: server.port });
  await readSeasonStory(game);
  await game.click('gro_menu_down/shijian');
  await game.click('AC_EVENT/event_15');
  await game.click('AC_EVENT/btn_go');
  await game.at('HMAP_KINGWARTIP');
});
