import { splitList } from '../../core/splitList';
import type { TableRows } from '../../core/TableRows';

/** The treasure hunt, whose maps are crossed row by row; the game server keeps these rules too. */

export enum CellKind {
  GROUND,
  ENEMY,
  CHEST,
  BUFF,
  SHOP,
}

export interface Cell {
  picture: string;
  kind: CellKind;
  /** The band of enemies, or the buff. */
  parameter: number;
}

type MapRow = TableRows['FB_DRUM_MAP'];

export const TEAMS = 3;
/** The run ended before the stage was explored. */
export const ENDED_SHORT = 9999;

/** Floors count from the one in front of the entrance. */
export const mapRowId = (stage: number, floor: number): number => 1000 * stage + floor;

/** "picture:kind:parameter"; nothing where there is no ground. */
export function cellAt(row: MapRow | undefined, column: number): Cell | null {
  const text = row?.[`col${column}` as 'col1'] ?? '';
  if (!text) return null;
  const [picture, kind, parameter] = text.split(':');
  return { picture, kind: Number(kind), parameter: Number(parameter) || 0 };
}

/** From its column the party enters the next row straight ahead or one to the side. */
export const canReach = (from: number, to: number): boolean => Math.abs(from - to) <= 1;

/** A hero with his soldiers; health per ten thousand. */
export interface HuntUnit {
  id: number;
  hp: number;
  troop: number;
  troopHp: number;
}

/** "hero,health,troop,health;…" */
export const unitsText = (units: readonly HuntUnit[]): string =>
  units.map(({ id, hp, troop, troopHp }) => [id, hp, troop, troopHp].join()).join(';');

export const readUnits = (text: string): HuntUnit[] =>
  splitList(text, ';').map((unit) => {
    const [id, hp, troop, troopHp] = unit.split(',').map(Number);
    return { id, hp, troop, troopHp };
  });

/** What is left of a hero and his soldiers together. */
export const healthOf = ({ hp, troop, troopHp }: HuntUnit): number => (troop > 0 ? (hp + troopHp) / 2 : hp);

/** What is left of a whole team: soldiers count as much as heroes. */
export function teamHealth(units: readonly HuntUnit[]): number {
  const all = units.flatMap(({ hp, troop, troopHp }) => (troop > 0 ? [hp, troopHp] : [hp]));
  return all.length ? all.reduce((sum, hp) => sum + hp, 0) / all.length : 0;
}
