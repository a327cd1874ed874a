import { Container } from 'pixi.js';
import { cellCentre, type Rect, TILE_WIDTH } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { RMap_BackObj } from '../ground/TileLayer';
import { type MapTile, tileOf } from '../ground/tilePictures';

interface Cloud {
  tile: MapTile;
  x: number;
  y: number;
  speed: number;
  picture?: RMap_BackObj;
}

/** Largest size of a cloud in map pixels. */
const MAX_CLOUD_WIDTH = 1100;
const MAX_CLOUD_HEIGHT = 400;

/** Clouds that drift to the left. A cloud that has left the map on the left starts again on the right. */
export class DriftingClouds extends Container {
  private readonly MapIgnoreObjArr: Cloud[] = [];
  private readonly hiddenPictures: RMap_BackObj[] = [];

  constructor(
    data: readonly number[],
    private readonly columns: number,
  ) {
    super();
    const rows = data.length / columns;
    data.forEach((value, at) => {
      if (!value) return;
      const tile = tileOf(value);
      const { x, y } = cellCentre(at % columns, rows - Math.floor(at / columns));
      this.MapIgnoreObjArr.push({ tile, x, y, speed: ResouMapData.TextureMap.get(tile.id)?.I_speed ?? 0 });
    });
  }

  /** Moves all clouds by one frame. Only clouds in the visible part of the map, `view`, have a picture. */
  drift(view: Rect): void {
    for (const cloud of this.MapIgnoreObjArr) {
      cloud.x -= cloud.speed;
      const hasLeftMap = cloud.x < -MAX_CLOUD_WIDTH;
      if (hasLeftMap) cloud.x = TILE_WIDTH * this.columns + MAX_CLOUD_WIDTH;
      if (isInView(cloud, view)) {
        cloud.picture ??= this.createPicture(cloud.tile);
        cloud.picture.position.set(cloud.x, cloud.y);
      } else if (cloud.picture) {
        cloud.picture.visible = false;
        this.hiddenPictures.push(cloud.picture);
        cloud.picture = undefined;
      }
    }
  }

  /** The picture of a cloud that has come into view. Reuses the picture of a cloud that has left the view. */
  private createPicture(tile: MapTile): RMap_BackObj {
    const picture = this.hiddenPictures.pop() ?? this.addChild(new RMap_BackObj());
    picture.setState(tile, 0, 0);
    picture.visible = true;
    return picture;
  }
}

/** Whether a cloud can be seen. Its position is its lower left corner. */
function isInView(cloud: Cloud, { x, y, width, height }: Rect): boolean {
  return cloud.x > x - MAX_CLOUD_WIDTH && cloud.x < x + width && cloud.y > y && cloud.y < y + height + MAX_CLOUD_HEIGHT;
}
