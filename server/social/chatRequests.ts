import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { ChatTypeInterface as Channel, isPrivate } from '../../src/social/ChatTypeInterface';
import { runningActivities } from '../activities/schedule';
import { appendMessage, legionMessages, chatMessageOf, messagesOfChannel, queueMessage } from './chat';
import { appendToConversation } from './conversations';
import type { Context } from '../core/Context';
import { SECOND_WAR } from '../field/land';
import { warSideOf } from '../field/war';
import { isWarOn, contestOf } from '../field/warState';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { legionOf, membershipOf } from '../legion/legions';
import { sendToLegion } from '../legion/legionMessages';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { isSeasonOn } from '../core/season';
import { Contest } from '../core/warCalendar';
import type { Request } from '../../src/proto/Proto';
import { type ChatContents, checkedText, linkToPossession } from './chatContents';

// Players write in the chat. `chatHistory` has their requests to read it.

on('ProtoChat_ChatReq', (request, context) => {
  const { server, player, now } = context;
  const { channelId, receiverUid } = request;
  need(isOpen(player, FunctionManageIdx.CHAT_USE));
  const message = chatMessageOf(context, { channelId, ...checkedContents(context, request) });
  const legion = legionOf({ server, player });
  need(channelId !== Channel.CHAT_TYPE_LEGION || legion, Text.JOIN_LEGION_FIRST);
  refuseFlood(player, now);

  if (mayWriteToAll(context, channelId)) {
    appendMessage(messagesOfChannel(server, channelId), message);
    queueMessage(server, message);
  } else if (channelId === Channel.CHAT_TYPE_LEGION && legion) {
    appendMessage(legionMessages(server, legion), message);
    sendToLegion(
      server,
      legion,
      (other) => other.player !== player && other.push('ProtoChat_ChatReq', { chatMessages: [message] }),
    );
  } else if (channelId && channelId === warChannel(server, player)) {
    appendMessage(messagesOfChannel(server, channelId), message);
    for (const other of server.everyone)
      if (other.player && other.player !== player && warChannel(server, other.player) === channelId)
        other.push('ProtoChat_ChatReq', { chatMessages: [message] });
  } else {
    const other = server.playerByUid(Number(receiverUid));
    need(isPrivate(channelId) && other && other !== player && isOpen(player, FunctionManageIdx.SELF_CHAT));
    message.receiverUid = other.uid;
    appendToConversation(server, message, player, other);
    for (const connection of server.everyone)
      if (connection.player === other) connection.push('ProtoChat_ChatReq', { chatMessages: [message] });
  }

  return { chatMessages: [message] };
});

/** When each player has recently tried to write, in server seconds. */
const attempts = new WeakMap<Player, number[]>();

/**
 * A player who tries to write more than `MOST_ATTEMPTS` messages in `SECONDS_COUNTED` seconds is refused. Refused
 * attempts count too, so he must stop for a while.
 */
const MOST_ATTEMPTS = 5;
const SECONDS_COUNTED = 20;

function refuseFlood(player: Player, now: number): void {
  const recent = (attempts.get(player) ?? []).filter((time) => time > now - SECONDS_COUNTED).slice(-MOST_ATTEMPTS);
  attempts.set(player, [...recent, now]);
  need(recent.length < MOST_ATTEMPTS, Text.WAIT_BETWEEN_LINES);
}

/**
 * The contents of a chat message: either a typed text, or a link (`lineId`) that invites others to something or shows
 * something that the player owns. The values of a link are not taken from the client, which could invent them.
 */
function checkedContents(context: Context, { text, lineId, lineValue }: Request<'ProtoChat_ChatReq'>): ChatContents {
  if (!lineId) return { text: checkedText(text) };
  const invitationValues = invitations.get(lineId);
  if (!invitationValues) return linkToPossession(context.player, lineId, lineValue);
  const { name } = profileOf(context.player);
  return { text: '', lineId, lineValue, params: [name, ...invitationValues(context, lineValue)] };
}

type Invitation = (context: Context, value: string) => string[];

const invitations = new Map<number, Invitation>();

/**
 * Registers a chat message with an invitation, for example to a battle. `valuesOf` returns the values of the message,
 * and may refuse it.
 */
export const onInvitation = (lineId: number, valuesOf: Invitation): void => void invitations.set(lineId, valuesOf);

// Channels

/**
 * Whether the player may write to all players in this chat channel now. The channels for other servers and for the
 * field map open with their part of the game. All other channels reach only some players.
 */
function mayWriteToAll(context: Context, channel: number): boolean {
  switch (channel) {
    case Channel.CHAT_TYPE_WORLD:
      return true;
    case Channel.CHAT_TYPE_KFZC:
      return isOpen(context.player, FunctionManageIdx.RMAP);
    case Channel.CHAT_TYPE_FW_CROWW:
      return isSeasonOn(context.server);
    case Channel.CHAT_TYPE_CROSS_SERVER:
      return runningActivities(context).some(({ define }) => define.type === ActivityDefineType.CROSSSERVICE_PREHEAT);
    default:
      return false;
  }
}

/** Chat channel of the throne war for the player's battlefield, or for spectators. 0 outside the war. */
export function warChannel(server: GameServer, player: Player): number {
  const contest = contestOf(server);
  if (!isWarOn(server)) return 0;
  if (contest !== Contest.LEGIONS) return Channel.CHAT_TYPE_DYNASTY_A;
  const side = warSideOf(server, membershipOf(player).legion);
  if (!side) return Channel.CHAT_TYPE_ACTIVITY_WATCH;
  return side.map === SECOND_WAR ? Channel.CHAT_TYPE_DYNASTY_B : Channel.CHAT_TYPE_DYNASTY_A;
}
