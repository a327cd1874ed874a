import { Text } from '../../src/core/texts';
import { isComputerPlayer } from '../core/uids';
import { isReservedForLeader, Job, SeatKind } from '../../src/legion/postRules';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import type { Change } from '../core/freshChange';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { POWER_RANKING } from '../core/Standings';
import { existingRow, row, type Row } from '../core/tables';

// Legions as they are saved: their members, posts and rights. Other files add what legions do.

export interface Member {
  job: Job;
  kind: SeatKind;
  /** Number of the member's seat among those of the same post and kind, from 1; 0 if he has no post. */
  site: number;
  /** The last change of the member's post. */
  changed?: Change;
  joined: number;
  /** When the member was last online, in server seconds. */
  seen: number;
  /** Merit that the member has earned in this legion. */
  contribution: number;
}

/** Conditions for joining a legion. */
interface Entry {
  level: number;
  power: number;
  approval: boolean;
  changed?: Change;
}

export interface Legion {
  uid: number;
  name: string;
  /** Three letters on the flag. */
  tag: string;
  /** The flag as "background:sign:colour". */
  flag: string;
  notice: string;
  level: number;
  exp: number;
  founded: number;
  members: Record<string, Member>;
  /** Conditions that a player who leads the legion has set. `legionEntry` returns the ones that apply. */
  entry: Entry;
  /** When each player applied, by uid. */
  applicants: Record<string, number>;
  /** Reputation that the legion's cities give it; 0 for none. */
  fame: number;
}

const FIRST_UID = 2;

interface Registry {
  next: number;
  /** Uids of all legions. Each legion is saved by itself, because members join and leave all the time. */
  uids: Record<string, true>;
  /** The legions themselves. Only worlds saved by older versions have this field. */
  all?: Record<string, Legion>;
}

/** The list of all legions. Worlds saved by older versions have the legions themselves in it: saves each one apart. */
export function registryOf(server: GameServer): Registry {
  const registry = server.world.slice('legions', (): Registry => ({ next: FIRST_UID, uids: {} }));
  const { all: legionsOfOldWorld } = registry;
  if (legionsOfOldWorld) {
    for (const legion of Object.values(legionsOfOldWorld)) Object.assign(storedLegion(server, legion.uid), legion);
    registry.uids = Object.fromEntries(Object.keys(legionsOfOldWorld).map((uid) => [uid, true]));
    delete registry.all;
  }
  return registry;
}

/** The legion's saved data; empty for a uid that no legion has. */
export const storedLegion = (server: GameServer, uid: number): Legion =>
  ofLegion(server, uid, 'itself', () => ({}) as Legion);

/** State of one feature for a legion, saved with the world. */
export function ofLegion<T extends object>(server: GameServer, uid: number, name: string, make: () => T): T {
  return server.world.slice(`legion ${uid} ${name}`, make);
}

/** Counters of a legion that start again each day. */
export function legionDaily(server: GameServer, uid: number): Record<string, number> {
  const daily = ofLegion(server, uid, 'daily', () => ({ day: 0, counts: {} as Record<string, number> }));
  const today = gameDay(server.now);
  if (daily.day < today) {
    daily.day = today;
    daily.counts = {};
  }
  return daily.counts;
}

export function legionByUid(server: GameServer, uid: number): Legion | null {
  return registryOf(server).uids[uid] ? storedLegion(server, uid) : null;
}

export function everyLegion(server: GameServer): Legion[] {
  return Object.keys(registryOf(server).uids).map((uid) => storedLegion(server, Number(uid)));
}

// A player's legion and his rights in it

interface Membership {
  /** Uid of the legion; 0 for none. */
  legion: number;
  /** Uid of the legion whose welcome message the player has read. */
  welcomed: number;
  /** How often the player has left a legion. */
  left: number;
  /** When the player may join a legion again, in server seconds. */
  freeAt: number;
}

export const noMembership = (): Membership => ({ legion: 0, welcomed: 0, left: 0, freeAt: 0 });

