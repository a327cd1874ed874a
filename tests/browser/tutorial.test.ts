import { expect, onTestFinished, test } from 'vitest';
import { heroesOf } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import { tutorialOf } from '../../server/player/tutorial';
import { seeded } from '../../src/core/seeded';
import { Game } from './Game';
import { FIRST_LESSONS, followTutorial, closeTutorialAndTap } from './newcomer';

/** Id of the last tutorial step before the first real battle. */
const BEFORE_FIRST_BATTLE = 102;

test('a new player reaches his first victory, his city and a new hero, even when he reloads the page in between', async () => {
  const server = await startServer({ tutorial: true });
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'newcomer', gamePort: server.port });
  await game.at('GUIDE_DIALOG_TALK');
  await game.inPage('showExitAtOnce');
  await followTutorial(game, server, (done) => done.includes(BEFORE_FIRST_BATTLE));
  await closeTutorialAndTap(game, 'BattleUI/btn_exit');
  await closeTutorialAndTap(game, 'Win_MessageBox/butn_ok_ltx');
  const random = seeded(20);
  let savedSteps = 0;
  for (let visit = 1; visit <= 5; visit++) {
    // `followTutorial` checks the saved steps again and again. The page is reloaded up to three checks after a new step
    // was saved, so that each visit ends at another moment.
    let checksLeft = Math.floor(random() * 4);
    await followTutorial(game, server, ({ length }) => length > savedSteps && !checksLeft--);
    savedSteps = tutorialOf([...server.everyone][0].player!, server).done.length;
    await game.page.reload();
    await game.at('MAIN_INTERFACE');
  }
  await followTutorial(game, server, (done) => done.includes(FIRST_LESSONS));
  const player = [...server.everyone][0].player!;
  expect(Object.keys(heroesOf(player))).toHaveLength(6);
  expect(player.slice('guideMissions', () => ({ claimed: [] as number[] })).claimed).toEqual([1001, 1002, 1003]);
  await game.gone('GUIDE_DIALOG_TALK');
});
