import { ResConfig } from '../../core/ResConfig';

interface Tile {
  id: number;
  image: string;
  properties?: { name: string; value: unknown }[];
}

/** A tile set of the map editor. It consists of separate pictures or of one picture, or refers to another file. */
export interface TileSet {
  firstgid: number;
  source?: string;
  name?: string;
  columns?: number;
  tiles?: Tile[];
}

interface TilePicture {
  url: string;
  /**
   * `name`: file name of the picture without its extension. `fileName`: name of the folder that contains the file. This
   * is also the key of the text that the player sees for this kind of ground.
   */
  name: string;
  fileName: string;
  /** Speed of a drifting cloud in pixels a frame. */
  I_speed?: number;
  /** Whether this is a field or meadow on the ground, which all other pictures of its layer cover. */
  I_flat?: boolean;
  /**
   * For trees, flowers and fields that disappear where an element stands: the number of cells below them in each
   * direction.
   */
  I_givesWay?: number;
}

/** How a picture is turned. */
export enum Flip {
  MIRRORED = -8,
  BOTH = -4,
  NONE = 0,
  UPSIDE_DOWN = 4,
}

export interface MapTile {
  id: number;
  flip: Flip;
}

const ID_BITS = 28;

/** Splits a cell value of a map file into the id of its picture and, in the highest bits, how the picture is turned. */
export const tileOf = (value: number): MapTile => ({
  id: value & (2 ** ID_BITS - 1),
  flip: (value | 0) >> ID_BITS,
});

/** Pictures of all tile sets, by the picture id that the cells of a map contain. */
export const TextureMap = new Map<number, TilePicture>();

const nameOf = (path: string): string =>
  path
    .split('/')
    .at(-1)!
    .replace(/\.\w+$/, '');

/**
 * Adds the pictures of tile sets. `files`: tile sets that are in separate files, by file name. Pictures that are
 * already known are kept.
 */
export function setTextureMap(
  sets: readonly TileSet[],
  files: Readonly<Record<string, Omit<TileSet, 'firstgid'>>>,
): void {
  for (const set of sets) {
    const tiles = set.source ? files[nameOf(set.source)]?.tiles : tilesOf(set);
    for (const tile of tiles ?? []) {
      const id = set.firstgid + tile.id;
      if (!TextureMap.has(id)) TextureMap.set(id, pictureOf(tile));
    }
  }
}

/** The pictures of a tile set. A set with `columns` is a single picture. */
function tilesOf({ name = '', columns, tiles }: TileSet): Tile[] | undefined {
  const hasSeparatePictures = columns === 0;
  return hasSeparatePictures ? tiles : [{ id: 0, image: name }];
}

/** The map editor's properties of a tile, such as `speed`, get the prefix "I_". */
function pictureOf({ image, properties = [] }: Tile): TilePicture {
  const name = nameOf(image);
  return {
    url: ResConfig.getResouMapSpace(name),
    name,
    fileName: image.split('/').at(-2) ?? '',
    ...Object.fromEntries(properties.map((property) => [`I_${property.name}`, property.value])),
  };
}
