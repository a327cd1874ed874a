import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { Deed, deedCountsOf } from '../../server/tasks/deeds';
import { equipmentOf } from '../../server/items/equipment';
import { openStages } from '../../server/campaign/campaign';
import { heroesOf } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import { tutorialOf } from '../../server/player/tutorial';
import { Game } from './Game';
import { FIRST_LESSONS, follow, press } from './newcomer';
import { withoutOffers } from './withoutOffers';

/** A player who has been through the opening and done a little of everything. */
async function pupil(level: number) {
  const server = await startServer({ tutorial: true });
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'pupil', gamePort: server.port, width: 667, height: 375 });
  await game.at('GUIDE_DIALOG_TALK');
  const player = [...server.everyone][0].player!;
  Object.assign(tutorialOf(player, server), { step: -1, done: [FIRST_LESSONS] });
  attributesOf(player)[LEVEL] = level;
  withoutOffers(player);
  for (const deed of Object.values(Deed)) if (typeof deed === 'number') deedCountsOf(player)[deed] = 5;
  openStages(player, 4, 0);
  const comeAgain = async () => {
    await game.page.reload();
    await game.at('MAIN_INTERFACE');
  };
  return {
    player,
    /** He claims the next mission, and follows the lesson that it brings up to this step. */
    async claim(chapter: number, claimed: number[], last: number) {
      Object.assign(
        player.slice('guideMissions', () => ({})),
        { chapter, claimed },
      );
      await comeAgain();
      const first = last - (last % 100) + 1;
      // A second tap would already go where the next mission leads.
      await press(game, 'gro_mission/img_bg');
      await follow(game, server, (steps) => steps.includes(first));
      await follow(game, server, (steps) => steps.includes(last));
    },
    async rise(to: number, last: number) {
      attributesOf(player)[LEVEL] = to;
      await comeAgain();
      await game.inPage('learnSince', to - 1);
      await follow(game, server, (steps) => steps.includes(last));
    },
  };
}

test('missions bring lessons about levels, tasks, training and the first own sword', async () => {
  const { player, claim } = await pupil(5);
  await claim(1, [1001, 1002, 1003], 305);
  await claim(1, [1001, 1002, 1003, 1004, 1005], 404);
  await claim(2, [2001], 606);
  attributesOf(player)[LEVEL] = 10;
  await claim(3, [3001, 3002, 3003, 3004, 3005], 709);
  expect(heroesOf(player)).toSatisfy((own: ReturnType<typeof heroesOf>) =>
    Object.values(own).some((hero) => hero.level > 1 && hero.trained[0]),
  );
  expect(Object.values(equipmentOf(player).pieces)).toMatchObject([{ suit: 1 }]);
});

test('later lessons lead to the first trial and the favour of glory, to the wide land and a legion', async () => {
  const { player, claim, rise } = await pupil(12);
  await claim(2, [2001, 2002, 2003, 2004, 2005, 2006, 2007], 209);
  expect(player.slice('privilege', () => ({ until: 0 })).until).toBeGreaterThan(0);
  await claim(4, [4001, 4002, 4003, 4004, 4006], 509);
  await rise(11, 3704);
});
