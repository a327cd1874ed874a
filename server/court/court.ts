import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { portraitOf } from '../player/frames';
import type { Change } from '../core/freshChange';
import type { GameServer } from '../core/GameServer';
import { legionByUid, membershipOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { officeOf } from '../cities/seats';
import type { DeepReadonly } from '../core/Slices';
import { row } from '../core/tables';
import { translate } from '../core/translation';

// The court: the king, who leads the ruling legion, and the players to whom he has given posts. `crownKing` makes a new
// king.

export const MOST_ENTRIES = 100;

/** A post at the court. `at` is the time of its latest change, and `by` the uid of the player who made it. */
interface Post extends Change {
  /** Uid of the holder; 0 for none. */
  uid: number;
}

/** What a player has done for the king, and received from him. */
export interface Grace {
  /** Number of respects that the player has paid, and of favours that he has received. */
  respects: number;
  favours: number;
  /** Game day of the latest favour. */
  day: number;
  /** The player's latest message to the king, and when he wrote it, in milliseconds. */
  begTime: number;
  text: string;
}

interface Court {
  /** Uid of the ruling legion. */
  legion: number;
  posts: Record<string, Post>;
  /** Whether the powers of the posts are in force. */
  isActive: boolean;
  respects: number;
  graces: Record<string, Grace>;
  /** The latest day on which a king granted favours, and their number on that day. Missing in older worlds. */
  favours?: { day: number; count: number };
  /** Lines of the court's log, the newest last. */
  log: string[];
  kings: { uid: number; legion: number; time: number }[];
}

const emptyCourt = (): Court => ({
  legion: 0,
  posts: {},
  isActive: false,
  respects: 0,
  graces: {},
  log: [],
  kings: [],
});
/** Returns the court for changes. `readCourt` is for reading: the server then does not save the court. */
export const courtOf = (server: GameServer): Court => server.world.slice('court', emptyCourt);
export const readCourt = (server: GameServer): DeepReadonly<Court> => server.world.look('court', emptyCourt);

export const postOf = (server: GameServer, uid: number): number =>
  Number(Object.entries(courtOf(server).posts).find(([, post]) => post.uid === uid)?.[0] ?? 0);

export const graceOf = (server: GameServer, uid: number): Grace =>
  (courtOf(server).graces[uid] ??= { respects: 0, favours: 0, day: 0, begTime: 0, text: '' });

/** A post at the court and its holder, as the client shows them. `id` is the post's row in `MINISTER`. */
export function postRecord(server: GameServer, id: number) {
  const { uid = 0, at = 0 } = courtOf(server).posts[id] ?? {};
  const holder = uid ? server.playerByUid(uid) : null;
  if (!holder) return { id, lastOperTime: Math.floor(at), playerUid: 0 };
  return {
    id,
    lastOperTime: Math.floor(at),
    playerUid: uid,
    playerName: profileOf(holder).name,
    playerHeadInfo: portraitOf(holder, server.now),
    factionId: membershipOf(holder).legion,
    playerLevel: attributesOf(holder)[LEVEL],
    power: attributesOf(holder)[POWER],
    posLv: officeOf(holder).rank,
  };
}

/** Adds a line to the log that all players can read, such as "601749:time:legion:name:title". */
export function addLogLine(server: GameServer, text: number, ...values: (string | number)[]): string {
  const line = [text, Math.floor(server.now), ...values].join(':');
  const { log } = courtOf(server);
  log.push(line);
  log.splice(0, log.length - MOST_ENTRIES);
  return line;
}

export const legionName = (server: GameServer, player: Player): string =>
  legionByUid(server, membershipOf(player).legion)?.name ?? translate('no legion');
export const titleOf = (post: number): string => row('MINISTER', post)?.desc ?? '';
