import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { addOwed, type Owed } from '../core/records';
import { weekStart } from '../core/weekly';
import { type Legion, legionByUid } from './legions';
import { onMembers } from './membership';
import { isComputerPlayer } from '../core/uids';
import { stillPlays } from '../player/visits';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mailbox';
import { payRankPrize, placesWithPrize } from '../social/rankPrizes';
import { translate } from '../core/translation';

// Rewards that players receive from their legion by mail

/** Mail templates. The title of the mail says what the reward is for. */
export const MISSION_MAIL = 1103;
export const UNCLAIMED_MAIL = 1104;

export const playersOf = ({ members }: Pick<Legion, 'members'>): number[] =>
  Object.keys(members)
    .map(Number)
    .filter((uid) => !isComputerPlayer(uid));

/** Mails a player a reward from his legion. Players who have been away for a month get none. */
export function sendShare(server: GameServer, uid: number, template: number, title: string, rewards: string): void {
  const letter = { kind: MailKind.SYSTEM, template, title, text: title, rewards, sender: translate('The Legion') };
  if (rewards && stillPlays(server, uid)) sendLater(server, { uid, letter });
}

/**
 * Registers rewards that a member could still claim when he leaves the legion: he receives them in one mail.
 * `takeUnclaimed` returns them and notes that he has them.
 */
export function owedToLeavers(takeUnclaimed: (context: Context, legion: Legion) => Owed): void {
  onMembers({
    left(server, legion, player) {
      if (!isComputerPlayer(player.uid)) addOwed({ player }, takeUnclaimed(new Context(server, player), legion));
    },
  });
}

/** Reads what a player has taken this week from the record of an older version, which saved it with each player. */
export function takenInOldRecord<T>(server: GameServer, uid: number, name: string, field: string): T | undefined {
  const oldRecord = server.playerByUid(uid)?.look(name, (): Record<string, unknown> => ({}));
  return oldRecord?.week === weekStart(server.now) ? (oldRecord[field] as T) : undefined;
}

/**
 * Mails each player of the best legions the prize for his legion's rank. `ranking`: uids of the legions, the best
 * first. `awards` is one of `RANK_PRIZES`.
 */
export function payLegions(server: GameServer, ranking: readonly number[], awards: number, name: string): void {
  ranking.slice(0, placesWithPrize(awards)).forEach((legionUid, i) => {
    const legion = legionByUid(server, legionUid);
    if (legion) for (const member of playersOf(legion)) payRankPrize(server, member, awards, name, i + 1);
  });
}

/** Types of prizes for the weekly rankings. */
export const RANK_PRIZES = {
  race: GameDataConfig.RANK_AWARD_TYPE_8,
  boss: GameDataConfig.RANK_AWARD_TYPE_20,
  prestige: GameDataConfig.RANK_AWARD_TYPE_31,
};
