import { MINUTE } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { existingPlayer, type Player } from '../core/Player';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { on, onLogin } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { sendOwnInfo } from '../legion/legion';
import { legionOf, levelRow, membershipOf, needLegion } from '../legion/legions';
import { onLegionInfo } from '../legion/legionMessages';
import { isComputerPlayer } from '../core/uids';
import { inOneRow } from './chat';
import { mailItems, mailRecord, rememberReceivers, openMailbox, sendMail } from './mails';
import { type Letter, mailboxOf, MailKind } from './mailbox';
import { Attachment } from '../../src/social/mailRules';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';

// Requests of players about their mails: reading them, claiming their rewards, and writing to other players or the
// legion.

onLogin(({ player, now }) => openMailbox(player, now));

on('ProtoMail_MailGetAllPlayerMailReq', ({ type }, { player, now }) => ({
  type,
  mails: mailboxOf(player, now)
    .mails.filter((mail) => mail.kind === type)
    .map(mailRecord),
}));

on('ProtoMail_MailGetOneMailDetailInfoReq', ({ mailUid }, { player, now }) => {
  const mail = mailboxOf(player, now).mails.find(({ uid }) => uid === mailUid);
  need(mail);
  mail.read = true;
  return { mail: mailRecord(mail) };
});

on('ProtoMail_MailRecMailRewardReq', ({ mailUid }, context) => {
  const mail = mailboxOf(context.player, context.now).mails.find(({ uid }) => uid === mailUid);
  need(mail?.attachment === Attachment.WAITING);
  mail.attachment = Attachment.CLAIMED;
  mail.read = true;
  give(context, mail.rewards!);
  return { mailUid, items: mailItems(mail.rewards!) };
});

/** Claims the rewards of all mails of a kind. Mails without rewards are marked as read. */
on('ProtoMail_MailOnekeyAcqMailRewardReq', ({ type }, context) => {
  const mails = mailboxOf(context.player, context.now).mails.filter(
    (mail) => mail.kind === type && (!mail.read || mail.attachment === Attachment.WAITING),
  );
  const waiting = mails.filter(({ attachment }) => attachment === Attachment.WAITING);
  for (const mail of mails) mail.read = true;
  for (const mail of waiting) mail.attachment = Attachment.CLAIMED;
  const rewards = mergeRewards(waiting.map((mail) => mail.rewards!));
  give(context, rewards);
  return { items: mailItems(rewards), ids: mails.map(({ uid }) => uid) };
});

const SECONDS_TO_RETRY = 15 * MINUTE;

/**
 * Whether the receiver got the same mail shortly before the last restart of the server. The sender's client may have
 * received no reply then, and sends the mail again: it must not arrive twice.
 */
function wasReceivedBefore({ server, now }: Context, receiver: Player, letter: Letter): boolean {
  const { mails } = mailboxOf(receiver, now);
  return mails.some(
    ({ kind, senderUid, title, text, time }) =>
      kind === letter.kind &&
      senderUid === letter.senderUid &&
      title === letter.title &&
      text === letter.text &&
      time < server.startedAt &&
      time > now - SECONDS_TO_RETRY,
  );
}

allowLongTexts('ProtoMail_MailWriteMailReq', 1000);
const MAILS_A_DAY_SETTING = 1001004;

on('ProtoMail_MailWriteMailReq', ({ playerUid, mailTitle, mailContent, type }, context) => {
  const { server, player, now } = context;
  need((type === MailKind.PERSONAL || type === MailKind.LEGION) && mailContent.trim());
  need(
    [...mailTitle].length <= numberSetting(Setting.MAIL_TITLE_LENGTH) &&
      [...mailContent].length <= numberSetting(Setting.MAIL_TEXT_LENGTH),
  );

  const letter = {
    kind: type,
    title: inOneRow(mailTitle),
    text: mailContent,
    sender: profileOf(player).name,
    senderUid: player.uid,
    senderLegion: membershipOf(player).legion,
  };
  if (type === MailKind.LEGION) {
    writeToLegion(context, letter);
    return;
  }

  const uids = [...new Set(playerUid.map(Number))];
  const counts = dailyCountsOf(player, now);
  const members = legionOf(context)?.members ?? {};
  const [ownMembers, otherPlayers] = [uids.filter((uid) => uid in members), uids.filter((uid) => !(uid in members))];
  // Any number of members of his own legion count as one mail. Computer players don't count.
  const mailCount =
    (counts.mails ?? 0) +
    Number(ownMembers.some((uid) => !isComputerPlayer(uid))) +
    otherPlayers.filter((uid) => !isComputerPlayer(uid)).length;
  const limit = numberSetting(MAILS_A_DAY_SETTING);
  need(mailCount <= limit && otherPlayers.length <= limit, Text.LIMIT_OF_TODAY);

  const receivers = uids.map((uid) => server.playerByUid(uid));
  need(receivers.length && receivers.every((receiver) => receiver && receiver !== player));
  if (receivers.every((receiver) => wasReceivedBefore(context, receiver!, letter))) return;
  counts.mails = mailCount;
  rememberReceivers(player, now, uids);
  for (const receiver of receivers) if (!isComputerPlayer(receiver!.uid)) sendMail(server, receiver!, letter);
});

/**
 * Sends a player's letter to all other members of his legion. Only members with the right to do so may write to all.
 * The legion's level limits how often each of them can do it in a day.
 */
function writeToLegion(context: Context, letter: Letter): void {
  const { server, player, now } = context;
  const legion = needLegion(context, 'mail');
  const receivers = Object.keys(legion.members)
    .map(Number)
    .filter((uid) => uid !== player.uid && !isComputerPlayer(uid))
    .map((uid) => existingPlayer(server, uid));
  // The client repeats a request that has got no reply. Count and send the letter only once.
  const isRepetition = receivers.some((receiver) => wasReceivedBefore(context, receiver, letter));
  if (isRepetition) return;
  const wasCounted = countUpTo(dailyCountsOf(player, now), 'legionMails', levelRow(legion).mailnum);
  need(wasCounted, Text.LIMIT_OF_TODAY);
  // Contains the number of mails that he has written to the legion today.
  sendOwnInfo(context);
  for (const other of receivers) sendMail(server, other, letter);
}

onLegionInfo(({ player, now }) => ({ mcount: dailyCountsOf(player, now).legionMails ?? 0 }));
