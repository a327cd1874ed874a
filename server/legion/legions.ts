import { cleanName } from '../../src/core/cleanName';
import { Text } from '../../src/core/texts';
import { isComputerPlayer } from '../core/uids';
import { isLeftToLord, Job, SeatKind } from '../../src/legion/rules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { isSameName } from '../profile/playerNames';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import type { Change } from '../core/freshChange';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { renewWhenChanged } from '../core/renewals';
import { POWER_RANKING } from '../core/Standings';
import { row, type Row } from '../core/tables';

export interface Member {
  job: Job;
  kind: SeatKind;
  /** Which seat of that kind, from 1; 0 is none. */
  site: number;
  /** The latest change of his post. */
  changed?: Change;
  joined: number;
  /** When he was last there. */
  seen: number;
  /** Merit that he has earned here. */
  contribution: number;
}

/** What a legion asks of whoever wants to join. */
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
  /** "background:sign:colour" */
  flag: string;
  notice: string;
  level: number;
  exp: number;
  founded: number;
  members: Record<string, Member>;
  /** As a player who leads it wants it; what holds says `legionEntry`. */
  entry: Entry;
  /** When they applied, by player. */
  applicants: Record<string, number>;
  /** The reputation that its cities give it, 0 for none. Whoever counts cities keeps it. */
  fame: number;
}

/** What a post may allow: the columns of the table of posts. */
export type Right = Exclude<keyof Row<'FACTION_JOB'>, 'id' | 'name' | 'power' | 'desc'>;

type Place = Pick<Context, 'server' | 'player'>;

const FIRST_UID = 2;

interface Register {
  next: number;
  /** Those that there are. Each is saved by itself: somebody comes or goes all the time. */
  uids: Record<string, true>;
  /** Where older worlds keep them. */
  all?: Record<string, Legion>;
}

const itself = (server: GameServer, uid: number): Legion => ofLegion(server, uid, 'itself', () => ({}) as Legion);

function register(server: GameServer): Register {
  const own = server.world.slice('legions', (): Register => ({ next: FIRST_UID, uids: {} }));
  if (own.all) {
    for (const legion of Object.values(own.all)) Object.assign(itself(server, legion.uid), legion);
    own.uids = Object.fromEntries(Object.keys(own.all).map((uid) => [uid, true]));
    delete own.all;
  }
  return own;
}

interface Membership {
  /** 0 for none. */
  legion: number;
  /** The legion whose welcome he has read. */
  welcomed: number;
  /** How often he has left one, and when another may take him. */
  left: number;
  freeAt: number;
}

const stranger = (): Membership => ({ legion: 0, welcomed: 0, left: 0, freeAt: 0 });

export const membershipOf = (player: Player): Membership => player.slice('legion', stranger);

export function legionByUid(server: GameServer, uid: number): Legion | null {
  return register(server).uids[uid] ? itself(server, uid) : null;
}

export function everyLegion(server: GameServer): Legion[] {
  return Object.keys(register(server).uids).map((uid) => itself(server, Number(uid)));
}

/** What a feature keeps for each legion. */
export function ofLegion<T extends object>(server: GameServer, uid: number, name: string, make: () => T): T {
  return server.world.slice(`legion ${uid} ${name}`, make);
}

/** Counts of what a legion may do only so often a day. */
export function legionDaily(server: GameServer, uid: number): Record<string, number> {
  const own = ofLegion(server, uid, 'daily', () => ({ day: 0, counts: {} as Record<string, number> }));
  const day = gameDay(server.now);
  if (own.day < day) {
    own.day = day;
    own.counts = {};
  }
  return own.counts;
}

export function legionOf({ server, player }: Place): Legion | null {
  return legionByUid(server, player.look('legion', stranger).legion);
}

export function hasRight(legion: Legion, player: Player, right: Right): boolean {
  return (
    row('FACTION_JOB', legion.members[player.uid]?.job)?.[right] === 1 &&
    !isLeftToLord(isComputerPlayer(leaderOf(legion)), right)
  );
}

/** The player's legion. Refuses those who have none, and those whose post does not allow what they want. */
export function needLegion(place: Place, right?: Right): Legion {
  const legion = legionOf(place);
  need(legion, Text.NO_LEGION);
  need(!right || hasRight(legion, place.player, right), Text.POST_FORBIDS);
  return legion;
}

export const levelRow = ({ level }: Legion): Row<'FACTION_LV'> => row('FACTION_LV', level)!;
export const isLegionFull = (legion: Legion): boolean => Object.keys(legion.members).length >= levelRow(legion).max;

/** Each legion has one. Older worlds may have lost him: there the highest post leads. */
export function leaderOf({ members }: Legion): number {
  const all = Object.keys(members);
  const leader = all.find((uid) => members[uid].job === Job.LEADER);
  if (leader) return Number(leader);
  const [next] = all.sort(
    (a, b) => members[a].job - members[b].job || members[b].contribution - members[a].contribution,
  );
  Object.assign(members[next], { job: Job.LEADER, kind: 0, site: 1 });
  return Number(next);
}

/** Lords whom nobody plays set no conditions: their legions differ, but none is closed for ever by what a player has left behind. */
export function legionEntry(legion: Legion): Entry {
  if (!isComputerPlayer(leaderOf(legion))) return legion.entry;
  const index = legion.uid - FIRST_UID;
  return { level: (index % 4) * 3, power: 0, approval: index % 3 === 1 };
}

