import { BufferImageSource, Container, Sprite, Texture } from 'pixi.js';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { timer } from '../engine/Timers';
import { CloudMaxSize, MapCloudSize, isExplored } from './fog';

/** Red, green, blue and opacity of a cloud before `CLOUD_OPACITY` is applied. */
const CLOUD_COLOUR = [13, 17, 24, 255];
const CLOUD_OPACITY = 0.96;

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
    let next = 0;
    for (let row = 0; row < rows; row++)
      for (let column = 0; column < columns; column++) {
        const opacity = isExplored(column, row) ? 0 : CLOUD_OPACITY;
        // The texture expects colours that are already multiplied by their opacity.
        for (const value of CLOUD_COLOUR) pixels[next++] = value * opacity;
      }
    this.source.update();
  }

  override destroy(): void {
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
    super.destroy({ children: true, texture: true, textureSource: true });
  }
}
