/*
 * Tests the mail of players through the same handlers that answer a client's requests, and through
 * the functions with which the server itself sends letters. The tests share one server object,
 * whose clock, start time and three players are set anew before each of them. A test passes time
 * by raising `server.now`. Expiry and clean-up of old mails show only after `comeBack`, which runs
 * the work done at a login.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { attributesOf, GOLD } from '../player/attributes';
import { Context } from '../core/Context';
import { sendAtLogin } from '../core/handlers';
import { mailRewards } from './letters';
import './mailRequests';
import { sendMail } from './mails';
import { mailboxOf, MailKind } from './mailbox';
import { Attachment } from '../../src/social/mailRules';
import { REFUSED } from '../../src/proto/errorNumbers';
import type { Player } from '../core/Player';
import { membershipOf } from '../legion/legions';
import { addMember, foundLegion } from '../legion/membership';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';

const { PERSONAL, SYSTEM } = MailKind;
/**
 * The connections below hold on to this very array, so it is emptied between tests rather than
 * replaced.
 */
const pushed: [uid: number, body: unknown][] = [];
let players: Player[];

/**
 * Players are read through a function and a getter because each test gets a new array. Only the
 * first two are online; player 3 stands for someone who is away.
 */
const server = worldOf(() => players, {
  get everyone() {
    return players
      .slice(0, 2)
      .map((player) => ({ player, push: (_name: string, body: unknown) => pushed.push([player.uid, body]) }));
  },
});

// With a start 100 days in the past, equal mails count as separate ones. The test of repeated
// mails moves the start close to the present.
beforeEach(() => {
  server.now = 100 * DAY;
  server.startedAt = 0;
  pushed.length = 0;
  players = [1, 2, 3].map(newPlayer);
});

type Name = Extract<RequestName, `ProtoMail_${string}`>;

/** The reply, or the id of the text with which the request was refused. */
const ask = <N extends Name>(uid: number, name: N, request?: Init<Request<N>>) =>
  answerOf(name, request, new Context(server, players[uid - 1]));

const mails = (uid: number, type: number) => ask(uid, 'ProtoMail_MailGetAllPlayerMailReq', { type }).mails;
/**
 * Player 1 writes to player 2 unless `fields` say otherwise. An accepted mail has no reply body,
 * so success shows as `undefined`.
 */
const write = (fields: object = {}) =>
  ask(1, 'ProtoMail_MailWriteMailReq', {
    playerUid: [2n],
    mailTitle: 'Hello',
    mailContent: 'Come',
    type: PERSONAL,
    ...fields,
  });

it('a new player gets a welcome mail whose rewards can be claimed once', () => {
  const [{ mailUid }] = mails(1, SYSTEM);
  const before = attributesOf(players[0])[GOLD];
  expect(ask(1, 'ProtoMail_MailRecMailRewardReq', { mailUid })).toMatchObject({
    mailUid,
    items: expect.arrayContaining([{ type: 3, id: GOLD, num: 200 }]),
  });
  // Claiming one mail again is refused, whereas claiming all with nothing left succeeds with empty
  // lists.
  expect([
    ask(1, 'ProtoMail_MailRecMailRewardReq', { mailUid }),
    ask(1, 'ProtoMail_MailOnekeyAcqMailRewardReq', { type: SYSTEM }),
  ]).toEqual([REFUSED, { items: [], ids: [] }]);
  expect(attributesOf(players[0])[GOLD]).toBe(before + 200);
});

const comeBack = (uid: number) => sendAtLogin(new Context(server, players[uid - 1]));
const prize = { kind: MailKind.SYSTEM, title: 'Prize', text: '', rewards: `3:${GOLD}:1`, sender: 'The Chancellor' };

