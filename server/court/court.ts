import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { portraitOf } from '../player/frames';
import type { Change } from '../core/freshChange';
import type { GameServer } from '../core/GameServer';
import { everyLegion, leaderOf, legionByUid, legionPowers, membershipOf } from '../legion/legions';
import { nextFounders } from '../lords/founders';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { officeOf } from '../cities/seats';
import type { Seen } from '../core/Slices';
import { row } from '../core/tables';
import { translate } from '../core/translation';

export const KING = 1;
const KEPT = 100;

/** With its latest change. */
interface Post extends Change {
  /** Who holds it, 0 for nobody. */
  uid: number;
}

/** What the court knows of one who serves it. */
export interface Grace {
  /** Respects that he has paid, and favours that he has had. */
  respects: number;
  favours: number;
  /** The day of the latest favour. */
  day: number;
  /** When he wrote, in milliseconds, and what. */
  begTime: number;
  text: string;
}

interface Court {
  legion: number;
  posts: Record<string, Post>;
  isActive: boolean;
  respects: number;
  graces: Record<string, Grace>;
  /** What the throne has granted on its latest day of favours, whoever sat on it. Older worlds don't have it. */
  favours?: { day: number; count: number };
  /** Lines of the court's log, the newest last. */
  log: string[];
  kings: { uid: number; legion: number; time: number }[];
}

const none = (): Court => ({
  legion: 0,
  posts: {},
  isActive: false,
  respects: 0,
  graces: {},
  log: [],
  kings: [],
});
/** To change it; `readCourt` is for whoever only reads. */
export const courtOf = (server: GameServer): Court => server.world.slice('court', none);
export const readCourt = (server: GameServer): Seen<Court> => server.world.look('court', none);

export const postOf = (server: GameServer, uid: number): number =>
  Number(Object.entries(courtOf(server).posts).find(([, post]) => post.uid === uid)?.[0] ?? 0);

export const graceOf = (server: GameServer, uid: number): Grace =>
  (courtOf(server).graces[uid] ??= { respects: 0, favours: 0, day: 0, begTime: 0, text: '' });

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

/** "601749:time:legion:name:title": a line that everybody at the court can read. */
export function note(server: GameServer, text: number, ...values: (string | number)[]): string {
  const line = [text, Math.floor(server.now), ...values].join(':');
  const { log } = courtOf(server);
  log.push(line);
  log.splice(0, log.length - KEPT);
  return line;
}

export const legionName = (server: GameServer, player: Player): string =>
  legionByUid(server, membershipOf(player).legion)?.name ?? translate('no legion');
export const titleOf = (post: number): string => row('MINISTER', post)?.desc ?? '';

const CROWNED = 601751;

/** The legion that has won the last war for the throne rules; before the first one it is the strongest. Answers whether there is a new king. */
export function crownKing(server: GameServer, winner = 0): boolean {
  if (nextFounders(server).length) return false;
  const own = courtOf(server);
  const powers = legionPowers(server);
  const [strongest] = everyLegion(server).sort((a, b) => powers[b.uid] - powers[a.uid]);
  const legion =
    (winner && legionByUid(server, winner)) || (own.legion && legionByUid(server, own.legion)) || strongest;
  if (!legion || (own.legion === legion.uid && own.posts[KING]?.uid === leaderOf(legion))) return false;
  const king = server.playerByUid(leaderOf(legion));
  if (!king) return false;
  if (own.legion !== legion.uid) {
    own.posts = {};
    own.isActive = false;
  }
  own.legion = legion.uid;
  for (const post of Object.values(own.posts)) if (post.uid === king.uid) post.uid = 0;
  own.posts[KING] = { uid: king.uid, at: server.now };
  own.kings = [...own.kings, { uid: king.uid, legion: legion.uid, time: server.now }].slice(-KEPT);
  note(server, CROWNED, legion.name, profileOf(king).name, titleOf(KING));
  return true;
}
