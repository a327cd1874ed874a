import { type Point, type Rect, TREASURE_MAP } from './grid';
import type { MapTile } from './tilePictures';

/** What the model asks of the field map on the screen. */
export interface TiledResInt {
  /** The variant: 0 the treasure map, 1 to 4 those of the king war. */
  MapType: number;
  /** The cells in view. */
  readonly CurrScreenRect: Rect;
  /** The next move of the map takes the mark away. */
  MoveOffSeleteItem: boolean;
  /** The march that the view follows. */
  MarchingFollowTeam: { readonly HeroUIdsStr: string } | null;
  /** Elements have changed. */
  MapResUpData(): void;
  /** A march has changed or is gone. */
  MapMarchingUpData(heroUids: string): void;
  /** Makes what shows the marches, a few a frame. */
  createMatching(): void;
  MapMarchingJump(heroUids: string): void;
  MapJumpToPixelPoint(x: number, y: number, tween?: boolean): void;
  ShowSeleteIlluminate(x: number | 'UpData' | null, y?: number, withArrow?: boolean): void;
  /** What a layer of the map file holds on a cell; the lowest one names its ground. */
  getXYZtoImgID(x: number, y: number, layer?: number): MapTile;
  /** A point of the stage in map pixels. */
  globalToMapLocal(x: number, y: number): Point;
  /** The plots of all servers; only the treasure map has them. */
  readonly OccupiedAreaLayer: { SaveOccupied(lost: number): void; CloseOccupied: (() => void) | null } | null;
  /** The player chooses which of his plots to give up: nothing else is seen. */
  setAbandonOccupied(on: boolean): void;
  /** Draws for developers the way that a team would take. */
  showWay(start: Point, end: Point): void;
  /** What shows the element of a cell. */
  getResNode(x: number, y: number): object | null;
}

interface Finder {
  findPath(start: Point, end: Point): readonly Point[] | null;
}

/** State that all parts of the model read. */
export const field = {
  /** The map on the screen. */
  map: null as TiledResInt | null,
  /** Its size in cells; that of the treasure map while there is none. */
  ...TREASURE_MAP,
  /** A field map was entered since the last reset. */
  isEntered: false,
  /** How far the tutorial has come on the map: 0 gathers, 1 hunts, 2 is done. */
  guide: 2,
};

export const shownVariant = (): number => field.map?.MapType ?? 0;

/** By variant: what finds ways, and the cells on which nothing can stand. Both come with the navigation data. */
export const NavMesh = new Map<number, Finder>();
export const NoMoveNode = new Map<number, ReadonlySet<number>>();

/** The store of a variant, made when it is first asked for. */
export function storeOf<Key, Value>(stores: Map<Key, Value>, key: Key, make: () => Value): Value {
  let store = stores.get(key);
  if (!store) stores.set(key, (store = make()));
  return store;
}
