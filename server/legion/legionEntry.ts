import { cleanName } from '../../src/core/cleanName';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { KING_SIGNS, MOST_APPLICATIONS, NAME_LENGTH, NAME_PRICE, TAG_LENGTH } from '../../src/legion/rules';
import { attributesOf, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import {
  legionEntry,
  everyLegion,
  isLegionFull,
  type Legion,
  legionByUid,
  legionOf,
  legionPowers,
  membershipOf,
} from './legions';
import { foundLegion, isNameFree } from './membership';
import { legionInfo } from './legionMessages';
import type { Player } from '../core/Player';
import { isMisleading, WRONG_SIGNS_TEXT } from '../profile/playerNames';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { row, setting } from '../core/tables';
import { sendLegionInfoToAll, allLegions } from './legionList';
import { teamPower } from '../heroes/heroPower';
import { sendApplicants } from './legionApplications';
import { LEGION_FULL_TEXT, listRow, admitMember, sendAllData } from './legionAdmission';

// How players come to a legion: a player founds one, or joins one from the list (`joinLegion`). Some legions first
// decide on his application (`legionApplications`).

on('ProtoFaction_FactionGetListReq', (_request, context) => {
  const powers = legionPowers(context.server);
  return {
    factions: everyLegion(context.server)
      .sort((a, b) => b.level - a.level || powers[b.uid] - powers[a.uid] || a.uid - b.uid)
      .map((legion) => listRow(context, legion)),
  };
});

/** The legion has been dissolved since the player opened the list. */
const LEGION_GONE_TEXT = Text.NO_LEGION_FOUND;

/** Joins a legion or applies to it, or withdraws an application. */
on('ProtoFaction_FactionJoinReq', ({ factionUid, state: isJoining }, context) => {
  const { server, player } = context;
  const legion = legionByUid(server, factionUid);
  need(legion, LEGION_GONE_TEXT);
  need(!legionOf(context) && isOpen(player, FunctionManageIdx.LEGION));
  const { level, power } = legionEntry(legion);
  if (!isJoining) {
    delete legion.applicants[player.uid];
    sendApplicants(server, legion);
  } else if (membershipOf(player).freeAt <= server.now) {
    need(attributesOf(player)[LEVEL] >= level && teamPower(player) >= power, Text.HAS_CHANGED);
    need(!isLegionFull(legion), LEGION_FULL_TEXT);
    const applications = everyLegion(server).filter(({ applicants }) => applicants[player.uid]).length;
    need(applications < MOST_APPLICATIONS, Text.TOO_MANY_APPLICATIONS);
    joinLegion(server, legion, player);
  }
  // A player who has just left a legion must wait until `time`. His client says so.
  return { time: membershipOf(player).freeAt, message: listRow(context, legion) };
});

/** Admits a player, or saves his application if an officer must approve it. */
export function joinLegion(server: GameServer, legion: Legion, player: Player): void {
  if (!legionEntry(legion).approval) {
    admitMember(server, legion, player);
    return;
  }
  legion.applicants[player.uid] = Math.floor(server.now);
  sendApplicants(server, legion);
}

/** Founds a legion for gold. The player's VIP level must allow it. */
on('ProtoFaction_FactionCreateReq', (request, context) => {
  const { server, player } = context;
  need(!legionOf(context) && isOpen(player, FunctionManageIdx.LEGION));
  need(row('VIP', attributesOf(player)[VIP_LEVEL])?.createFactionValid === 1);
  const nameAndTag = needName(server, request.name, request.iconName);
  needFlag(request.iconStr);
  pay(context, `${ITEM}:${GOLD}:${NAME_PRICE}`);
  const legion = foundLegion(server, player, { ...nameAndTag, flag: request.iconStr });
  sendAllData(context);
  const isListSent = sendLegionInfoToAll(server);
  // The founder's client shows the new name and flag at once, so send him the list now. Other players may receive it
  // some seconds later.
  if (!isListSent) context.push('ProtoFaction_FactionGetFactionSimpleInfoReq', allLegions(server));
  return { info: legionInfo(context, legion) };
});

const NAME_TAKEN_TEXT = 601940;

/**
 * Checks a name and a tag that a player has typed, and returns them as they will be shown. `ownUid` is the legion that
 * gets a new name.
 */
export function needName(
  server: GameServer,
  typedName: string,
  typedTag: string,
  ownUid = 0,
): { name: string; tag: string } {
  const name = cleanName(typedName).replace(/\s/g, '');
  const keepsName = name === legionByUid(server, ownUid)?.name;
  need(keepsName || !isMisleading(name), WRONG_SIGNS_TEXT);
  const tag = typedTag.toUpperCase();
  // Counts letters, not UTF-16 units.
  const { length } = [...name];
  need(length >= NAME_LENGTH.min && length <= NAME_LENGTH.max, Text.LEGION_NAME_LENGTH);
  need(tag.length === TAG_LENGTH && /^[A-Z]+$/.test(tag), Text.LEGION_NAME_LENGTH);
  need(isNameFree(server, { name, tag }, ownUid), NAME_TAKEN_TEXT);
  return { name, tag };
}

/** "background:sign:colour", with a colour such as "#ffe7b0". */
const FLAG = /^(\d+):(\d+):(#[\da-f]{6})$/i;

/** Refuses flags with parts that the legion may not use. Some signs are reserved for the king's legion. */
export function needFlag(flag: string, isKingsLegion = false): void {
  const [, background, sign] = FLAG.exec(flag) ?? [];
  // "background:colour,…"
  const backgrounds = setting(Setting.LEGION_FLAGS)
    .split(',')
    .map((entry) => entry.split(':')[0]);
  const signs = setting(Setting.LEGION_SIGNS).split(':');
  const maySignBeUsed = signs.includes(sign) || (isKingsLegion && KING_SIGNS.includes(sign));
  need(backgrounds.includes(background) && maySignBeUsed);
}
