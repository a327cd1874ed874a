import type { Container } from 'pixi.js';
import { CloudLayer } from '../fog/CloudLayer';
import { DriftingClouds } from '../fog/DriftingClouds';
import { GroundLayer } from './GroundLayer';
import { type GroundLine, GroundLines } from './GroundLines';
import { type Point, type Rect, TILE_HEIGHT, TILE_WIDTH } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { TileLayer } from './TileLayer';
import { type MapTile, tileOf, type TileSet } from './tilePictures';

interface FileLayer {
  /** Tiles of the cells, row by row. */
  data: number[];
}

/** File with the size and the tiles of a field map. */
export interface MapFile {
  width: number;
  height: number;
  tilewidth?: number;
  tileheight?: number;
  layers: FileLayer[];
  /** Roads, brooks, river banks and small bridges. */
  lines?: GroundLine[];
  tilesets: TileSet[];
}

/**
 * Number of layers at the bottom of the map file that are not drawn. They only store the kind of ground of each cell,
 * which the window of a cell names.
 */
const MAP_BIG_PICTURE_Z = 1;

/** The king war darkens and reddens the ground with everything that grows on it. Castles and marches keep their colours. */
const WAR_TINT = '#d9a68c';

/** Everything on a field map that never changes: ground, roads, trees and clouds. Pictures exist only near the view. */
export class MapPicture {
  private readonly ground: GroundLayer;
  private readonly groundLines: GroundLines;
  /** Layers of the map file, without the drifting clouds. */
  private readonly MapLayerData: FileLayer[];
  private readonly MapLayer: TileLayer[];
  /** Drifting clouds. Only the treasure map has them. */
  readonly MapIgnoreLayer: DriftingClouds | null = null;
  /** Clouds over the unexplored part of a king war's map. */
  readonly fog: CloudLayer | null = null;

  /** `land`: folder with the pictures of the painted ground. */
  constructor({ width: columns, height: rows, layers, lines = [] }: MapFile, land: string, isKingWar: boolean) {
    this.ground = new GroundLayer(land, columns * TILE_WIDTH, (rows * TILE_HEIGHT) / 2);
    this.groundLines = new GroundLines(lines);
    const MapIgnoreLayerData = layers.find(isCloudLayer);
    this.MapLayerData = layers.filter((layer) => layer !== MapIgnoreLayerData);
    this.MapLayer = this.MapLayerData.slice(MAP_BIG_PICTURE_Z).map(({ data }) => new TileLayer(data, columns));
    if (isKingWar) {
      this.fog = new CloudLayer();
      for (const layer of [this.ground, this.groundLines, ...this.MapLayer]) layer.tint = WAR_TINT;
    } else if (MapIgnoreLayerData) this.MapIgnoreLayer = new DriftingClouds(MapIgnoreLayerData.data, columns);
  }

  /** Layers on which elements and marches stand, from the lowest to the highest. */
  get groundLayers(): Container[] {
    return [this.ground, this.groundLines, ...this.MapLayer.slice(0, -1)];
  }

  /** The top layer of the map file. Its objects are so tall that they cover marches. */
  get tallObjects(): TileLayer | undefined {
    return this.MapLayer.at(-1);
  }

  /** Called when the view has moved. `view` is the visible part of the map in map pixels. */
  show(view: Rect): void {
    this.ground.show(view);
    this.groundLines.show(view);
    this.fog?.show(view);
  }

  /** Called when other cells have come into view. */
  showCells(cells: Rect): void {
    for (const layer of this.MapLayer) layer.show(cells);
  }

  /** Called when the elements in view have changed. `elements`: where elements and waiting teams stand. */
  makeRoomFor(elements: readonly Point[]): void {
    for (const layer of this.MapLayer.slice(0, -1)) layer.makeRoomFor(elements);
  }

  /** The tile of a cell in a layer of the map file. */
  tileAt(x: number, y: number, layer: number): MapTile {
    return tileOf(this.MapLayerData[layer]?.data[x + ResouMapData.MapSizewidth * y] ?? 0);
  }

  destroy(): void {
    this.ground.destroy();
    this.fog?.destroy();
  }
}

/** Whether a layer of the map file contains the drifting clouds. Only their pictures have a speed (`I_speed`). */
function isCloudLayer({ data }: FileLayer): boolean {
  const firstTile = data.find(Boolean) ?? 0;
  return !!ResouMapData.TextureMap.get(tileOf(firstTile).id)?.I_speed;
}
