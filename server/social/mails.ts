import { DAY } from '../../src/core/day';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { parseRewards } from '../player/rewards';
import { type Letter, type Mail, addMail, mailboxOf, hasUnclaimedRewards, claimUntil } from './mailbox';
import { Attachment } from '../../src/social/mailRules';

// Sends mails to players, and shows them to clients. `mailbox` has the rules for mails that a player has received.

/** Seconds after which mails without unclaimed rewards are removed. */
const SECONDS_KEPT = 30 * DAY;
const MAX_CORRESPONDENTS = 200;

/** Value of `operateType` in `ProtoMail_MailPushReq`. Any other value removes the mail from the client's list. */
const NEW_MAIL = 0;

/** Adds a mail to the receiver's mailbox. If he is online, he is notified at once. */
export function sendMail(server: GameServer, receiver: Player, letter: Letter): void {
  const mail = addMail(mailboxOf(receiver, server.now), letter, server.now);
  for (const connection of server.everyone) {
    if (connection.player === receiver)
      connection.push('ProtoMail_MailPushReq', { mail: mailRecord(mail), mailType: mail.kind, operateType: NEW_MAIL });
  }
}

/** Remembers to whom the player has written, so that strangers cannot displace mails from these players. */
export function rememberReceivers(player: Player, now: number, to: readonly number[]): void {
  const box = mailboxOf(player, now);
  box.writtenTo = [...(box.writtenTo ?? []).filter((uid) => !to.includes(uid)), ...to].slice(-MAX_CORRESPONDENTS);
}

/** Called at login: the rewards of new mails begin to expire now. Removes old mails without unclaimed rewards. */
export function openMailbox(player: Player, now: number): void {
  const box = mailboxOf(player, now);
  for (const mail of box.mails) {
    // In older versions, rewards could expire before the player had seen the mail. Restore them.
    if (mail.attachment === Attachment.EXPIRED && !mail.seen) mail.attachment = Attachment.WAITING;
    mail.seen ??= Math.floor(now);
  }
  box.mails = box.mails.filter((mail) => hasUnclaimedRewards(mail) || mail.seen! > now - SECONDS_KEPT);
}

/** A mail as the client receives it. */
export function mailRecord(mail: Mail): Init<Messages['ProtoMail.Mail']> {
  const canExpire = hasUnclaimedRewards(mail) && claimUntil(mail) < Infinity;
  return {
    mailUid: mail.uid,
    readStatus: mail.read ? 1 : 0,
    attachmentStatus: mail.attachment,
    receiveTime: Math.floor(mail.time * 1000),
    mailTitle: mail.title,
    senderName: mail.sender,
    senderUid: mail.senderUid ?? 0,
    senderFactionUid: mail.senderLegion ?? 0,
    content: mail.text,
    mailDefId: mail.template ?? 0,
    battleReportId: mail.report ? String(mail.report) : '',
    claimUntil: canExpire ? claimUntil(mail) : 0,
    item: mailItems(mail.rewards ?? ''),
  };
}

export function mailItems(rewards: string): { type: number; id: number; num: number }[] {
  return parseRewards(rewards).map(({ type, id, count }) => ({ type, id, num: count }));
}
