import type { GameServer } from '../../server/core/GameServer';
import { tutorialOf } from '../../server/player/tutorial';
import type { Game } from './Game';

/** Id of the last step of the first tutorial. */
export const FIRST_LESSONS = 128;

/**
 * Objects that a new player taps as soon as they are visible. If several are visible, the first one in this list is
 * tapped.
 */
const TUTORIAL_BUTTONS = [
  'GuideInputName/btn_ok',
  'GuideDialog/text_talk',
  'GuideMask/fakeLabel',
  'PLAYER_UPLEVEL/btn_getReward',
  'CampaignOver/text_continue',
  'COMMON_OBTAIN_DIALOG/btn_confirm',
  'COMMON_OBTAIN_DIALOG/btn_back',
  'COMMON_HERO_SHOW',
  'WELFARE/btn_close',
];
const MS_BETWEEN_CHECKS = 150;
/** Longest time for one step of the tutorial, including a battle, on a very busy machine. */
const LONGEST_STEP_MS = 300_000;

/**
 * Taps the objects that the tutorial needs, and those in `others`, until `isThere` accepts the ids of the finished
 * steps.
 */
export async function followTutorial(
  game: Game,
  server: GameServer,
  isThere: (done: number[]) => boolean,
  ...others: string[]
): Promise<void> {
  let lastPlace = { x: 0, y: 0 };
  let stepCount = -1;
  let deadline = 0;
  for (;;) {
    const player = [...server.everyone][0]?.player;
    const done = player ? tutorialOf(player, server).done : [];
    if (player && isThere(done)) return;
    // Each step has its own deadline, so that a slow machine does not fail the whole tutorial.
    if (done.length !== stepCount) deadline = Date.now() + LONGEST_STEP_MS;
    stepCount = done.length;
    if (Date.now() > deadline)
      throw new Error(
        `The tutorial does not continue after step ${done.at(-1)}. The screen shows:\n${await game.inPage('outline')}`,
      );
    if (await game.inPage('find', 'BattleScene/BattleUI')) await game.inPage('hurry', 'CampaignOver');
    // The tutorial's pointer may still move: tap only what is in the same place as at the last check.
    const found = await game.inPage('findFree', [...TUTORIAL_BUTTONS, ...others]);
    if (found && Math.hypot(found.x - lastPlace.x, found.y - lastPlace.y) < 2) await game.finger.tap(found);
    lastPlace = found ?? { x: 0, y: 0 };
    await game.page.waitForTimeout(MS_BETWEEN_CHECKS);
  }
}

/** Closes tutorial windows that cover the object, then taps it once. */
export async function closeTutorialAndTap(game: Game, path: string): Promise<void> {
  await game.leaveFor(path, ...TUTORIAL_BUTTONS);
  await game.click(path);
}
