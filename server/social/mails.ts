import { DAY } from '../../src/core/day';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { parseRewards } from '../player/rewards';
import { translate } from '../core/translation';

export enum MailKind {
  REPORT,
  PERSONAL,
  LEGION,
  SYSTEM,
}

export enum Attachment {
  NONE,
  CLAIMED,
  WAITING,
  EXPIRED,
}

/** What a mail says. A template takes title and text as its values, joined by ",". */
export interface Letter {
  kind: MailKind;
  template?: number;
  title: string;
  text: string;
  /** "type:id:count,…" */
  rewards?: string;
  /** They may have been paid for. */
  waitsForEver?: boolean;
  /** He has them already: the letter only tells. */
  hasRewards?: boolean;
  /** A battle that it tells of, by its number among `battleReports`. */
  report?: number;
  sender: string;
  senderUid?: number;
  /** His legion. */
  senderLegion?: number;
}

interface Mail extends Letter {
  uid: number;
  /** Server seconds. */
  time: number;
  /** When its reader has first come since: its time begins then. */
  seen?: number;
  read: boolean;
  attachment: Attachment;
}

interface Box {
  next: number;
  mails: Mail[];
  /** To whom he has written himself, the latest last. */
  writtenTo?: number[];
}

const WELCOME = 1;
const SUPPLIES = '3:10001:200,3:10002:20000,3:20078:10';
/** In older worlds this title alone says that a gift waits for ever. */
const STILL_TO_CLAIM = translate('What you had still to claim');
const CLAIM_WITHIN = 15 * DAY;
const KEPT = 30 * DAY;
const KNOWN = 200;
/** Nobody can drive out one kind with letters of another. */
const MOST: Record<MailKind, number> = {
  [MailKind.REPORT]: 50,
  [MailKind.PERSONAL]: 200,
  [MailKind.LEGION]: 100,
  [MailKind.SYSTEM]: 200,
};

/** A player's mails. The first one is there before he looks. A gift waits for its time, however many letters come. */
export function mailboxOf(player: Player, now: number): Box {
  const box = player.slice<Box>('mails', () => {
    const fresh = { next: 1, mails: [] };
    put(
      fresh,
      {
        kind: MailKind.SYSTEM,
        template: WELCOME,
        title: '',
        text: '',
        rewards: SUPPLIES,
        sender: translate('The Chancellor'),
      },
      now,
    );
    return fresh;
  });
  for (const mail of box.mails) if (isWaiting(mail) && now >= claimUntil(mail)) mail.attachment = Attachment.EXPIRED;
  box.mails = withinRoom(box);
  return box;
}

/** Whoever writes many letters drives out his own, and strangers none of those to whom the player has written himself. */
function withinRoom({ mails, writtenTo = [] }: Box): Mail[] {
  const counts: Record<string, number> = {};
  const count = (what: string) => (counts[what] = (counts[what] ?? 0) + 1);
  const kept = new Set(
    mails
      .toReversed()
      .map((mail) => ({ mail, fromLast: count(`${mail.kind} from ${mail.senderUid}`) }))
      .sort((a, b) => a.fromLast - b.fromLast)
      .filter(
        ({ mail }) =>
          count(`${mail.kind} ${writtenTo.includes(mail.senderUid!)}`) <= MOST[mail.kind] || isWaiting(mail),
      )
      .map(({ mail }) => mail),
  );
  return mails.filter((mail) => kept.has(mail));
}

const isWaiting = ({ attachment }: Mail): boolean => attachment === Attachment.WAITING;

const claimUntil = ({ title, seen, waitsForEver = title === STILL_TO_CLAIM }: Mail): number =>
  seen && !waitsForEver ? seen + CLAIM_WITHIN : Infinity;

/** From now on strangers drive out no letters of those to whom he has written. */
export function noteWritten(player: Player, now: number, to: readonly number[]): void {
  const box = mailboxOf(player, now);
  box.writtenTo = [...(box.writtenTo ?? []).filter((uid) => !to.includes(uid)), ...to].slice(-KNOWN);
}

/** The time of all that has come since begins now that its reader can see it. Old mails go, but for those that still hold a gift. */
export function openMailbox(player: Player, now: number): void {
  const box = mailboxOf(player, now);
  for (const mail of box.mails) {
    // In older worlds a gift expired before he could know, also what was paid for.
    if (mail.attachment === Attachment.EXPIRED && !mail.seen) mail.attachment = Attachment.WAITING;
    mail.seen ??= Math.floor(now);
  }
  box.mails = box.mails.filter((mail) => isWaiting(mail) || mail.seen! > now - KEPT);
}

function put(box: Box, letter: Letter, now: number): Mail {
  const mail = {
    ...letter,
    uid: box.next++,
    time: now,
    read: false,
    attachment: !letter.rewards ? Attachment.NONE : letter.hasRewards ? Attachment.CLAIMED : Attachment.WAITING,
  };
  box.mails.push(mail);
  return mail;
}

/** He finds it whenever he comes; while he is there he hears of it at once. */
export function sendMail(server: GameServer, receiver: Player, letter: Letter): void {
  const mail = put(mailboxOf(receiver, server.now), letter, server.now);
  for (const line of server.everyone) {
    if (line.player === receiver)
      line.push('ProtoMail_MailPushReq', { mail: mailRecord(mail), mailType: mail.kind, operateType: 0 });
  }
}

export function mailRecord(mail: Mail): Init<Messages['ProtoMail.Mail']> {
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
    claimUntil: isWaiting(mail) && claimUntil(mail) < Infinity ? claimUntil(mail) : 0,
    item: mailItems(mail.rewards ?? ''),
  };
}

export function mailItems(rewards: string): { type: number; id: number; num: number }[] {
  return parseRewards(rewards).map(({ type, id, count }) => ({ type, id, num: count }));
}
