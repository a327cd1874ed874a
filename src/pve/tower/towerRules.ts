import { splitList, splitPlaces } from '../../core/splitList';

/** Rules of the tower, shared with the game server: its layers, and who can attack whom. */

/** Layer number of teams outside the tower, below its lowest layer. */
export const RESERVE = 0;
export const TEAMS = 5;
const MOST_PLACES = 5;

type Place = 1 | 2 | 3 | 4 | 5;
type LayerRow = Record<`instanceid${Place}` | `hero${Place}`, string> & { id: number };

const places = (row: LayerRow | undefined) =>
  Array.from({ length: MOST_PLACES }, (_, i) => (i + 1) as Place).filter((place) => row?.[`instanceid${place}`]);
/** Number of positions in a layer. */
export const placesOf = (row: LayerRow | undefined): number => places(row).length;

export interface Defender {
  name: string;
  /** Id of the hero who is shown. */
  icon: number;
  condition: string;
  instanceId: number;
}

/**
 * The tower's own team at a position that no player holds. The table describes it by "condition,instance id" and
 * "name,hero id".
 */
export function defenderOf(row: LayerRow | undefined, place: number): Defender | null {
  if (!places(row).includes(place as Place)) return null;
  const [condition, instanceId] = splitPlaces(row![`instanceid${place as Place}`]);
  const [name, icon] = splitPlaces(row![`hero${place as Place}`]);
  return { name, icon: Number(icon), condition, instanceId: Number(instanceId) };
}

/** The fields of a team that client and server have in common. */
interface Team {
  playerUid?: unknown;
  index?: unknown;
  heroStr?: unknown;
}

/**
 * Names the team that the player has seen at a position, so that the server can refuse the attack if another one is
 * there now. "0" is the tower's own defender.
 */
export const occupantKey = (seen: Team | Defender | null | undefined): string =>
  seen && 'playerUid' in seen ? [seen.playerUid, seen.index, seen.heroStr].join() : '0';

export interface Line {
  line: number;
  from: number;
  to: number;
}

/**
 * Lines from the positions of a layer to those above, along which teams can attack. With the same number of positions
 * in both layers, each line goes straight up. Otherwise two lines lead to each position above: from the position with
 * the same number and from the next one. With 3 positions below 2, the lines are 1–1, 2–1, 2–2 and 3–2.
 */
export function linesUp(positions: number, positionsAbove: number): Line[] {
  if (!positionsAbove) return [];
  if (positions === positionsAbove)
    return Array.from({ length: positions }, (_, i) => ({ line: i + 1, from: i + 1, to: i + 1 }));
  return Array.from({ length: 2 * positionsAbove }, (_, i) => {
    const to = Math.floor(i / 2) + 1;
    const isFromNext = i % 2 === 1;
    return { line: i + 1, from: isFromNext ? to + 1 : to, to };
  });
}

/** Reads "level_condition,…": the player level that unlocks each team, and the condition that its heroes must meet. */
export const teamRules = (setting: string): { level: number; condition: string }[] =>
  splitList(setting).map((entry) => {
    const [level, condition] = entry.split('_');
    return { level: Number(level), condition };
  });

export interface Resonance {
  type: string;
  num: number;
}

/** Counts the teams of a layer by their condition. The most frequent condition comes first. */
export function resonanceOf(conditions: readonly string[]): Resonance[] {
  const counts = new Map<string, number>();
  for (const type of conditions) counts.set(type, (counts.get(type) ?? 0) + 1);
  return [...counts].map(([type, num]) => ({ type, num })).sort((a, b) => b.num - a.num);
}
