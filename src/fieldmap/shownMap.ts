import { type Point, type Rect, TREASURE_MAP } from './grid';
import type { MapTile } from './ground/tilePictures';

/** Variant of the treasure map. Variants 1 to 4 are the maps of the king war. */
export const TREASURE_VARIANT = 0;

/** Functions of the displayed field map that the data code needs. */
export interface TiledResInt {
  /** Map variant: 0 is the treasure map, 1 to 4 are maps of the king war. */
  MapType: number;
  /** The cells in view. */
  readonly CurrScreenRect: Rect;
  /** Whether the mark of the selected cell disappears at the next move of the map. */
  MoveOffSeleteItem: boolean;
  /** The march that the view follows. */
  MarchingFollowTeam: { readonly HeroUIdsStr: string } | null;
  /** Draws the elements again after one of them has changed. */
  MapResUpData(): void;
  /** Called when a march has changed or has been removed. */
  MapMarchingUpData(heroUids: string): void;
  /** Draws the routes again after all marches have been received. */
  createMatching(): void;
  /** Scrolls to a march and follows it. */
  MapMarchingJump(heroUids: string): void;
  MapJumpToPixelPoint(x: number, y: number, tween?: boolean): void;
  /** Marks a cell; null removes the mark. 'UpData' updates the mark after the element on the cell has changed. */
  ShowSeleteIlluminate(x: number | 'UpData' | null, y?: number, withArrow?: boolean): void;
  /**
   * The tile of a cell in a layer of the map file. Tiles of layer 0 are not drawn; they only store the kind of ground.
   */
  getXYZtoImgID(x: number, y: number, layer?: number): MapTile;
  /** Converts a point of the stage into map pixels. */
  globalToMapLocal(x: number, y: number): Point;
  /** The layer with the plots of all servers. Only the treasure map has one. */
  readonly OccupiedAreaLayer: { SaveOccupied(endMode: () => void): void } | null;
  /** Hides marches, elements and labels while the player chooses plots to give up. */
  setAbandonOccupied(on: boolean): void;
  /** Draws the route that a team would take, for debugging. */
  showWay(start: Point, end: Point): void;
  /** The picture of the element on a cell. */
  getResNode(x: number, y: number): object | null;
}

interface PathFinder {
  findPath(start: Point, end: Point): readonly Point[] | null;
}

/** Marches that the tutorial teaches on the treasure map, in this order. */
export enum Lesson {
  GATHER,
  HUNT,
  /** No lesson is left, or there is no tutorial. */
  NONE,
}

/** State that all data files of the field maps share. */
export const field = {
  /** The displayed map. */
  map: null as TiledResInt | null,
  /** Size of the displayed map in cells; without a map, that of the treasure map. */
  ...TREASURE_MAP,
  /** Whether a field map has been entered since login. */
  isEntered: false,
  /** The next lesson of the tutorial on the map. */
  guide: Lesson.NONE as Lesson,
};

export const shownVariant = (): number => field.map?.MapType ?? 0;

/** Path finders by map variant, created from the navigation data. */
export const NavMesh = new Map<number, PathFinder>();
/** Blocked cells by map variant. */
export const NoMoveNode = new Map<number, ReadonlySet<number>>();

/** Returns the store of a key. If there is none yet, `make` creates it. */
export function storeOf<Key, Value>(stores: Map<Key, Value>, key: Key, make: () => Value): Value {
  let store = stores.get(key);
  if (!store) stores.set(key, (store = make()));
  return store;
}
