import { ChatTypeInterface as Channel, isPrivate } from '../../src/social/ChatTypeInterface';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { warOf } from '../field/warState';
import { legionOf } from '../legion/legions';
import { shownVip } from '../player/preferences';
import { profileOf } from '../player/profile';
import { type ChatMessage, legionMessages, messagesOfChannel } from './chat';
import { warChannel } from './chatRequests';
import { conversationsOf } from './conversations';

// Players read earlier messages of the chat, as far as they may, and find the players to whom they have written.

const MESSAGES_PER_PAGE = 30;

on('ProtoChat_ChatGetMsgReq', ({ channelId, messageId, receiverUid }, context) => {
  const before = Number(messageId);
  const messages = messagesFor(context, channelId, Number(receiverUid));
  return {
    chatMessages: (before < 0 ? messages : messages.filter((line) => line.messageId < before)).slice(
      -MESSAGES_PER_PAGE,
    ),
  };
});

const PUBLIC_CHANNELS: number[] = [
  Channel.CHAT_TYPE_WORLD,
  Channel.CHAT_TYPE_SYSTEM,
  Channel.CHAT_TYPE_CROSS_SERVER,
  Channel.CHAT_TYPE_FW_CROWW,
  Channel.CHAT_TYPE_KFZC,
];

/**
 * The messages of a chat channel, as far as the player may read them: those of his legion, of his side in a throne war,
 * of a channel for all players, or of a private conversation.
 */
function messagesFor({ server, player }: Context, channel: number, receiverUid: number): ChatMessage[] {
  const legion = channel === Channel.CHAT_TYPE_LEGION && legionOf({ server, player });
  if (legion) return legionMessages(server, legion);
  // `warChannel` returns 0 outside the war.
  const isOwnWar = channel && channel === warChannel(server, player);
  if (isOwnWar) return messagesOfThisWar(server, channel);
  if (isPrivate(channel)) return privateMessages({ server, player }, channel, receiverUid);
  return PUBLIC_CHANNELS.includes(channel) ? messagesOfChannel(server, channel) : [];
}

/** The messages of one side in the present throne war, without those of the last war. */
const messagesOfThisWar = (server: GameServer, channel: number): ChatMessage[] =>
  messagesOfChannel(server, channel).filter(({ timestamp }) => Number(timestamp) >= warOf(server).start);

/**
 * The messages of a private conversation. Each conversation has its own channel number. A client that does not know the
 * number names the other player, and the channel `CHAT_TYPE_PRIVATE`.
 */
function privateMessages(
  { server, player }: Pick<Context, 'server' | 'player'>,
  channel: number,
  receiverUid: number,
): ChatMessage[] {
  const conversations = conversationsOf(player);
  const other = channel === Channel.CHAT_TYPE_PRIVATE && server.playerByUid(receiverUid);
  const conversation = other
    ? conversations[other.uid]
    : Object.values(conversations).find((candidate) => candidate.channel === channel);
  return conversation?.lines ?? [];
}

on('ProtoChat_ChatRecentContactsReq', (_request, { server, player }) => ({
  recentContacts: Object.entries(conversationsOf(player))
    .filter(([, { lines }]) => lines.length)
    .sort(([, a], [, b]) => b.last - a.last)
    .slice(0, MESSAGES_PER_PAGE)
    .flatMap(([uid, { channel, last }]) => {
      const other = server.playerByUid(Number(uid));
      return other
        ? [
            {
              receiverUid: other.uid,
              icon: profileOf(other).icon,
              vipLv: shownVip(other),
              name: profileOf(other).name,
              lastContactTime: Math.floor(last),
              channelId: channel,
            },
          ]
        : [];
    }),
}));
