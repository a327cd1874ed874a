import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { shownVip } from '../player/preferences';
import { snapshotAll, afterSuccess } from '../core/atOnce';
import type { Context } from '../core/Context';
import { isComputerPlayer } from '../core/uids';
import { portraitOf } from '../player/frames';
import type { GameServer } from '../core/GameServer';
import { type Legion, legionOf, sendToLegion } from '../legion/legions';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { titleOf } from '../cities/seats';

export type Line = Init<Messages['ProtoChat.ChatMessage']> & { messageId: number; playerUid: number };

/** What two players wrote to each other; both keep it, the channel is the same for both. */
interface Talk {
  channel: number;
  lines: Line[];
  /** Server seconds. */
  last: number;
}

const ROW_ENDS = /[\n\v\f\r\u0085\u2028\u2029]+/g;
/** A line of sixty rows would hide all others. */
export const inOneRow = (text: string): string => text.replace(ROW_ENDS, ' ');

const KEPT = 500;
const KEPT_IN_TALKS = 100;
/** Of one player. Each line that he writes saves them all. */
const MOST_TALKS = 300;
const KEPT_IN_ALL_TALKS = 3000;

const GATHERED_MS = 100;
const toTell = new WeakMap<GameServer, Line[]>();

/** Lines for everybody travel together: where hundreds write at once, each line would else be hundreds of messages. */
export function queueLine(server: GameServer, line: Line): void {
  afterSuccess(() => {
    const waiting = toTell.get(server);
    if (waiting) {
      waiting.push(line);
      return;
    }
    const lines = [line];
    toTell.set(server, lines);
    setTimeout(() => {
      toTell.delete(server);
      server.pushToAll('ProtoChat_ChatReq', { chatMessages: lines });
    }, GATHERED_MS);
  });
}

/** What everybody reads lasts as long as the server runs. */
const open = new WeakMap<GameServer, Map<number, Line[]>>();

export function openChannel(server: GameServer, channel: number): Line[] {
  let channels = open.get(server);
  if (!channels) open.set(server, (channels = new Map()));
  let lines = channels.get(channel);
  if (!lines) channels.set(channel, (lines = []));
  return lines;
}

/** By the uid of the other one. */
export function talks(player: Player): Record<string, Talk> {
  return player.slice('talks', () => ({}));
}

/** The talk as the player keeps it. */
function talkWith(server: GameServer, player: Player, other: Player): Talk {
  const own = talks(player);
  makeRoom(player, own);
  return (own[other.uid] ??= beginTalk(server, talks(other)[player.uid]));
}

/** What one has lost of it he finds with the other one. */
const beginTalk = ({ world, now }: GameServer, others?: Talk): Talk => ({
  channel: others?.channel ?? ++world.slice('talks', () => ({ last: Channel.CHAT_PRIVATE_BEGIN_CHANNEL_ID })).last,
  lines: others?.lines.map((line) => ({ ...line })) ?? [],
  last: now,
});

/** Strangers drive out none of the talks in which the player has written himself. The longest grow shorter first. */
function makeRoom(player: Player, own: Record<string, Talk>): void {
  const latest = Object.entries(own).sort(([, a], [, b]) => b.last - a.last);
  const hasWritten = ({ lines }: Talk) => lines.some(({ playerUid }) => playerUid === player.uid);
  for (const isHis of [true, false]) {
    const alike = latest.filter(([, talk]) => hasWritten(talk) === isHis);
    for (const [uid] of alike.splice(MOST_TALKS)) delete own[uid];
    const lengths = alike.map(([, { lines }]) => lines.length);
    let most = KEPT_IN_TALKS;
    while (lengths.reduce((sum, length) => sum + Math.min(length, most), 0) > KEPT_IN_ALL_TALKS) most--;
    for (const [, { lines }] of alike) lines.splice(0, lines.length - most);
  }
}

type Speaker = Pick<Context, 'server' | 'player' | 'now'>;

/** A line with its sender, and his legion, as the server knows them. */
export function chatLineOf(
  { server, player, now }: Speaker,
  line: Omit<Init<Messages['ProtoChat.ChatMessage']>, 'messageId' | 'playerUid'>,
): Line {
  const { name } = profileOf(player);
  const legion = legionOf({ server, player });
  return {
    ...(legion && {
      factionId: legion.uid,
      factionName: legion.name,
      factionJob: legion.members[player.uid].job,
      factionIconName: legion.tag,
      factionIconStr: legion.flag,
    }),
    ...line,
    messageId: 0,
    timestamp: Math.floor(now),
    playerUid: player.uid,
    name,
    icon: [portraitOf(player, now), ...(titleOf(player) ?? [])].join(':'),
    vipLv: shownVip(player),
  };
}

/** Numbers rise within a channel, also when old lines are gone. */
export function appendLine(lines: Line[], line: Line): void {
  snapshotAll(lines);
  line.messageId = (lines.at(-1)?.messageId ?? 0) + 1;
  lines.push(line);
  if (lines.length > KEPT) lines.splice(0, lines.length - KEPT);
}

export function appendToTalk(server: GameServer, line: Line, player: Player, other: Player): void {
  const own = talkWith(server, player, other);
  line.channelId = own.channel;
  line.messageId = (own.lines.at(-1)?.messageId ?? 0) + 1;
  // The land's own lords read nothing.
  for (const talk of isComputerPlayer(other.uid) ? [own] : [own, talkWith(server, other, player)]) {
    talk.lines.push({ ...line });
    talk.last = server.now;
  }
}

/** Each legion has its own, under a number that no channel has. */
export const legionChannel = (server: GameServer, { uid }: Legion): Line[] => openChannel(server, -uid);

/** A line that leads everybody somewhere. */
export function callPlayers(speaker: Speaker, lineId: number, lineValue: string, params: string[]): void {
  const line = chatLineOf(speaker, { channelId: Channel.CHAT_TYPE_WORLD, lineId, lineValue, params });
  appendLine(openChannel(speaker.server, Channel.CHAT_TYPE_WORLD), line);
  queueLine(speaker.server, line);
}

/** A line of a member that leads the others of his legion somewhere. */
export function callLegion(
  speaker: Speaker,
  legion: Legion,
  lineId: number,
  value: (number | string)[],
  params: string[],
): void {
  const line = chatLineOf(speaker, {
    channelId: Channel.CHAT_TYPE_LEGION,
    lineId,
    lineValue: value.join(':'),
    params,
  });
  appendLine(legionChannel(speaker.server, legion), line);
  sendToLegion(speaker.server, legion, (other) => other.push('ProtoChat_ChatReq', { chatMessages: [line] }));
}
