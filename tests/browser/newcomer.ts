import type { GameServer } from '../../server/core/GameServer';
import { tutorialOf } from '../../server/player/tutorial';
import type { Game } from './Game';

/** The last step of his first lessons. */
export const FIRST_LESSONS = 128;

/** What a newcomer presses when he sees it, the uppermost first. */
const PRESSED = [
  'GuideInputName/btn_ok',
  'GuideDialog/text_talk',
  'GuideMask/fakeLabel',
  'PLAYER_UPLEVEL/btn_getReward',
  'CampaignOver/text_continue',
  'COMMON_OBTAIN_DIALOG/btn_confirm',
  'COMMON_OBTAIN_DIALOG/btn_back',
  'COMMON_HERO_SHOW',
  'TRIGGER_GIFT/btn_close',
  'WELFARE/btn_close',
];
const LOOK_EVERY = 150;
/** Milliseconds for one step of the tutorial, a battle included, on a very busy machine. */
const LONGEST_STEP = 300_000;

/** Plays by taps on whatever the tutorial shows him, and on `others`, until he has come so far. */
export async function follow(
  game: Game,
  server: GameServer,
  isThere: (done: number[]) => boolean,
  ...others: string[]
): Promise<void> {
  let seen = { x: 0, y: 0 };
  let steps = -1;
  let end = 0;
  for (;;) {
    const player = [...server.everyone][0]?.player;
    const done = player ? tutorialOf(player, server).done : [];
    if (player && isThere(done)) return;
    // Each step gets its own time, so that a slow machine does not end the whole.
    if (done.length !== steps) end = Date.now() + LONGEST_STEP;
    steps = done.length;
    if (Date.now() > end)
      throw new Error(`The tutorial stays after step ${done.at(-1)}. On the screen:\n${await game.inPage('outline')}`);
    if (await game.inPage('find', 'BattleScene/BattleUI')) await game.inPage('hurry', 'CampaignOver');
    // What is pointed at may still be on its way: it must stand where it stood at the last look.
    const found = await game.inPage('findFree', [...PRESSED, ...others]);
    if (found && Math.hypot(found.x - seen.x, found.y - seen.y) < 2) await game.finger.tap(found);
    seen = found ?? { x: 0, y: 0 };
    await game.page.waitForTimeout(LOOK_EVERY);
  }
}

/** Taps it once, after all that lies over it. */
export async function press(game: Game, path: string): Promise<void> {
  await game.leaveFor(path, ...PRESSED);
  await game.click(path);
}