it("rewards expire some days after the receiver's first login, and old mails are removed", () => {
  comeBack(1);
  ask(2, 'ProtoMail_MailWriteMailReq', { playerUid: [1n], mailTitle: '', mailContent: 'Come', type: PERSONAL });
  sendMail(server, players[0], prize);
  mailRewards({ server, player: players[0] }, { 'A pack': [`3:${GOLD}:1`] });
  // The player stays away for 60 days, longer than the 15 days of a deadline. The prize still
  // waits afterwards, because its time starts at his next login and not when it is sent.
  server.now += 60 * DAY;
  comeBack(1);
  const gifts = () => mails(1, SYSTEM).map(({ mailTitle, attachmentStatus }) => [mailTitle, attachmentStatus]);
  const paid = ['What you had still to claim', Attachment.WAITING];
  expect(gifts()).toEqual([['Prize', Attachment.WAITING], paid]);
  expect(mails(1, PERSONAL)).toHaveLength(1);
  // A `claimUntil` of 0 means no deadline, which `mailRewards` gets by setting `waitsForEver`.
  const [until, never] = mails(1, SYSTEM).map(({ claimUntil }) => claimUntil);
  expect([until, never]).toEqual([server.now + 15 * DAY, 0]);
  // The deadline itself is already too late: one second before it the prize can be claimed, at
  // `until` it has expired.
  server.now = until - 1;
  comeBack(1);
  expect(gifts()[0]).toEqual(['Prize', Attachment.WAITING]);
  server.now++;
  comeBack(1);
  expect(gifts()).toEqual([['Prize', Attachment.EXPIRED], paid]);
  server.now += 31 * DAY;
  comeBack(1);
  expect([gifts(), mails(1, PERSONAL)]).toEqual([[paid], []]);
});

// This prize lacks `waitsForEver`, so the title alone must protect it.
it('in worlds from older versions, the title of a mail keeps its rewards from expiring', () => {
  sendMail(server, players[0], { ...prize, title: 'What you had still to claim' });
  comeBack(1);
  server.now += 60 * DAY;
  comeBack(1);
  expect(mails(1, SYSTEM).at(-1)).toMatchObject({ attachmentStatus: Attachment.WAITING, claimUntil: 0 });
});

it('restores rewards that older versions let expire before the player had seen them', () => {
  sendMail(server, players[0], prize);
  for (const mail of mailboxOf(players[0], server.now).mails) mail.attachment = Attachment.EXPIRED;
  comeBack(1);
  // Two mails are expected, the welcome mail and the prize.
  expect(mails(1, SYSTEM).map(({ attachmentStatus }) => attachmentStatus)).toEqual([2, 2]);
});

it('no number of other mails displaces a mail with unclaimed rewards', () => {
  for (let i = 0; i < 300; i++) sendMail(server, players[1], prize);
  for (const kind of [MailKind.REPORT, MailKind.PERSONAL, MailKind.LEGION, MailKind.SYSTEM])
    for (let i = 0; i < 300; i++) sendMail(server, players[1], { ...prize, kind, rewards: '' });
  // System mails are left out here, since their number also includes those with rewards.
  const kept = [MailKind.REPORT, MailKind.PERSONAL, MailKind.LEGION].map((kind) => mails(2, kind).length);
  expect(kept.every((count) => count > 0 && count < 300)).toBe(true);
  const gifts = mails(2, SYSTEM).filter(({ attachmentStatus }) => attachmentStatus === Attachment.WAITING);
  // The 300 prizes and the welcome mail.
  expect(gifts.length).toBe(301);
});

it('strangers cannot displace mails from players to whom the owner has written', () => {
  const letter = (senderUid: number) => ({ kind: MailKind.PERSONAL, title: '', text: 'Come', sender: '', senderUid });
  const receive = (senderUid: number) => sendMail(server, players[1], letter(senderUid));
  const left = (uid: number) =>
    mailboxOf(players[1], server.now).mails.filter(({ senderUid }) => senderUid === uid).length;
  for (const friend of [1, 3]) for (let i = 0; i < 5; i++) receive(friend);
  // Ten senders with 30 mails each. The mails of players 1 and 3, five each, survive because the
  // senders with the most mails lose theirs first.
  for (let i = 0; i < 300; i++) receive(4 + (i % 10));
  expect([left(1), left(3)]).toEqual([5, 5]);
  // Once the player has answered, no number of strangers displaces these mails.
  ask(2, 'ProtoMail_MailWriteMailReq', { playerUid: [1n], mailTitle: 'A\nB', mailContent: 'Yes', type: PERSONAL });
  // Now 300 senders have one mail each, so five from one sender are many. Player 1 keeps his
  // because the owner has answered him, and player 3 loses all.
  for (let i = 0; i < 300; i++) receive(100 + i);
  expect([left(1), left(3)]).toEqual([5, 0]);
  expect(mails(1, PERSONAL)[0].mailTitle).toBe('A B');
});

