import { BufferImageSource, Container, Sprite, Texture } from 'pixi.js';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { seeded } from '../../core/seeded';
import { Callback } from '../../engine/Callback';
import { loader } from '../../engine/Loader';
import { textures } from '../../engine/Textures';
import { timer } from '../../engine/Timers';
import { lastFogCell, FOG_CELL_SIZE, isExplored } from './fogCells';
import type { Point, Rect } from '../grid';

/** Red, green, blue and opacity of the fog. The fog is opaque, because it hides the enemies below it. */
const FOG = [104, 120, 148, 255];
const NO_FOG = [0, 0, 0, 0];

const CLOUD_PICTURES = [1, 2, 3, 4].map((i) => `res/bg/worldMap/cloud${i}.webp`);
/** The pictures show white clouds. */
const CLOUD_COLOUR = '#a9b8d0';
/** Clouds at the edge of the fog are smaller, so that they hide little of what is explored. */
const SCALE_AT_EDGE = 0.6;
/** Distances between the places of two clouds in a row, and between two rows. */
const DISTANCE = { x: 190, y: 100 };
/** A cloud is moved from its place by up to this share of the distances. */
const DISORDER = 0.3;
/** How far the picture of a cloud reaches from its middle. */
const REACH = { x: 200, y: 130 };

/**
 * Clouds over the part of the map that the player's side has not explored. Below them is an opaque layer of fog: each
 * fog cell is one pixel of a texture, which is drawn enlarged and soft.
 */
export class CloudLayer extends Container {
  private readonly columns = lastFogCell().x + 1;
  private readonly rows = lastFogCell().y + 1;
  private readonly pixels = new Uint8Array(this.columns * this.rows * 4);
  private readonly source = new BufferImageSource({
    resource: this.pixels,
    width: this.columns,
    height: this.rows,
    scaleMode: 'linear',
    alphaMode: 'premultiplied-alpha',
  });
  private readonly fog = this.addChild(new Sprite(new Texture({ source: this.source })));
  private readonly clouds: Sprite[] = [];
  private view: Rect = { x: 0, y: 0, width: 0, height: 0 };

  constructor() {
    super();
    this.fog.scale.set(FOG_CELL_SIZE);
    this.draw();
    GameEventManager.on(GameEventType.RMAP_CLOUD_DISPEL_UPDATA, this, () => timer.callLater(this, this.draw));
    loader.load(
      CLOUD_PICTURES.map((url) => ({ url, type: 'image' as const, priority: 2 as const })),
      Callback.of(null, () => {
        if (!this.destroyed) this.placeClouds();
      }),
    );
  }

  /** Shows the clouds in the visible part of the map, `view`. */
  show(view: Rect): void {
    this.view = view;
    this.placeClouds();
  }

  /** Draws the fog again after it has changed. Explored fog cells become transparent pixels of the texture. */
  private draw(): void {
    const { columns, rows, pixels } = this;
    for (let row = 0; row < rows; row++)
      for (let column = 0; column < columns; column++)
        pixels.set(isExplored(column, row) ? NO_FOG : FOG, 4 * (row * columns + column));
    this.source.update();
    this.placeClouds();
  }

  /** Places a cloud wherever the view shows fog. Lower clouds cover those above them. */
  private placeClouds(): void {
    const { x: left, y: top, width, height } = this.view;
    let used = 0;
    const lastRow = Math.ceil((top + height + REACH.y) / DISTANCE.y);
    const lastColumn = Math.ceil((left + width + REACH.x) / DISTANCE.x);
    for (let row = Math.floor((top - REACH.y) / DISTANCE.y); row <= lastRow; row++)
      for (let column = Math.floor((left - REACH.x) / DISTANCE.x); column <= lastColumn; column++) {
        // Always returns the same numbers for a cloud, so that it keeps its place and picture when the view moves.
        const random = seeded(row * 1000 + column);
        const x = (column + (row % 2) / 2 + (random() - 0.5) * DISORDER) * DISTANCE.x;
        const y = (row + (random() - 0.5) * DISORDER) * DISTANCE.y;
        const cloudCell = { x: Math.floor(x / FOG_CELL_SIZE), y: Math.floor(y / FOG_CELL_SIZE) };
        if (isExplored(cloudCell.x, cloudCell.y)) continue;
        const cloud = (this.clouds[used++] ??= this.addChild(new Sprite({ anchor: 0.5, tint: CLOUD_COLOUR })));
        cloud.texture = textures.get(CLOUD_PICTURES[Math.floor(random() * CLOUD_PICTURES.length)]) ?? Texture.EMPTY;
        const scale = isAtEdge(cloudCell) ? SCALE_AT_EDGE : 1;
        cloud.scale.set(random() < 0.5 ? scale : -scale, scale);
        cloud.position.set(x, y);
      }
    this.clouds.forEach((cloud, i) => (cloud.visible = i < used));
  }

  override destroy(): void {
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
    this.fog.destroy({ texture: true, textureSource: true });
    super.destroy({ children: true });
  }
}

/** Whether a fog cell has an explored one beside it. */
const isAtEdge = ({ x, y }: Point): boolean =>
  [-1, 1].some((step) => isExplored(x + step, y) || isExplored(x, y + step));
