import type { GameServer } from '../core/GameServer';
import { existingPlayer, type Player } from '../core/Player';
import { nameOf } from '../lords/names';
import { profileOf } from '../player/profile';

// Names of players: none may be misleading, the same as that of another player, or look the same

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

/** The names of the computer players in the forms for comparison, by the number of these players. */
const namesOfComputerPlayers = new Map<number, Set<string>>();

type World = Pick<GameServer, 'world' | 'computerPlayers' | 'playerByUid'>;
const none = (): Record<string, number> => ({});

/** The key of a name with "l" for "i": a capital "I" looks like a small "l", but its key has a small "i". */
const withoutI = (key: string): string => key.replaceAll('i', 'l');

/** Whether another player already has this name, or one that looks the same, such as "Bill" and "BiII". */
export function isTaken(server: World, name: string, { uid }: Player): boolean {
  const { world, computerPlayers } = server;
  let takenNames = namesOfComputerPlayers.get(computerPlayers);
  if (!takenNames) {
    const all = Array.from({ length: computerPlayers }, (_, i) => nameOf(i));
    namesOfComputerPlayers.set(
      computerPlayers,
      (takenNames = new Set(all.flatMap((one) => [keyOf(one), lookOf(one)]))),
    );
  }
  if (takenNames.has(keyOf(name)) || takenNames.has(lookOf(name))) return true;
  // Loading all players takes long, so load only those whose saved key is similar.
  const wantedKey = withoutI(keyOf(name));
  return Object.entries(world.look('names', none)).some(
    ([key, owner]) =>
      withoutI(key) === wantedKey && owner !== uid && isSameName(profileOf(existingPlayer(server, owner)).name, name),
  );
}

/** Reserves a name for the player and releases his last one. */
export function takeName({ world }: World, name: string, { uid }: Player): void {
  const names = world.slice('names', none);
  for (const [other, owner] of Object.entries(names)) if (owner === uid) delete names[other];
  names[keyOf(name)] = uid;
}