it('a mail reaches online players at once and the others at their next login', () => {
  // Player 3 is named twice but gets one mail.
  write({ playerUid: [2n, 3n, 3n] });
  expect([2, 3].map((uid) => mails(uid, PERSONAL).map(({ mailTitle, content }) => [mailTitle, content]))).toEqual([
    [['Hello', 'Come']],
    [['Hello', 'Come']],
  ]);
  expect(pushed).toEqual([[2, expect.objectContaining({ mailType: PERSONAL, operateType: 0 })]]);
});

it.each([
  ['no receiver', { playerUid: [] }],
  ['oneself', { playerUid: [1n] }],
  ['a stranger', { playerUid: [2n, 99n] }],
  ['without text', { mailContent: ' ' }],
  ['too long', { mailContent: 'x'.repeat(301) }],
  ['in the name of the system', { type: SYSTEM }],
])('refuses a mail: %s', (_why, fields) => {
  // One bad receiver refuses the whole mail, so player 2 gets nothing even where he is a valid
  // receiver.
  expect([write(fields), mails(2, PERSONAL)]).toEqual([REFUSED, []]);
});

it('a player can write twenty mails a day', () => {
  const answers: unknown[] = Array.from({ length: 21 }, () => write());
  expect([answers.filter((answer) => answer === undefined).length, answers.at(-1)]).toEqual([20, Text.LIMIT_OF_TODAY]);
  server.now += DAY;
  expect(write()).toBeUndefined();
});

it('ignores a mail that a client sends again because the server was stopped before its reply', () => {
  write();
  server.now += 20;
  // The first mail is now 20 seconds old and the start 10, so the mail was written before the stop
  // and its repetition comes after it. The repetition is answered like a success but not
  // delivered.
  server.startedAt = server.now - 10;
  expect([write(), mails(2, PERSONAL).length]).toEqual([undefined, 1]);
  expect([write({ mailContent: 'Come soon' }), mails(2, PERSONAL).length]).toEqual([undefined, 2]);
  // The same text as a mail to the whole legion is not a repetition, because the kind of mail is different.
  const [leader, ...others] = players;
  const legion = foundLegion(server, leader, { name: 'Wolves', tag: 'WLV', flag: '1100:1:#ffffff' });
  for (const other of others) addMember(server, legion, other);
  write({ type: MailKind.LEGION });
  expect([2, 3].map((uid) => mails(uid, MailKind.LEGION).length)).toEqual([1, 1]);
});

it('a mail to several members of the own legion counts once, one to other players once for each', () => {
  const uids = Array.from({ length: 60 }, (_, i) => i + 1);
  players = uids.map(newPlayer);
  const others = uids.slice(1).map(BigInt);
  const members = Object.fromEntries(uids.map((uid) => [uid, {}]));
  server.world.slice('legions', () => ({ all: {} as object })).all = { 7: { uid: 7, members } };
  // The sender's own membership is not set yet, so 59 receivers count as 59 mails. That is above
  // the limit of 20, and nobody gets any.
  expect([write({ playerUid: others }), mails(60, PERSONAL)]).toEqual([Text.LIMIT_OF_TODAY, []]);
  membershipOf(players[0]).legion = 7;
  const answers: unknown[] = Array.from({ length: 21 }, () => write({ playerUid: others }));
  // As a fellow member he is charged one per mail, so 20 pass and the answer at index 20 is the
  // first refusal.
  expect([answers.indexOf(Text.LIMIT_OF_TODAY), mails(60, PERSONAL).length]).toEqual([20, 20]);
});
