import { expect, onTestFinished, test } from 'vitest';
import { attributes, GOLD, LEVEL } from '../../server/attributes';
import { startServer } from '../../server/main';
import { Work, work } from '../../server/rivalry';
import { startSeason } from '../../server/season';
import { Game } from './Game';
import { withoutOffers } from './withoutOffers';

test('a season is told of, reported each day, and pays for what has been done', async () => {
  const server = await startServer({ lords: 20 });
  onTestFinished(() => server.close());
  startSeason(server);
  const player = server.login({ address: '' } as never, { passport: 'banner', password: 'secret' } as never)!;
  Object.assign(attributes(player), { [LEVEL]: 25 });
  withoutOffers(player);
  work(server, player.uid, Work.BATTLE, 120);
  work(server, player.uid, Work.ARENA, 20);
  const game = await Game.open({ account: 'banner', gamePort: server.port });

  for (const page of [2, 3, 4]) {
    await game.at('COMMON_CROSS_CARTOON/btn_right');
    await game.click('COMMON_CROSS_CARTOON/btn_more');
    await game.at(`COMMON_CROSS_CARTOON/words${page}`);
  }
  await game.at('COMMON_CROSS_CARTOON/btn_left');
  await game.click('COMMON_CROSS_CARTOON/btn_more');
  await game.click('COMMON_CROSS_REPORT/btn_close');
  await game.gone('COMMON_CROSS_REPORT');

  await game.click('MainInterface_MenuUp/Season of Four Realms');
  const before = attributes(player)[GOLD];
  await game.click('ACTIVITY_CROSS_SUPREMACY/btn_add');
  await game.at('COMMON_OBTAIN_DIALOG');
  expect(attributes(player)[GOLD]).toBe(before + 200);
});
