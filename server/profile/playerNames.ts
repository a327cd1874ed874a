import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { nameOf } from '../lords/names';
import { profileOf } from '../player/profile';

export const WRONG_SIGNS = 105208;

/** Signs that nobody sees, or that turn the others round. */
const UNSEEN = /[\p{C}\p{Z}\p{Default_Ignorable_Code_Point}\u2800]/u;

/** An accent that stands on no letter. */
const LONE_MARK = /(^|[^\p{L}\p{M}\p{N}])\p{M}/u;

/** Letters of one of these alphabets pass for those of another. */
const ALPHABETS = 'Latin Cyrillic Greek Armenian Cherokee Coptic Lisu Deseret Tifinagh Canadian_Aboriginal'
  .split(' ')
  .map((script) => new RegExp(`\\p{Script=${script}}`, 'u'));

export const isMisleading = (name: string): boolean =>
  UNSEEN.test(name) || LONE_MARK.test(name) || ALPHABETS.filter((alphabet) => alphabet.test(name)).length > 1;

const keyOf = (name: string): string =>
  name.normalize('NFKC').replace(new RegExp(UNSEEN, 'gu'), '').toUpperCase().toLowerCase();

/** A capital I looks like a small l; no name holds the sign that stands for both. */
const lookOf = (name: string): string => keyOf(name.normalize('NFKC').replace(/[Il]/g, '|'));

/** Names that look the same are the same. */
export const isSameName = (one: string, other: string): boolean =>
  keyOf(one) === keyOf(other) || lookOf(one) === lookOf(other);

const lordNames = new Map<number, Set<string>>();

/** Those of the world's own lords, and how they look. */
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

export function isTaken(server: World, name: string, { uid }: Player): boolean {
  const lords = namesOfLords(server.lords);
  if (lords.has(keyOf(name)) || lords.has(lookOf(name))) return true;
  // Most names cannot look the same: only the owners of the others are read.
  const shapeOf = (key: string) => key.replaceAll('i', 'l');
  const shape = shapeOf(keyOf(name));
  return Object.entries(server.world.look('names', none)).some(
    ([key, owner]) =>
      owner !== uid && shapeOf(key) === shape && isSameName(profileOf(server.playerByUid(owner)!).name, name),
  );
}

/** The name is his from now on, and his last one free. */
export function takeName({ world }: World, name: string, { uid }: Player): void {
  const names = world.slice('names', none);
  for (const [other, owner] of Object.entries(names)) if (owner === uid) delete names[other];
  names[keyOf(name)] = uid;
}