export const membershipOf = (player: Player): Membership => player.slice('legion', noMembership);

type Place = Pick<Context, 'server' | 'player'>;

export function legionOf({ server, player }: Place): Legion | null {
  return legionByUid(server, player.look('legion', noMembership).legion);
}

/** The player's legion. Refuses players who have none, or whose post does not give them the right. */
export function needLegion(place: Place, right?: Right): Legion {
  const legion = legionOf(place);
  need(legion, Text.NO_LEGION);
  need(!right || hasRight(legion, place.player, right), Text.POST_FORBIDS);
  return legion;
}

/** The rights of a post are columns of `FACTION_JOB`. */
export type Right = Exclude<keyof Row<'FACTION_JOB'>, 'id' | 'name' | 'power' | 'desc'>;

/** Whether the member's post gives him the right. A computer player who leads the legion keeps some for himself. */
export function hasRight(legion: Legion, player: Player, right: Right): boolean {
  const post = row('FACTION_JOB', legion.members[player.uid]?.job);
  return post?.[right] === 1 && !isReservedForLeader(isComputerPlayer(leaderOf(legion)), right);
}

// Members and entry

export const levelRow = ({ level }: Legion): Row<'FACTION_LV'> => existingRow('FACTION_LV', level);

export const isLegionFull = (legion: Legion): boolean => Object.keys(legion.members).length >= levelRow(legion).max;

/** Post and seat of a legion's leader. */
export const LEADERSHIP: Pick<Member, 'job' | 'kind' | 'site'> = { job: Job.LEADER, kind: 0, site: 1 };

/** The uid of the leader. In worlds saved by older versions he may be missing: then a member takes his place. */
export function leaderOf({ members }: Legion): number {
  const leader = Object.keys(members).find((uid) => members[uid].job === Job.LEADER);
  return Number(leader ?? appointLeader(members));
}

/** Makes the member with the highest post the leader. Returns his uid. */
function appointLeader(members: Legion['members']): string {
  const [successor] = Object.keys(members).sort(
    // The higher a post, the lower is its number.
    (a, b) => members[a].job - members[b].job || members[b].contribution - members[a].contribution,
  );
  Object.assign(members[successor], LEADERSHIP);
  return successor;
}

/**
 * The conditions for joining that apply. A legion that a computer player leads has fixed ones: those that a player has
 * left behind could close it forever.
 */
export function legionEntry(legion: Legion): Entry {
  if (!isComputerPlayer(leaderOf(legion))) return legion.entry;
  const index = legion.uid - FIRST_UID;
  // Every fourth legion accepts players of any level. In every third one the leader decides on applications.
  return { level: (index % 4) * 3, power: 0, approval: index % 3 === 1 };
}

// Power

export const cachedPowers = new WeakMap<GameServer, { time: number; powers: Record<string, number> }>();

/** Seconds for which `legionPowers` keeps its result before it computes a new one. */
const SECONDS_OF_POWERS = 10;

/** The total power of each legion's members, by the legion's uid. Up to `SECONDS_OF_POWERS` old. */
export function legionPowers(server: GameServer): Record<string, number> {
  const cached = cachedPowers.get(server);
  // `Math.abs` also renews the powers after the clock was set back.
  if (cached && Math.abs(server.now - cached.time) < SECONDS_OF_POWERS) return cached.powers;
  const legions = everyLegion(server);
  const allMembers = legions.flatMap(({ members }) => Object.keys(members).map(Number));
  const rankedPlayers = server.standings.among(POWER_RANKING, allMembers);
  const powerOfMember = (uid: string) => rankedPlayers.get(Number(uid))?.score[0] ?? 0;
  const powerOfLegion = ({ members }: Legion) =>
    Object.keys(members).reduce((total, uid) => total + powerOfMember(uid), 0);
  const powers = Object.fromEntries(legions.map((legion) => [legion.uid, powerOfLegion(legion)]));
  cachedPowers.set(server, { time: server.now, powers });
  return powers;
}
