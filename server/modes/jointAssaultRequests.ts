import { Text } from '../../src/core/texts';
import { ROOM_PLACES } from '../../src/pve/jointAssault/assaultRules';
import { attemptsLeft } from './attempts';
import { invitePlayers, inviteLegion } from '../social/chat';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { legionOf } from '../legion/legions';
import { findComputerPlayer, computerPlayersOf } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import {
  ASSAULT,
  TO_WORLD,
  TO_LEGION,
  type Room,
  roomsOf,
  lookAtRooms,
  jointAssaultOf,
  roomWith,
  assistsLeft,
  hasWon,
  newRoom,
  newMember,
  needStage,
  canHelp,
} from './jointAssaultRooms';
import { removeMember, roomInfo, sendMainInfo, sendRoom } from './jointAssaultMessages';

// Requests for the rooms of joint assaults: a player opens a room or joins one, and its leader invites others or
// removes members.

const PASSWORD = /^\d{0,6}$/;

on('ProtoOrganize_OrganizeGetInfoReq', ({ uid: roomUid }, { server, player }) => {
  const room = roomsOf(server)[roomUid];
  const isInside = room?.members.some(({ uid }) => uid === player.uid);
  return { info: room && roomInfo(server, room, isInside) };
});

on('ProtoOrganize_OrganizeCreateRoomReq', ({ instId, password }, context) => {
  const { server, player } = context;
  needStage(context, instId);
  need(PASSWORD.test(password) && !roomWith(context));
  need(attemptsLeft(context, ASSAULT) > 0, Text.NO_ATTEMPT_LEFT);
  return { info: roomInfo(server, newRoom(server, instId, password, [newMember(player.uid, server.now)])) };
});

const COMPUTER_PLAYER_ROOMS = 4;

/** Opens rooms of one or two computer players, so that a player always finds some to join. */
function addComputerPlayerRooms({ server }: Context, stage: number): void {
  const roomsToJoin = lookAtRooms(server).filter(
    ({ pass, members }) => pass === stage && members.every(({ uid }) => isComputerPlayer(uid)),
  );
  const candidates = computerPlayersOf(server).filter((computerPlayer) => canHelp(computerPlayer, stage));
  // Returns a list of one player, or an empty one if all candidates are in rooms.
  const takeRandom = () => candidates.splice(Math.floor(Math.random() * candidates.length), 1);
  for (let missing = COMPUTER_PLAYER_ROOMS - roomsToJoin.length; missing > 0 && candidates.length; missing--) {
    // Rooms have one and two members in turn.
    const memberCount = 1 + (missing % 2);
    const computerPlayers = Array.from({ length: memberCount }, takeRandom).flat();
    const members = computerPlayers.map(({ uid }) => newMember(uid, server.now));
    newRoom(server, stage, '', members);
  }
}

/** Lists the rooms that the player can join in a stage. */
on('ProtoOrganize_OrganizeGetTabulationInfoReq', ({ id: stage }, context) => {
  needStage(context, stage);
  addComputerPlayerRooms(context, stage);
  return {
    infos: lookAtRooms(context.server)
      .filter(({ pass, members }) => pass === stage && members.length)
      .map((room) => roomInfo(context.server, room, false)),
  };
});

/** Adds the player to a room. Without an attempt he can only assist, in a stage that he has already won. */
on('ProtoOrganize_OrganizeJoinRoomReq', ({ uid: roomUid, password }, context) => {
  const { server, player } = context;
  const room = roomsOf(server)[roomUid];
  need(room, Text.TEAM_IS_GONE);
  need(room.members.length < ROOM_PLACES, Text.TEAM_IS_FULL);
  need(!roomWith(context), Text.IN_ANOTHER_TEAM);
  needStage(context, room.pass);
  need(room.password === password, Text.WRONG_PASSWORD);
  const assists = attemptsLeft(context, ASSAULT) <= 0;
  const canAssist = room.pass <= jointAssaultOf(player).passed && assistsLeft(context) > 0;
  need(!assists || canAssist, Text.NO_ATTEMPT_LEFT);
  room.members.push(newMember(player.uid, server.now, assists));
  sendRoom(server, room, player);
  return { info: roomInfo(server, room) };
});

on('ProtoOrganize_OrganizeQuitRoomReq', (_request, context) => {
  const room = roomWith(context);
  if (room) removeMember(context.server, room, context.player.uid, context.player);
});

/** Returns the room that the player leads. Refuses if he leads none. */
function needOwnRoom(context: Context): Room {
  const room = roomWith(context);
  need(room, Text.TEAM_IS_GONE);
  const isLeader = room.members[0].uid === context.player.uid;
  need(isLeader);
  return room;
}

on('ProtoOrganize_OrganizeKickReq', ({ kickUid }, context) => {
  const { server, player } = context;
  const room = needOwnRoom(context);
  const member = room.members.find(({ uid }) => uid === Number(kickUid));
  need(member && member.uid !== player.uid && !hasWon(server, room, member));
  removeMember(server, room, member.uid);
  const removedPlayer = isComputerPlayer(member.uid) ? null : server.playerByUid(member.uid);
  if (removedPlayer) changePlayer(server, removedPlayer, sendMainInfo);
});

on('ProtoOrganize_OrganizeModifyPasswordReq', ({ password }, context) => {
  need(PASSWORD.test(password));
  const room = needOwnRoom(context);
  room.password = password;
  sendRoom(context.server, room, context.player);
  return { password };
});

const CHAT_LINKS = { [TO_WORLD]: 12, [TO_LEGION]: 70 };
const SECONDS_BETWEEN_INVITATIONS = 60;

/** Invites all players or the player's legion to his room, by a chat message. */
on('ProtoOrganize_OrganizeRecruitReq', ({ type: audience }, context) => {
  const { player, now } = context;
  const room = roomWith(context);
  const { invitedAt } = jointAssaultOf(player);
  need(room && (audience === TO_WORLD || audience === TO_LEGION) && (invitedAt[audience] ?? 0) <= now);
  const legion = legionOf(context);
  need(audience === TO_WORLD || legion, Text.JOIN_LEGION_FIRST);
  invitedAt[audience] = Math.floor(now) + SECONDS_BETWEEN_INVITATIONS;
  const value = [room.uid, room.pass];
  const params = [profileOf(player).name];
  if (audience === TO_WORLD) invitePlayers(context, CHAT_LINKS[audience], value.join(':'), params);
  else inviteLegion(context, legion!, CHAT_LINKS[audience], value, params);
  sendMainInfo(context);
});

/** Lets a computer player join, unless the room is full or has a password. */
on('ProtoOrganize_OrganizeSearchAssistPlayerReq', (_request, context) => {
  const { server } = context;
  const room = roomWith(context);
  if (!room) return {};
  const canBeJoined = room.members.length < ROOM_PLACES && !room.password;
  const isFree = (computerPlayer: Player) =>
    canHelp(computerPlayer, room.pass) && !roomWith({ server, player: computerPlayer });
  const helper = canBeJoined ? findComputerPlayer(server, Math.random, isFree) : null;
  if (helper) {
    room.members.push(newMember(helper.uid, server.now, true));
    sendRoom(server, room, context.player);
  }
  return { info: roomInfo(server, room) };
});
