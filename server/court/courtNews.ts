/*
 * Tells players about the court: records of its posts, new log lines and mails to those who lose a
 * post. Nothing here appoints or dismisses anyone; the callers do that.
 */
import { postRecord, titleOf } from './court';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { table } from '../core/tables';
import { translate } from '../core/translation';

// News of the court for all players: who holds its posts, and its log.

export const postIds = () => [...table('MINISTER').values()].map(({ id }) => id);
/**
 * The ids come from the table and not from the court, so vacant posts are included, with
 * `playerUid` 0.
 */
export const allPostsRecord = (server: GameServer) => ({
  ministers: Object.fromEntries(postIds().map((id) => [id, postRecord(server, id)])),
});

/**
 * Leaves out the player who made a change, since the reply to his request already shows it.
 */
export const connectionsExcept = (server: GameServer, player: Player) =>
  [...server.everyone].filter((line) => line.player && line.player !== player);

/** Sends a new line of the log to all players. */
export function publishLogLine(server: GameServer, line: string): void {
  server.pushToAll('ProtoMinister_MinisterGetWorshipReq', { respType: 1, jobDesc: [line] });
}

/**
 * The caller passes uid and post, because a new ruling legion may already have emptied the court's
 * posts.
 */
export function notifyFormerHolder(server: GameServer, uid: number, post: number, why: string): void {
  if (isComputerPlayer(uid)) return;
  sendMail(server, existingPlayer(server, uid), {
    kind: MailKind.SYSTEM,
    title: translate('Your post at the court'),
    text: translate('You are no longer {s1}, my lord. {s2}', titleOf(post), why),
    sender: translate('The Court'),
  });
}

export const personOf = (server: GameServer, uid: number) => {
  const player = server.playerByUid(uid);
  return player && profileOf(player);
};
/**
 * Gives an empty name if no player has this uid.
 */
export const nameOf = (server: GameServer, uid: number) => personOf(server, uid)?.name ?? '';
