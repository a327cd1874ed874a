import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { ChatTypeInterface as Channel, isPrivate, MOST_RAW } from '../../src/social/ChatTypeInterface';
import type { Request } from '../../src/proto/Proto';
import { runningActivities } from '../activities/schedule';
import { shownVip } from '../player/preferences';
import {
  appendLine,
  appendToTalk,
  inOneRow,
  legionChannel,
  type Line,
  chatLineOf,
  openChannel,
  talks,
  queueLine,
} from './chat';
import type { Context } from '../core/Context';
import { equipmentOf } from '../items/equipment';
import { SECOND_WAR } from '../field/land';
import { isWarOn, warSideOf } from '../field/war';
import { contestOf, warOf } from '../field/warState';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf, qualityOf, troopId, troopsOf } from '../heroes/heroes';
import { legionOf, membershipOf, sendToLegion } from '../legion/legions';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { Contest, isSeasonOn } from '../core/season';
import { numberSetting, row } from '../core/tables';

const SHOWN = 30;
const PUBLIC: number[] = [
  Channel.CHAT_TYPE_WORLD,
  Channel.CHAT_TYPE_SYSTEM,
  Channel.CHAT_TYPE_CROSS_SERVER,
  Channel.CHAT_TYPE_FW_CROWW,
  Channel.CHAT_TYPE_KFZC,
];
/** So many lines within so many seconds are a flood. Attempts count, so whoever goes on stays shut out. */
const FLOOD = 5;
const FLOOD_TIME = 20;
const CITY_TOKEN = /\{c_[\da_]+\}/g;

const attempts = new WeakMap<Player, number[]>();

function needPatience(player: Player, now: number): void {
  const recent = (attempts.get(player) ?? []).filter((time) => time > now - FLOOD_TIME).slice(-FLOOD);
  attempts.set(player, [...recent, now]);
  need(recent.length < FLOOD, Text.WAIT_BETWEEN_LINES);
}

/** The value of a card that shows what is the player's own, from what he has. */
const CARDS: Record<number, (player: Player, uid: number) => (number | string)[] | null> = {
  4: (player, uid) => {
    const hero = heroesOf(player)[uid];
    return hero ? [hero.id, hero.rank, hero.level, hero.star, qualityOf(hero)] : null;
  },
  5: (player, uid) => {
    const troop = troopsOf(player)[troopId(player, uid)];
    return troop ? [troop.id, row('ARMY', troop.id)?.quality ?? 0, troop.level, troop.star] : null;
  },
  6: (player, uid) => {
    const piece = equipmentOf(player).pieces[uid];
    return piece ? [piece.id] : null;
  },
};

type Call = (context: Context, value: string) => string[];
const calls = new Map<number, Call>();

/** A line that calls others to something; the rule gives the values of its text, or refuses. */
export const onCall = (lineId: number, call: Call): void => void calls.set(lineId, call);

function written(
  context: Context,
  { text: typed, lineId, lineValue }: Request<'ProtoChat_ChatReq'>,
): Pick<Line, 'text' | 'lineId' | 'lineValue' | 'params'> {
  const { player } = context;
  if (!lineId) {
    const text = inOneRow(typed);
    need(text.trim(), Text.WRITE_SOMETHING);
    const most = numberSetting(Setting.CHAT_LENGTH);
    // A city counts as two letters, but only one that there is.
    const short = text.replace(CITY_TOKEN, (token) => (row('CITY', token.replace(/\D/g, '')) ? '__' : token));
    need(text.length <= MOST_RAW * most && [...short.replaceAll('\u2060', '')].length <= most);
    return { text };
  }
  const call = calls.get(lineId);
  if (call) return { text: '', lineId, lineValue, params: [profileOf(player).name, ...call(context, lineValue)] };
  const uid = Number(lineValue.split(':')[1]);
  const card = CARDS[lineId]?.(player, uid);
  need(card && row('CHAT_LINK', lineId));
  return { text: '', lineId, lineValue: [player.uid, uid, ...card].join(':'), params: [profileOf(player).name] };
}