const powers = new WeakMap<GameServer, { time: number; of: Record<string, number> }>();
const POWERS_LAST = 10;

/** What the members of each legion are worth together. */
export function legionPowers(server: GameServer): Record<string, number> {
  const known = powers.get(server);
  if (known && Math.abs(server.now - known.time) < POWERS_LAST) return known.of;
  const legions = everyLegion(server);
  const lords = server.standings.among(
    POWER_RANKING,
    legions.flatMap(({ members }) => Object.keys(members).map(Number)),
  );
  const sum = ({ members }: Legion) =>
    Object.keys(members).reduce((total, uid) => total + (lords.get(Number(uid))?.score[0] ?? 0), 0);
  const of = Object.fromEntries(legions.map((legion) => [legion.uid, sum(legion)]));
  powers.set(server, { time: server.now, of });
  return of;
}

interface Founding {
  name: string;
  tag: string;
  flag: string;
}

export function isNameFree(server: GameServer, { name, tag }: Pick<Legion, 'name' | 'tag'>, but = 0): boolean {
  const isKept = legionByUid(server, but)?.name === name;
  return !everyLegion(server).some(
    (one) => one.uid !== but && ((!isKept && isSameName(one.name, name)) || one.tag === tag),
  );
}

export function foundLegion(server: GameServer, leader: Player, { name, tag, flag }: Founding): Legion {
  const own = register(server);
  const uid = own.next++;
  const legion = Object.assign(itself(server, uid), {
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
  own.uids[uid] = true;
  enter(server, legion, leader, Job.LEADER);
  // Nobody has written yet what a new member is asked to read.
  membershipOf(leader).welcomed = uid;
  return legion;
}

interface Watcher {
  entered?(server: GameServer, legion: Legion, player: Player): void;
  left?(server: GameServer, legion: Legion, player: Player): void;
  /** He belongs to another legion than before, or to none. */
  changed?(server: GameServer, player: Player): void;
  /** Nobody is left in it. */
  ended?(server: GameServer, legion: Legion): void;
}
const watchers: Watcher[] = [];

/** For features that keep something for members, or send it home when they leave. */
export function onMembers(watcher: Watcher): void {
  watchers.push(watcher);
}

export function enter(server: GameServer, legion: Legion, player: Player, job = Job.MEMBER): void {
  const now = Math.floor(server.now);
  legion.members[player.uid] = { job, kind: 0, site: 0, joined: now, seen: now, contribution: 0 };
  membershipOf(player).legion = legion.uid;
  powers.delete(server);
  for (const { entered } of watchers) entered?.(server, legion, player);
  for (const { changed } of watchers) changed?.(server, player);
}

export function leaveLegion(server: GameServer, legion: Legion, player: Player): void {
  for (const { left } of watchers) left?.(server, legion, player);
  delete legion.members[player.uid];
  membershipOf(player).legion = 0;
  powers.delete(server);
  endIfEmpty(server, legion);
  for (const { changed } of watchers) changed?.(server, player);
}

function endIfEmpty(server: GameServer, legion: Legion): void {
  if (Object.keys(legion.members).length) return;
  for (const { ended } of watchers) ended?.(server, legion);
  delete register(server).uids[legion.uid];
}

/** In older worlds a lord could stand in the lists of two legions. He belongs to the one that he knows of. */
export function forgetStrangers(server: GameServer, uid: number): void {
  const legion = legionByUid(server, uid);
  if (!legion) return;
  const strangers = Object.keys(legion.members).filter(
    (member) => server.playerByUid(Number(member))?.look('legion', stranger).legion !== uid,
  );
  if (!strangers.length) return;
  for (const member of strangers) delete legion.members[member];
  powers.delete(server);
  endIfEmpty(server, legion);
}

/** Tells every member who is there; what it says may depend on him. */
export function sendToLegion(server: GameServer, legion: Legion, tell: (context: Context) => void): void {
  for (const line of server.everyone) {
    if (!line.player || !legion.members[line.player.uid]) continue;
    const context = new Context(server, line.player);
    tell(context);
    for (const { name, body } of [...context.before, ...context.after]) line.push(name, body);
  }
}

type Info = Init<Messages['ProtoFaction.FactionInfo']>;
type Part = (context: Context, legion: Legion) => Info;
const parts: Part[] = [];

/** Adds what a feature knows to the record that each member has of his legion. */
export function onLegionInfo(part: Part): void {
  parts.push(part);
}

export function legionInfo(context: Context, legion: Legion): Info {
  return Object.assign({}, ...parts.map((part) => part(context, legion)));
}

const greetings: ((context: Context, legion: Legion) => void)[] = [];

/**
 * Runs when a member logs in and when a player has just joined, for what his client must know of the legion; and for
 * those who stay whenever `by` changes (see `renewWhenChanged`).
 */
export function onGreeting(
  tell: (context: Context, legion: Legion) => void,
  by?: (context: Context, legion: Legion) => unknown,
): void {
  greetings.push(tell);
  if (!by) return;
  const ofHis = <T>(context: Context, then: (context: Context, legion: Legion) => T) => {
    const legion = legionOf(context);
    return legion && then(context, legion);
  };
  renewWhenChanged(
    (context) => void ofHis(context, tell),
    (context) => ofHis(context, by),
  );
}

export function greet(context: Context): void {
  const legion = legionOf(context);
  if (legion) for (const tell of greetings) tell(context, legion);
}
