import { cleanName } from '../../src/core/cleanName';
import { Job } from '../../src/legion/postRules';
import { isSameName } from '../profile/playerNames';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import {
  type Legion,
  storedLegion,
  registryOf,
  noMembership,
  membershipOf,
  legionByUid,
  everyLegion,
  cachedPowers,
} from './legions';

// Players join and leave legions. Other files can act then (`onMembers`). Without its last member a legion ends.

interface NewLegion {
  name: string;
  tag: string;
  flag: string;
}

/** Creates a legion whose only member is its leader, a player or a computer player. */
export function foundLegion(server: GameServer, leader: Player, { name, tag, flag }: NewLegion): Legion {
  const registry = registryOf(server);
  const uid = registry.next++;
  const legion = Object.assign(storedLegion(server, uid), {
    uid,
    name: cleanName(name),
    tag,
    flag,
    notice: '',
    level: 1,
    exp: 0,
    founded: Math.floor(server.now),
    members: {},
    entry: { level: 0, power: 0, approval: false },
    applicants: {},
    fame: 0,
  });
  registry.uids[uid] = true;
  addMember(server, legion, leader, Job.LEADER);
  // There is no welcome message yet, so the founder does not have to read one.
  membershipOf(leader).welcomed = uid;
  return legion;
}

/** Whether no other legion has this tag or a name that looks the same. `ownUid` is the legion that gets a new name. */
export function isNameFree(server: GameServer, { name, tag }: Pick<Legion, 'name' | 'tag'>, ownUid = 0): boolean {
  // A legion that changes only its tag can keep a name that looks like another one: older versions allowed such names.
  const keepsName = legionByUid(server, ownUid)?.name === name;
  const isTakenBy = (other: Legion) => (!keepsName && isSameName(other.name, name)) || other.tag === tag;
  return !everyLegion(server).some((legion) => legion.uid !== ownUid && isTakenBy(legion));
}

/** Adds a member without a check of the legion's conditions. Sends nothing: `admitMember` also notifies the players. */
export function addMember(server: GameServer, legion: Legion, player: Player, job = Job.MEMBER): void {
  const now = Math.floor(server.now);
  legion.members[player.uid] = { job, kind: 0, site: 0, joined: now, seen: now, contribution: 0 };
  membershipOf(player).legion = legion.uid;
  cachedPowers.delete(server);
  for (const { entered } of membersListeners) entered?.(server, legion, player);
  for (const { changed } of membersListeners) changed?.(server, player);
}

/** Removes a member, who has left or was dismissed. Without its last member the legion ends. */
export function leaveLegion(server: GameServer, legion: Legion, player: Player): void {
  // Called while he is still a member: unclaimed rewards, for example, depend on his post.
  for (const { left } of membersListeners) left?.(server, legion, player);
  delete legion.members[player.uid];
  membershipOf(player).legion = 0;
  cachedPowers.delete(server);
  removeIfEmpty(server, legion);
  for (const { changed } of membersListeners) changed?.(server, player);
}

function removeIfEmpty(server: GameServer, legion: Legion): void {
  if (Object.keys(legion.members).length) return;
  for (const { ended } of membersListeners) ended?.(server, legion);
  delete registryOf(server).uids[legion.uid];
}

/** Removes players from the member list who belong to another legion. Worlds saved by older versions have some. */
export function removeFormerMembers(server: GameServer, uid: number): void {
  const legion = legionByUid(server, uid);
  if (!legion) return;
  const legionOfPlayer = (playerUid: string) =>
    server.playerByUid(Number(playerUid))?.look('legion', noMembership).legion;
  const formerMembers = Object.keys(legion.members).filter((playerUid) => legionOfPlayer(playerUid) !== uid);
  if (!formerMembers.length) return;
  for (const playerUid of formerMembers) delete legion.members[playerUid];
  cachedPowers.delete(server);
  removeIfEmpty(server, legion);
}

interface MembersListener {
  entered?(server: GameServer, legion: Legion, player: Player): void;
  left?(server: GameServer, legion: Legion, player: Player): void;
  /** Runs after the player has joined or left a legion. */
  changed?(server: GameServer, player: Player): void;
  /** Runs when the last member has left the legion, before the legion is removed. */
  ended?(server: GameServer, legion: Legion): void;
}

const membersListeners: MembersListener[] = [];

/** Registers functions that run when players join or leave a legion. */
export function onMembers(listener: MembersListener): void {
  membersListeners.push(listener);
}