/** Where those talk who meet in the king war, and those who look on. */
function warChannel(server: GameServer, player: Player): number {
  const contest = contestOf(server);
  if (!isWarOn(server)) return 0;
  if (contest !== Contest.LEGIONS) return Channel.CHAT_TYPE_DYNASTY_A;
  const side = warSideOf(server, membershipOf(player).legion);
  if (!side) return Channel.CHAT_TYPE_ACTIVITY_WATCH;
  return side.map === SECOND_WAR ? Channel.CHAT_TYPE_DYNASTY_B : Channel.CHAT_TYPE_DYNASTY_A;
}

/** Whether he may now write there to everybody. */
function speaksToAll(context: Context, channel: number): boolean {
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

on('ProtoChat_ChatReq', (request, context) => {
  const { server, player, now } = context;
  const { channelId, receiverUid } = request;
  need(isOpen(player, FunctionManageIdx.CHAT_USE));
  const line = chatLineOf(context, { channelId, ...written(context, request) });
  const legion = legionOf({ server, player });
  need(channelId !== Channel.CHAT_TYPE_LEGION || legion, Text.JOIN_LEGION_FIRST);
  needPatience(player, now);
  if (speaksToAll(context, channelId)) {
    appendLine(openChannel(server, channelId), line);
    queueLine(server, line);
  } else if (channelId === Channel.CHAT_TYPE_LEGION && legion) {
    appendLine(legionChannel(server, legion), line);
    sendToLegion(
      server,
      legion,
      (other) => other.player !== player && other.push('ProtoChat_ChatReq', { chatMessages: [line] }),
    );
  } else if (channelId && channelId === warChannel(server, player)) {
    appendLine(openChannel(server, channelId), line);
    for (const other of server.everyone)
      if (other.player && other.player !== player && warChannel(server, other.player) === channelId)
        other.push('ProtoChat_ChatReq', { chatMessages: [line] });
  } else {
    const other = server.playerByUid(Number(receiverUid));
    need(isPrivate(channelId) && other && other !== player && isOpen(player, FunctionManageIdx.SELF_CHAT));
    line.receiverUid = other.uid;
    appendToTalk(server, line, player, other);
    for (const connection of server.everyone)
      if (connection.player === other) connection.push('ProtoChat_ChatReq', { chatMessages: [line] });
  }
  return { chatMessages: [line] };
});

on('ProtoChat_ChatGetMsgReq', ({ channelId, messageId, receiverUid }, context) => {
  const before = Number(messageId);
  const lines = linesOf(context, channelId, Number(receiverUid));
  return { chatMessages: (before < 0 ? lines : lines.filter((line) => line.messageId < before)).slice(-SHOWN) };
});

function linesOf({ server, player }: Context, channel: number, receiverUid: number): Line[] {
  const legion = channel === Channel.CHAT_TYPE_LEGION && legionOf({ server, player });
  if (legion) return legionChannel(server, legion);
  // What was said in the last war is over with it.
  if (channel && channel === warChannel(server, player))
    return openChannel(server, channel).filter(({ timestamp }) => Number(timestamp) >= warOf(server).start);
  if (!isPrivate(channel)) return PUBLIC.includes(channel) ? openChannel(server, channel) : [];
  const other = channel === Channel.CHAT_TYPE_PRIVATE && server.playerByUid(receiverUid);
  if (other) return talks(player)[other.uid]?.lines ?? [];
  return Object.values(talks(player)).find((talk) => talk.channel === channel)?.lines ?? [];
}

on('ProtoChat_ChatRecentContactsReq', (_request, { server, player }) => ({
  recentContacts: Object.entries(talks(player))
    .filter(([, { lines }]) => lines.length)
    .sort(([, a], [, b]) => b.last - a.last)
    .slice(0, SHOWN)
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
