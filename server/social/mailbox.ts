import { Attachment } from '../../src/social/mailRules';
import { DAY } from '../../src/core/day';
import type { Player } from '../core/Player';
import { translate } from '../core/translation';

// The mailboxes of players. After the receiver's next login, a mail stays there for a month, and its rewards can be
// claimed for 15 days. The mailbox has a limited number of places for each kind of mail. `mails` sends mails.

export enum MailKind {
  REPORT,
  PERSONAL,
  LEGION,
  SYSTEM,
}

/** Contents of a mail. With a template, title and text are the values for its placeholders, separated by ",". */
export interface Letter {
  kind: MailKind;
  template?: number;
  title: string;
  text: string;
  /** The rewards as "type:id:count,…". */
  rewards?: string;
  /** The rewards never expire, because the player may have paid for them. */
  waitsForEver?: boolean;
  /** The player already has the rewards; the mail only lists them. */
  hasRewards?: boolean;
  /** Number of a saved battle that the player can watch. */
  report?: number;
  sender: string;
  senderUid?: number;
  /** Uid of the sender's legion. */
  senderLegion?: number;
}

export interface Mail extends Letter {
  uid: number;
  /** When the mail was sent, in server seconds. */
  time: number;
  /** First login of the receiver after the mail was sent, set by `openMailbox`. From then on its rewards can expire. */
  seen?: number;
  read: boolean;
  attachment: Attachment;
}

export interface Box {
  next: number;
  mails: Mail[];
  /** Uids of players to whom the owner has written, newest last. */
  writtenTo?: number[];
}

/** Puts a letter into a mailbox, as an unread mail. Its rewards can be claimed, unless the player already has them. */
export function addMail(box: Box, letter: Letter, now: number): Mail {
  const attachmentOfRewards = letter.hasRewards ? Attachment.CLAIMED : Attachment.WAITING;
  const attachment = letter.rewards ? attachmentOfRewards : Attachment.NONE;
  const mail = { ...letter, uid: box.next++, time: now, read: false, attachment };
  box.mails.push(mail);
  return mail;
}

const WELCOME_TEMPLATE = 1;
const WELCOME_GIFT = '3:10001:200,3:10002:20000,3:20078:10';

/**
 * A player's mailbox, without mails above the limits. Rewards that he can no longer claim are marked as expired. That
 * of a new player begins with a welcome mail.
 */
export function mailboxOf(player: Player, now: number): Box {
  const box = player.slice('mails', () => {
    const newBox: Box = { next: 1, mails: [] };
    const welcome = {
      kind: MailKind.SYSTEM,
      // The template has the whole text, without placeholders.
      template: WELCOME_TEMPLATE,
      title: '',
      text: '',
      rewards: WELCOME_GIFT,
      sender: translate('The Chancellor'),
    };
    addMail(newBox, welcome, now);
    return newBox;
  });
  for (const mail of box.mails)
    if (hasUnclaimedRewards(mail) && now >= claimUntil(mail)) mail.attachment = Attachment.EXPIRED;
  box.mails = mailsWithinLimits(box);
  return box;
}

export const hasUnclaimedRewards = ({ attachment }: Mail): boolean => attachment === Attachment.WAITING;

/** Mails from older versions have no `waitsForEver`. If such a mail has this title, its rewards never expire. */
const STILL_TO_CLAIM = translate('What you had still to claim');
const SECONDS_TO_CLAIM = 15 * DAY;

export const claimUntil = ({ title, seen, waitsForEver = title === STILL_TO_CLAIM }: Mail): number =>
  seen && !waitsForEver ? seen + SECONDS_TO_CLAIM : Infinity;

/** Limits per kind of mail, so that many mails of one kind cannot displace those of another. */
const MAX_MAILS: Record<MailKind, number> = {
  [MailKind.REPORT]: 50,
  [MailKind.PERSONAL]: 200,
  [MailKind.LEGION]: 100,
  [MailKind.SYSTEM]: 200,
};

/**
 * Returns the mails that stay in the mailbox, which has a limited number of places for each kind of mail. Mails with
 * unclaimed rewards stay even when all places are taken.
 */
function mailsWithinLimits({ mails, writtenTo = [] }: Box): Mail[] {
  const countUp = groupCounter();
  // Strangers have places of their own, so they cannot displace mails from players to whom the owner has written.
  const groupOf = ({ kind, senderUid }: Mail) =>
    writtenTo.includes(senderUid!) ? `${kind}` : `${kind} from strangers`;
  const kept = new Set<Mail>();
  // The newest mail of each sender takes a place first, so senders of many mails lose theirs first.
  for (const mail of sortFairly(mails)) {
    const placesTaken = countUp(groupOf(mail));
    const hasPlace = placesTaken <= MAX_MAILS[mail.kind];
    if (hasPlace || hasUnclaimedRewards(mail)) kept.add(mail);
  }
  // The mailbox keeps its own order.
  return mails.filter((mail) => kept.has(mail));
}

/** Sorts mails: first the newest one of each sender, then the second newest of each, and so on. */
function sortFairly(mails: Mail[]): Mail[] {
  const countUp = groupCounter();
  return mails
    .toReversed()
    .map((mail) => ({ mail, numberFromSender: countUp(`${mail.kind} from ${mail.senderUid}`) }))
    .sort((a, b) => a.numberFromSender - b.numberFromSender)
    .map(({ mail }) => mail);
}

/** Returns a function that adds 1 to the count of a group and returns the new count. */
function groupCounter(): (group: string) => number {
  const counts: Record<string, number> = {};
  return (group) => (counts[group] = (counts[group] ?? 0) + 1);
}
