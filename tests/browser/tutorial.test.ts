import { expect, onTestFinished, test } from 'vitest';
import { attributes, LEVEL } from '../../server/attributes';
import { Deed, deeds } from '../../server/deeds';
import { equipment } from '../../server/equipment';
import { openStages } from '../../server/features/campaign';
import { heroes } from '../../server/heroes';
import { startServer } from '../../server/main';
import { tutorial } from '../../server/tutorial';
import { seeded } from '../../src/core/seeded';
import { Game } from './Game';
import { follow } from './newcomer';

const LAST = 128;

test('a newcomer is led to his first victory, into his city and to a new hero, wherever he leaves in between', async () => {
  const server = await startServer({ tutorial: true });
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'newcomer', gamePort: server.port });
  const random = seeded(20);
  let saved = 0;
  for (let visit = 1; visit <= 5; visit++) {
    // Some looks after the next save point he has had enough.
    let patience = Math.floor(random() * 4);
    await follow(game, server, ({ length }) => length > saved && !patience--);
    saved = tutorial([...server.everyone][0].player!, server).done.length;
    await game.page.reload();
    await game.at('MAIN_INTERFACE');
  }
  await follow(game, server, (done) => done.includes(LAST));
  const player = [...server.everyone][0].player!;
  expect(Object.keys(heroes(player))).toHaveLength(6);
  expect(player.slice('guideMissions', () => ({ claimed: [] as number[] })).claimed).toEqual([1001, 1002, 1003]);
  await game.gone('GUIDE_DIALOG_TALK');
});

test('missions bring lessons about levels, tasks, training and the first own sword', async () => {
  const server = await startServer({ tutorial: true });
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'pupil', gamePort: server.port, width: 667, height: 375 });
  await game.at('GUIDE_DIALOG_TALK');
  const player = [...server.everyone][0].player!;
  Object.assign(tutorial(player, server), { step: -1, done: [LAST] });
  for (const deed of Object.values(Deed)) if (typeof deed === 'number') deeds(player)[deed] = 5;
  openStages(player, 4, 0);
  const lessons = [
    { level: 5, chapter: 1, claimed: [1001, 1002, 1003], last: 305 },
    { level: 5, chapter: 1, claimed: [1001, 1002, 1003, 1004, 1005], last: 404 },
    { level: 5, chapter: 2, claimed: [2001], last: 606 },
    { level: 10, chapter: 3, claimed: [3001, 3002, 3003, 3004, 3005], last: 709 },
  ];
  for (const { level, last, ...progress } of lessons) {
    attributes(player)[LEVEL] = level;
    Object.assign(
      player.slice('guideMissions', () => ({})),
      progress,
    );
    await game.page.reload();
    await game.at('MAIN_INTERFACE');
    await follow(game, server, (steps) => steps.includes(last), 'gro_mission/img_bg');
  }
  expect(heroes(player)).toSatisfy((own: ReturnType<typeof heroes>) =>
    Object.values(own).some((hero) => hero.level > 1 && hero.trained[0]),
  );
  expect(Object.values(equipment(player).pieces)).toMatchObject([{ suit: 1 }]);
});
