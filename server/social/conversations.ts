import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { isComputerPlayer } from '../core/uids';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { type ChatMessage } from './chat';

// Private conversations of two players. Each of them stores a copy, with the same chat channel.

/**
 * A private conversation of two players. Each of them stores a copy; the number of the chat channel is the same in
 * both.
 */
interface Conversation {
  channel: number;
  lines: ChatMessage[];
  /** Time of the last message in server seconds. */
  last: number;
}

const MAX_MESSAGES_PER_CONVERSATION = 100;
/** Limit for the conversations of one player. They are all saved whenever he writes a message. */
const MAX_CONVERSATIONS = 300;
const MAX_PRIVATE_MESSAGES = 3000;

/** A player's conversations, by uid of the other player. */
export function conversationsOf(player: Player): Record<string, Conversation> {
  return player.slice('talks', () => ({}));
}

/** Adds a private message to the conversation of two players: to the copy of its author and to that of `other`. */
export function appendToConversation(server: GameServer, message: ChatMessage, player: Player, other: Player): void {
  const conversation = conversationWith(server, player, other);
  message.channelId = conversation.channel;
  message.messageId = (conversation.lines.at(-1)?.messageId ?? 0) + 1;
  // Computer players need no copy, because they read nothing.
  const copies = isComputerPlayer(other.uid) ? [conversation] : [conversation, conversationWith(server, other, player)];
  for (const copy of copies) {
    copy.lines.push({ ...message });
    copy.last = server.now;
  }
}

/**
 * The player's copy of his conversation with `other`. If only the other player still has his copy of an earlier
 * conversation, its messages are used again.
 */
function conversationWith({ world, now }: GameServer, player: Player, other: Player): Conversation {
  const conversations = conversationsOf(player);
  removeOldMessages(player, conversations);
  const existing = conversations[other.uid];
  if (existing) return existing;
  const othersCopy = conversationsOf(other)[player.uid];
  const newChannel = () => ++world.slice('talks', () => ({ last: Channel.CHAT_PRIVATE_BEGIN_CHANNEL_ID })).last;
  return (conversations[other.uid] = {
    channel: othersCopy?.channel ?? newChannel(),
    lines: othersCopy?.lines.map((line) => ({ ...line })) ?? [],
    last: now,
  });
}

/**
 * Removes the oldest conversations and messages above the limits. Conversations in which the player has written have
 * limits of their own, so that strangers cannot displace them.
 */
function removeOldMessages(player: Player, conversations: Record<string, Conversation>): void {
  const newestFirst = Object.entries(conversations).sort(([, a], [, b]) => b.last - a.last);
  const hasWritten = ({ lines }: Conversation) => lines.some(({ playerUid }) => playerUid === player.uid);
  for (const withOwnMessages of [true, false]) {
    const group = newestFirst.filter(([, conversation]) => hasWritten(conversation) === withOwnMessages);
    const kept = group.slice(0, MAX_CONVERSATIONS);
    const surplus = group.slice(MAX_CONVERSATIONS);
    for (const [uid] of surplus) delete conversations[uid];

    // Only the longest conversations lose messages.
    let limit = MAX_MESSAGES_PER_CONVERSATION;
    const countMessages = () => kept.reduce((sum, [, { lines }]) => sum + Math.min(lines.length, limit), 0);
    while (countMessages() > MAX_PRIVATE_MESSAGES) limit--;
    // Messages are stored from the oldest to the newest.
    for (const [, { lines }] of kept) lines.splice(0, Math.max(0, lines.length - limit));
  }
}
