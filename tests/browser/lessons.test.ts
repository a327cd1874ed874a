import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { Deed, deedCountsOf } from '../../server/tasks/deeds';
import { equipmentOf } from '../../server/items/equipment';
import { openStages } from '../../server/campaign/campaign';
import { heroesOf } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import { tutorialOf } from '../../server/player/tutorial';
import { Game } from './Game';
import { FIRST_LESSONS, followTutorial, closeTutorialAndTap } from './newcomer';

/** Starts the game with a player who has finished the opening tutorial and made some progress everywhere. */
async function startAfterOpening(level: number) {
  const server = await startServer({ tutorial: true });
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'pupil', gamePort: server.port, width: 667, height: 375 });
  await game.at('GUIDE_DIALOG_TALK');
  const player = [...server.everyone][0].player!;
  Object.assign(tutorialOf(player, server), { step: -1, done: [FIRST_LESSONS] });
  attributesOf(player)[LEVEL] = level;
  for (const deed of Object.values(Deed)) if (typeof deed === 'number') deedCountsOf(player)[deed] = 5;
  openStages(player, 4, 0);
  const reload = async () => {
    await game.page.reload();
    await game.at('MAIN_INTERFACE');
  };
  return {
    player,
    /** Marks the missions in `claimed` as done, taps the next mission and follows its lesson up to the step `last`. */
    async claimMission(chapter: number, claimed: number[], last: number) {
      Object.assign(
        player.slice('guideMissions', () => ({})),
        { chapter, claimed },
      );
      await reload();
      const first = last - (last % 100) + 1;
      // Only one tap: a second would open the next mission.
      await closeTutorialAndTap(game, 'gro_mission/img_bg');
      await followTutorial(game, server, (steps) => steps.includes(first));
      await followTutorial(game, server, (steps) => steps.includes(last));
    },
    async raiseLevel(to: number, last: number) {
      attributesOf(player)[LEVEL] = to;
      await reload();
      await game.inPage('learnSince', to - 1);
      await followTutorial(game, server, (steps) => steps.includes(last));
    },
  };
}

test('missions start lessons about levels, tasks, training and the first sword', async () => {
  const { player, claimMission: claim } = await startAfterOpening(5);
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

test('later missions and levels start lessons about trials, privileges, the field map and legions', async () => {
  const { player, claimMission: claim, raiseLevel: rise } = await startAfterOpening(12);
  await claim(2, [2001, 2002, 2003, 2004, 2005, 2006, 2007], 209);
  expect(player.slice('privilege', () => ({ until: 0 })).until).toBeGreaterThan(0);
  await claim(4, [4001, 4002, 4003, 4004, 4006], 509);
  await rise(11, 3704);
});
