import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { shownVip } from '../player/preferences';
import { snapshotAll, afterSuccess } from '../core/atOnce';
import type { Context } from '../core/Context';
import { portraitOf } from '../player/frames';
import type { GameServer } from '../core/GameServer';
import { type Legion, legionOf } from '../legion/legions';
import { sendToLegion } from '../legion/legionMessages';
import { profileOf } from '../player/profile';
import { titleOf } from '../cities/seats';

// The messages of the chat. Those of public channels and of legions are kept in memory only, private conversations are
// saved with both players. `chatRequests` has the requests of players.

export type ChatMessage = Init<Messages['ProtoChat.ChatMessage']> & { messageId: number; playerUid: number };

const LINE_BREAKS = /[\n\v\f\r\u0085\u2028\u2029]+/g;

/** Replaces line breaks. A message with sixty rows would push all others off the screen. */
export const inOneRow = (text: string): string => text.replace(LINE_BREAKS, ' ');

type Sender = Pick<Context, 'server' | 'player' | 'now'>;

/**
 * Creates a chat message with its sender and his legion. These come from the server's data, never from the client, so
 * that no player can write in the name of another.
 */
export function chatMessageOf(
  { server, player, now }: Sender,
  fields: Omit<Init<Messages['ProtoChat.ChatMessage']>, 'messageId' | 'playerUid'>,
): ChatMessage {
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
    ...fields,
    // Set when the message is added to a chat channel.
    messageId: 0,
    timestamp: Math.floor(now),
    playerUid: player.uid,
    name,
    // "hero:frame", or "hero:frame:post:rank:city" for a player with a post or a rank.
    icon: [portraitOf(player, now), ...(titleOf(player) ?? [])].join(':'),
    vipLv: shownVip(player),
  };
}

// Messages of channels

/** Public messages by chat channel. They are lost when the server is stopped. */
const publicChannels = new WeakMap<GameServer, Map<number, ChatMessage[]>>();

export function messagesOfChannel(server: GameServer, channel: number): ChatMessage[] {
  let channels = publicChannels.get(server);
  if (!channels) publicChannels.set(server, (channels = new Map()));
  let messages = channels.get(channel);
  if (!messages) channels.set(channel, (messages = []));
  return messages;
}

/** Messages of a legion. Its negative uid serves as the chat channel, since no other channel is negative. */
export const legionMessages = (server: GameServer, { uid }: Legion): ChatMessage[] => messagesOfChannel(server, -uid);

const MAX_MESSAGES = 500;

/**
 * Adds a message to its chat channel. Numbers of messages rise within a channel, even after old messages have been
 * removed.
 */
export function appendMessage(messages: ChatMessage[], message: ChatMessage): void {
  // If the player's request is refused later, the message disappears again.
  snapshotAll(messages);
  message.messageId = (messages.at(-1)?.messageId ?? 0) + 1;
  messages.push(message);
  if (messages.length > MAX_MESSAGES) messages.splice(0, messages.length - MAX_MESSAGES);
}

/** Messages that `queueMessage` sends together when its timer ends. */
const waitingMessages = new WeakMap<GameServer, ChatMessage[]>();

const SEND_INTERVAL_MS = 100;

/**
 * Collects messages for all players and sends them together. If hundreds of players write at once, sending each message
 * alone would overload the server.
 */
export function queueMessage(server: GameServer, message: ChatMessage): void {
  afterSuccess(() => {
    const waiting = waitingMessages.get(server);
    if (waiting) {
      waiting.push(message);
      return;
    }
    const messages = [message];
    waitingMessages.set(server, messages);
    setTimeout(() => {
      waitingMessages.delete(server);
      server.pushToAll('ProtoChat_ChatReq', { chatMessages: messages });
    }, SEND_INTERVAL_MS);
  });
}

// Messages with a link

/**
 * Sends all players a chat message with a link, such as an invitation to a battle. `lineId` is the link's row in
 * `CHAT_LINK`.
 */
export function invitePlayers(sender: Sender, lineId: number, lineValue: string, params: string[]): void {
  const message = chatMessageOf(sender, { channelId: Channel.CHAT_TYPE_WORLD, lineId, lineValue, params });
  appendMessage(messagesOfChannel(sender.server, Channel.CHAT_TYPE_WORLD), message);
  queueMessage(sender.server, message);
}

/**
 * Sends a member's chat message with a link, such as an invitation to a battle, to his legion. `lineId` is the link's
 * row in `CHAT_LINK`, `linkValues` say what it opens, and `params` fill the placeholders of its text.
 */
export function inviteLegion(
  sender: Sender,
  legion: Legion,
  lineId: number,
  linkValues: (number | string)[],
  params: string[],
): void {
  const message = chatMessageOf(sender, {
    channelId: Channel.CHAT_TYPE_LEGION,
    lineId,
    lineValue: linkValues.join(':'),
    params,
  });
  appendMessage(legionMessages(sender.server, legion), message);
  sendToLegion(sender.server, legion, (other) => other.push('ProtoChat_ChatReq', { chatMessages: [message] }));
}
