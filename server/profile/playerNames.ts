import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { nameOf } from '../lords/names';

export const WRONG_SIGNS = 105208;

/** Signs that nobody sees, or that turn the others round. */
const UNSEEN = /[\p{C}\p{Z}\p{Default_Ignorable_Code_Point}\u2800]/u;

/** Letters of another alphabet among Latin ones pass for those. */
const MIXED =
  /\p{Script=Latin}.*[\p{Script=Cyrillic}\p{Script=Greek}]|[\p{Script=Cyrillic}\p{Script=Greek}].*\p{Script=Latin}/u;

export const isMisleading = (name: string): boolean => UNSEEN.test(name) || MIXED.test(name);

/** Names that look the same are the same. */
export const keyOf = (name: string): string =>
  name.normalize('NFKC').replace(new RegExp(UNSEEN, 'gu'), '').toUpperCase().toLowerCase();

const lordNames = new Map<number, Set<string>>();

/** Those of the world's own lords. */
function namesOfLords(lords: number): Set<string> {
  let names = lordNames.get(lords);
  if (!names) lordNames.set(lords, (names = new Set(Array.from({ length: lords }, (_, i) => keyOf(nameOf(i))))));
  return names;
}

type World = Pick<GameServer, 'world' | 'lords'>;
const takenNames = ({ world }: World) => world.slice<Record<string, number>>('names', () => ({}));

export function isTaken(server: World, name: string, { uid }: Player): boolean {
  const key = keyOf(name);
  const names = takenNames(server);
  return namesOfLords(server.lords).has(key) || (Object.hasOwn(names, key) && names[key] !== uid);
}

/** The name is his from now on, and his last one free. */
export function takeName(server: World, name: string, { uid }: Player): void {
  const names = takenNames(server);
  for (const [other, owner] of Object.entries(names)) if (owner === uid) delete names[other];
  names[keyOf(name)] = uid;
}
