import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { nameOf } from '../lords/names';
import { profileOf } from '../player/profile';

export const WRONG_SIGNS_TEXT = 105208;

/** Invisible characters, and those that change the direction of the text. */
const INVISIBLE = /[\p{C}\p{Z}\p{Default_Ignorable_Code_Point}\u2800]/u;

/** An accent without a letter. */
const LONE_MARK = /(^|[^\p{L}\p{M}\p{N}])\p{M}/u;

/** Alphabets with letters that look alike. A name may use only one of them. */
const ALPHABETS = 'Latin Cyrillic Greek Armenian Cherokee Coptic Lisu Deseret Tifinagh Canadian_Aboriginal'
  .split(' ')
  .map((script) => new RegExp(`\\p{Script=${script}}`, 'u'));

export const isMisleading = (name: string): boolean =>
  INVISIBLE.test(name) || LONE_MARK.test(name) || ALPHABETS.filter((alphabet) => alphabet.test(name)).length > 1;

const keyOf = (name: string): string =>
  name.normalize('NFKC').replace(new RegExp(INVISIBLE, 'gu'), '').toUpperCase().toLowerCase();

/**
 * The name with a capital I and a small l replaced by the same character, since they look alike. No name contains that
 * character.
 */
const lookOf = (name: string): string => keyOf(name.normalize('NFKC').replace(/[Il]/g, '|'));

/** Whether two names are the same or look the same. */
export const isSameName = (one: string, other: string): boolean =>
  keyOf(one) === keyOf(other) || lookOf(one) === lookOf(other);

const lordNames = new Map<number, Set<string>>();

/** The names of the computer players, and their forms for comparison. */
function namesOfLords(lords: number): Set<string> {
  let names = lordNames.get(lords);
  if (!names) {
    const all = Array.from({ length: lords }, (_, i) => nameOf(i));
    lordNames.set(lords, (names = new Set(all.flatMap((name) => [keyOf(name), lookOf(name)]))));
  }
  return names;
}

type World = Pick<GameServer, 'world' | 'lords' | 'playerByUid'>;
const none = (): Record<string, number> => ({});

/** Whether another player already has this name, or one that looks the same, such as "Bill" and "BiII". */
export function isTaken(server: World, name: string, { uid }: Player): boolean {
  if (isNameOfComputerPlayer(server, name)) return true;
  const otherOwners = ownersOfSimilarNames(server, name).filter((owner) => owner !== uid);
  return otherOwners.some((owner) => isSameName(profileOf(server.playerByUid(owner)!).name, name));
}

/** Players whose name may look like this one. Only the saved keys are compared, since loading all players takes long. */
function ownersOfSimilarNames({ world }: World, name: string): number[] {
  const wantedKey = withoutI(keyOf(name));
  const similar = Object.entries(world.look('names', none)).filter(([key]) => withoutI(key) === wantedKey);
  return similar.map(([, owner]) => owner);
}

function isNameOfComputerPlayer({ lords }: World, name: string): boolean {
  const names = namesOfLords(lords);
  return names.has(keyOf(name)) || names.has(lookOf(name));
}

/** The key of a name with "l" for "i": a capital "I" looks like a small "l", but its key has a small "i". */
const withoutI = (key: string): string => key.replaceAll('i', 'l');

/** Reserves a name for the player and releases his last one. */
export function takeName({ world }: World, name: string, { uid }: Player): void {
  const names = world.slice('names', none);
  for (const [other, owner] of Object.entries(names)) if (owner === uid) delete names[other];
  names[keyOf(name)] = uid;
}
