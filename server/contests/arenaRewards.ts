import { stillPlays } from '../player/visits';
import { awardFor } from '../social/rankPrizes';
import { DAY, HOUR, midnight } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { LAST_PLACE, UNRANKED, DAILY_REWARDS, LAST_STAGE } from '../../src/pvp/arena/arenaRules';
import { UNPLACED_RANKING } from './climber';
import { clearOldPlaces, laddersOf } from './ladder';
import type { GameServer } from '../core/GameServer';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mailbox';
import { onPeriodEnd } from '../core/periods';
import { translate } from '../core/translation';

// Each day, the places in the arena bring a reward by mail.

const ALL_ROWS = 1_000_000;

/** The next time at which daily rewards are paid, in seconds. */
function nextRewardTime({ now }: GameServer): number {
  const [hours] = GameDataConfig.ARENA_REWARD_TIME.split(':').map(Number);
  return midnight(now - hours * HOUR) + DAY + hours * HOUR;
}

onPeriodEnd('arena', nextRewardTime, (server) => {
  clearOldPlaces(server);
  const unplaced = server.standings.within(UNPLACED_RANKING, 1, LAST_STAGE, ALL_ROWS);
  laddersOf(server).forEach(({ places }, i) =>
    places.forEach((uid, at) => sendDailyReward(server, uid, i + 1, at + 1)),
  );
  for (const { uid, score } of unplaced) sendDailyReward(server, uid, score[0], UNRANKED);
});

/** Mails the daily reward for a place in an arena stage (league). `UNRANKED` is the place of players without one. */
function sendDailyReward(server: GameServer, uid: number, stage: number, place: number): void {
  const award = stillPlays(server, uid) ? awardFor(DAILY_REWARDS + stage, place) : null;
  if (!award) return;
  const hasPlace = place <= LAST_PLACE;
  const text = hasPlace
    ? translate('You held place {s1} today. Here is your reward.', place)
    : translate('Your reward for today.');
  const letter = { kind: MailKind.SYSTEM, title: translate('Arena'), text, sender: translate('Master of the Arena') };
  sendLater(server, { uid, letter: { ...letter, rewards: award.reward } });
}
