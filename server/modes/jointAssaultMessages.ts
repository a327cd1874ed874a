import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { existingPlayer, type Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { table } from '../core/tables';
import { isComputerPlayer } from '../core/uids';
import type { DeepReadonly } from '../core/Slices';
import { LEVEL, POWER, attributesOf } from '../player/attributes';
import { portraitOf } from '../player/frames';
import { profileOf } from '../player/profile';
import { attemptsLeft } from './attempts';
import {
  ASSAULT,
  type Member,
  type Room,
  TO_LEGION,
  TO_WORLD,
  assistsLeft,
  chiefOf,
  hasWon,
  jointAssaultOf,
  roomWith,
  roomsOf,
} from './jointAssaultRooms';

// What clients receive of joint assaults: their rooms with all members, and the player's own progress.

// Rooms

/** Removes a member from his room. The room closes when only computer players are left. */
export function removeMember(
  server: GameServer,
  { uid: roomUid }: DeepReadonly<Room>,
  memberUid: number,
  requester?: Player,
): void {
  // The room in the argument may come from `lookAtRooms`, which must not be changed.
  const room = roomsOf(server)[roomUid];
  room.members = room.members.filter(({ uid }) => uid !== memberUid);
  if (room.members.some(({ uid }) => !isComputerPlayer(uid))) sendRoom(server, room, requester);
  else delete roomsOf(server)[roomUid];
}

/** Sends the room to its members. `requester` is left out, because he gets it in the reply to his request. */
export function sendRoom(server: GameServer, room: DeepReadonly<Room>, requester?: Player): void {
  const info = roomInfo(server, room);
  roomsOf(server)[room.uid].told = info.otherInfos.join();
  for (const { uid } of room.members) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (player && player !== requester)
      changePlayer(server, player, (context) => context.push('ProtoOrganize_OrganizeGetInfoReq', { info }));
  }
}

export const sendMainInfo = (context: Context) =>
  context.push('ProtoOrganize_OrganizeGetMainInfoReq', mainInfo(context));

/** The player's progress in the joint assaults, his attempts and his room, for the client. */
export function mainInfo(context: Context) {
  const { player, server } = context;
  const { passed, invitedAt } = jointAssaultOf(player);
  const room = roomWith(context);
  const stages = [...table('FB_TEAM_WORD').keys()];
  return {
    id: passed,
    uid: room?.uid ?? 0,
    wordTime: invitedAt[TO_WORLD] ?? 0,
    factionTime: invitedAt[TO_LEGION] ?? 0,
    npcData: Object.fromEntries(stages.map((stage) => [stage, String(chiefOf(Number(stage)))])),
    surplusCount: attemptsLeft(context, ASSAULT),
    surplusAssistCount: assistsLeft(context),
    info: room && roomInfo(server, room),
  };
}

const HIDDEN_PASSWORD = '*';

export const roomInfo = (server: GameServer, room: DeepReadonly<Room>, isInside = true) => ({
  uid: room.uid,
  instId: room.pass,
  password: isInside ? room.password : room.password && HIDDEN_PASSWORD,
  otherInfos: room.members.map((member) => memberText(server, room, member)),
});

/** Writes a member for the client as "uid,portrait,name,power,has won,level,assists". */
export function memberText(server: GameServer, room: DeepReadonly<Room>, member: DeepReadonly<Member>): string {
  const player = existingPlayer(server, member.uid);
  const { [POWER]: power, [LEVEL]: level } = attributesOf(player);
  return [
    member.uid,
    portraitOf(player, server.now),
    profileOf(player).name,
    power,
    Number(hasWon(server, room, member)),
    level,
    Number(member.assists),
  ].join(',');
}
