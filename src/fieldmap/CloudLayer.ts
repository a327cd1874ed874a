import { BufferImageSource, Container, Sprite, Texture } from 'pixi.js';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { timer } from '../engine/Timers';
import { CloudMaxSize, MapCloudSize, isExplored } from './fog';

/** Red, green, blue and opacity. Clouds are opaque, because they hide the enemies below them. */
const CLOUD = [13, 17, 24, 255];
const NO_CLOUD = [0, 0, 0, 0];

/**
 * Clouds over the part of the map that the player's side has not explored. Each fog cell is one pixel of a texture,
 * which is drawn enlarged and soft.
 */
export class CloudLayer extends Container {
  private readonly columns = CloudMaxSize().x + 1;
  private readonly rows = CloudMaxSize().y + 1;
  private readonly pixels = new Uint8Array(this.columns * this.rows * 4);
  private readonly source = new BufferImageSource({
    resource: this.pixels,
    width: this.columns,
    height: this.rows,
    scaleMode: 'linear',
    alphaMode: 'premultiplied-alpha',
  });

  constructor() {
    super();
    const picture = this.addChild(new Sprite(new Texture({ source: this.source })));
    picture.scale.set(MapCloudSize);
    this.draw();
    GameEventManager.on(GameEventType.RMAP_CLOUD_DISPEL_UPDATA, this, () => timer.callLater(this, this.draw));
  }

  /** Draws the fog again after it has changed. Explored fog cells become transparent pixels of the texture. */
  private draw(): void {
    const { columns, rows, pixels } = this;
    for (let row = 0; row < rows; row++)
      for (let column = 0; column < columns; column++)
        pixels.set(isExplored(column, row) ? NO_CLOUD : CLOUD, 4 * (row * columns + column));
    this.source.update();
  }

  override destroy(): void {
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
    super.destroy({ children: true, texture: true, textureSource: true });
  }
}
