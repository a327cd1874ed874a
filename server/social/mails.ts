import { DAY } from '../../src/core/day';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { pieces } from '../player/rewards';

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
  read: boolean;
  attachment: Attachment;
}

interface Box {
  next: number;
  mails: Mail[];
}

const WELCOME = 1;
const SUPPLIES = '3:10001:200,3:10002:20000,3:20078:10';
const CLAIM_WITHIN = 15 * DAY;
const KEPT = 30 * DAY;
/** Nobody can drive out one kind with letters of another. */
const MOST: Record<MailKind, number> = {
  [MailKind.REPORT]: 50,
  [MailKind.PERSONAL]: 200,
  [MailKind.LEGION]: 100,
  [MailKind.SYSTEM]: 200,
};

/** A player's mails. The first one is there before he looks. Old ones go; a gift waits for its time, however many letters come. */
export function mailbox(player: Player, now: number): Box {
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
        sender: 'The Chancellor',
      },
      now,
    );
    return fresh;
  });
  for (const mail of box.mails)
    if (mail.attachment === Attachment.WAITING && mail.time < now - CLAIM_WITHIN) mail.attachment = Attachment.EXPIRED;
  const counts = { ...MOST };
  const hasRoom = ({ kind, attachment }: Mail) => counts[kind]-- > 0 || attachment === Attachment.WAITING;
  const newestFirst = box.mails.filter(({ time }) => time > now - KEPT).reverse();
  box.mails = newestFirst.filter(hasRoom).reverse();
  return box;
}

function put(box: Box, letter: Letter, now: number): Mail {
  const mail = {
    ...letter,
    uid: box.next++,
    time: now,
    read: false,
    attachment: letter.rewards ? Attachment.WAITING : Attachment.NONE,
  };
  box.mails.push(mail);
  return mail;
}

/** He finds it whenever he comes; while he is there he hears of it at once. */
export function sendMail(server: GameServer, receiver: Player, letter: Letter): void {
  const mail = put(mailbox(receiver, server.now), letter, server.now);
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
    item: mailItems(mail.rewards ?? ''),
  };
}

export function mailItems(rewards: string): { type: number; id: number; num: number }[] {
  return pieces(rewards).map(({ type, id, count }) => ({ type, id, num: count }));
}
