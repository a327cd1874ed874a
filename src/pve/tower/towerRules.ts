import { splitList, splitPlaces } from '../../core/splitList';

/** Layers of the tower and who can attack whom; the game server keeps these rules too. */

/** Teams outside the tower, below its lowest layer. */
export const RESERVE = 0;
export const TEAMS = 5;
const MOST_PLACES = 5;

type Place = 1 | 2 | 3 | 4 | 5;
type LayerRow = Record<`instanceid${Place}` | `hero${Place}`, string> & { id: number };

const places = (row: LayerRow | undefined) =>
  Array.from({ length: MOST_PLACES }, (_, i) => (i + 1) as Place).filter((place) => row?.[`instanceid${place}`]);
export const placesOf = (row: LayerRow | undefined): number => places(row).length;

export interface Defender {
  name: string;
  /** The hero who leads him, by template id. */
  icon: number;
  condition: string;
  instanceId: number;
}

/** Who stands in a place that no player holds. */
export function defenderOf(row: LayerRow | undefined, place: number): Defender | null {
  if (!places(row).includes(place as Place)) return null;
  const [condition, instanceId] = splitPlaces(row![`instanceid${place as Place}`]);
  const [name, icon] = splitPlaces(row![`hero${place as Place}`]);
  return { name, icon: Number(icon), condition, instanceId: Number(instanceId) };
}

/** As client and server know it. */
interface Team {
  playerUid?: unknown;
  index?: unknown;
  heroStr?: unknown;
}

/** How a battle names whom the player has seen in a place: a lord's team, or 0 for who belongs there. */
export const nameOf = (seen: Team | Defender | null | undefined): string =>
  seen && 'playerUid' in seen ? [seen.playerUid, seen.index, seen.heroStr].join() : '0';

export interface Line {
  line: number;
  from: number;
  to: number;
}

/** Ways up from a layer with `own` places to the one above with `above` of them: straight, or to both neighbours where it is narrower. */
export function linesUp(own: number, above: number): Line[] {
  if (!above) return [];
  if (own === above) return Array.from({ length: own }, (_, i) => ({ line: i + 1, from: i + 1, to: i + 1 }));
  return Array.from({ length: 2 * above }, (_, i) => ({
    line: i + 1,
    from: Math.floor((i + 1) / 2) + 1,
    to: Math.floor(i / 2) + 1,
  }));
}

/** "level_condition,…": what opens each of the player's teams, and the sign that it carries. */
export const teamRules = (setting: string): { level: number; condition: string }[] =>
  splitList(setting).map((entry) => {
    const [level, condition] = entry.split('_');
    return { level: Number(level), condition };
  });

export interface Resonance {
  type: string;
  num: number;
}

/** How often each sign stands in a layer, the most frequent first. */
export function resonanceOf(conditions: readonly string[]): Resonance[] {
  const counts = new Map<string, number>();
  for (const type of conditions) counts.set(type, (counts.get(type) ?? 0) + 1);
  return [...counts].map(([type, num]) => ({ type, num })).sort((a, b) => b.num - a.num);
}
