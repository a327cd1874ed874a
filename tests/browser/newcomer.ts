import type { GameServer } from '../../server/GameServer';
import { tutorial } from '../../server/tutorial';
import type { Game } from './Game';

/** What a newcomer presses when he sees it, the uppermost first. */
const PRESSED = [
  'GuideInputName/btn_ok',
  'GuideDialog/text_talk',
  'GuideMask/fakeLabel',
  'PLAYER_UPLEVEL/btn_getReward',
  'CampaignOver/text_continue',
  'COMMON_OBTAIN_DIALOG/btn_confirm',
  'COMMON_HERO_SHOW',
  'TRIGGER_GIFT/btn_close',
  'WELFARE/btn_close',
];
const LOOK_EVERY = 150;

/** Plays by taps on whatever the tutorial shows him, and on `others`, until he has come so far. */
export async function follow(
  game: Game,
  server: GameServer,
  isThere: (done: number[]) => boolean,
  ...others: string[]
): Promise<void> {
  for (;;) {
    const player = [...server.everyone][0]?.player;
    if (player && isThere(tutorial(player, server).done)) return;
    if (await game.inPage('find', 'BattleScene/BattleUI')) await game.inPage('hurry', 4, 'CampaignOver');
    await game.tapFirst(...PRESSED, ...others);
    await game.page.waitForTimeout(LOOK_EVERY);
  }
}
