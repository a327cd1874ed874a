import { ResConfig } from '../core/ResConfig';

interface Tile {
  id: number;
  image: string;
  properties?: { name: string; value: unknown }[];
}

/** Tile sets as the map editor writes them: pictures of their own, one picture, or another file. */
export interface TileSet {
  firstgid: number;
  source?: string;
  name?: string;
  columns?: number;
  tiles?: Tile[];
}

interface TilePicture {
  url: string;
  /** The file without its ending, and the folder that it lies in: the ground is named by it. */
  name: string;
  fileName: string;
  /** How fast a cloud drifts, in pixels a frame. */
  I_speed?: number;
}

export interface MapTile {
  id: number;
  /** -8 mirrored, 4 upside down, -4 both. */
  flip: number;
}

const NUMBER_BITS = 28;

/** What stands in a cell of a map; the highest bits say how its picture is turned over. */
export const tileOf = (value: number): MapTile => ({
  id: value & (2 ** NUMBER_BITS - 1),
  flip: (value | 0) >> NUMBER_BITS,
});

/** Pictures by the number that stands in the cells of a map. */
export const TextureMap = new Map<number, TilePicture>();

const nameOf = (path: string): string =>
  path
    .split('/')
    .at(-1)!
    .replace(/\.\w+$/, '');

/** Files are tile sets of their own, by name. What is known already stays. */
export function setTextureMap(
  sets: readonly TileSet[],
  files: Readonly<Record<string, Omit<TileSet, 'firstgid'>>>,
): void {
  for (const { firstgid, source, name = '', columns, tiles } of sets) {
    const listed = source ? files[nameOf(source)]?.tiles : columns === 0 ? tiles : [{ id: 0, image: name }];
    for (const tile of listed ?? [])
      if (!TextureMap.has(firstgid + tile.id)) TextureMap.set(firstgid + tile.id, pictureOf(tile));
  }
}

function pictureOf({ image, properties = [] }: Tile): TilePicture {
  const name = nameOf(image);
  return {
    url: ResConfig.getResouMapSpace(name),
    name,
    fileName: image.split('/').at(-2) ?? '',
    ...Object.fromEntries(properties.map((property) => [`I_${property.name}`, property.value])),
  };
}
