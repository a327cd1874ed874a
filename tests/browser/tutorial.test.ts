import { expect, onTestFinished, test } from 'vitest';
import { heroesOf } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import { tutorialOf } from '../../server/player/tutorial';
import { seeded } from '../../src/core/seeded';
import { Game } from './Game';
import { FIRST_LESSONS, follow, press } from './newcomer';

/** The step before the first real battle. */
const NAMED = 102;

test('a newcomer is led to his first victory, into his city and to a new hero, whatever he leaves in between', async () => {
  const server = await startServer({ tutorial: true });
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'newcomer', gamePort: server.port });
  await follow(game, server, (done) => done.includes(NAMED));
  await press(game, 'BattleUI/btn_exit');
  await press(game, 'Win_MessageBox/butn_ok_ltx');
  const random = seeded(20);
  let saved = 0;
  for (let visit = 1; visit <= 5; visit++) {
    // Some looks after the next save point he has had enough.
    let patience = Math.floor(random() * 4);
    await follow(game, server, ({ length }) => length > saved && !patience--);
    saved = tutorialOf([...server.everyone][0].player!, server).done.length;
    await game.page.reload();
    await game.at('MAIN_INTERFACE');
  }
  await follow(game, server, (done) => done.includes(FIRST_LESSONS));
  const player = [...server.everyone][0].player!;
  expect(Object.keys(heroesOf(player))).toHaveLength(6);
  expect(player.slice('guideMissions', () => ({ claimed: [] as number[] })).claimed).toEqual([1001, 1002, 1003]);
  await game.gone('GUIDE_DIALOG_TALK');
});
