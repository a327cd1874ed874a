import { splitList } from '../../core/splitList';
import type { TableRows } from '../../core/TableRows';
import { columnText } from '../../core/columnText';

/** Rules of the treasure hunt, shared with the game server. */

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
  /** Group of the enemies, or id of the buff. */
  parameter: number;
}

type MapRow = TableRows['FB_DRUM_MAP'];

export const TEAMS = 3;
/** Used instead of the id of the ruins in the result of a run that ended before the ruins were completely explored. */
export const ENDED_SHORT = 9999;

/** Id of a row in the table `FB_DRUM_MAP`. Floor 1 is the first row behind the entrance. */
export const mapRowId = (ruins: number, floor: number): number => 1000 * ruins + floor;

/** Reads a cell from "picture:kind:parameter"; null if there is no cell. */
export function cellAt(row: MapRow | undefined, column: number): Cell | null {
  const text = columnText(row, `col${column}`);
  if (!text) return null;
  const [picture, kind, parameter] = text.split(':');
  return { picture, kind: Number(kind), parameter: Number(parameter) || 0 };
}

/** Whether the player can go from a column to one in the next row: straight ahead or one to the side. */
export const canReach = (from: number, to: number): boolean => Math.abs(from - to) <= 1;

/** A hero with his soldiers. Health is in hundredths of a per cent. */
export interface HuntUnit {
  id: number;
  hp: number;
  troop: number;
  troopHp: number;
}

/** Writes units as "hero,health,troop,health;…". */
export const unitsText = (units: readonly HuntUnit[]): string =>
  units.map(({ id, hp, troop, troopHp }) => [id, hp, troop, troopHp].join()).join(';');

/** Reads the text of `unitsText`. */
export const readUnits = (text: string): HuntUnit[] =>
  splitList(text, ';').map((unit) => {
    const [id, hp, troop, troopHp] = unit.split(',').map(Number);
    return { id, hp, troop, troopHp };
  });

/** Health of a hero and his soldiers together. */
export const healthOf = ({ hp, troop, troopHp }: HuntUnit): number => (troop > 0 ? (hp + troopHp) / 2 : hp);

/** Average health of a team; soldiers count as much as heroes. */
export function teamHealth(units: readonly HuntUnit[]): number {
  const healths = units.flatMap(({ hp, troop, troopHp }) => (troop > 0 ? [hp, troopHp] : [hp]));
  return healths.length ? healths.reduce((sum, hp) => sum + hp, 0) / healths.length : 0;
}
