import { BufferImageSource, Container, Sprite, Texture } from 'pixi.js';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { timer } from '../engine/Timers';
import { cloud, CloudMaxSize, MapCloudSize } from './fog';

const BITS_PER_WORD = 32;
const COLOUR = [13, 17, 24];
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

  private draw(): void {
    const { columns, rows, pixels } = this;
    for (let row = 0, at = 0; row < rows; row++) {
      const words = cloud.CloudDispelData[row];
      for (let column = 0; column < columns; column++, at += 4) {
        const isExplored = ((words?.[Math.floor(column / BITS_PER_WORD)] ?? 0) >>> (column % BITS_PER_WORD)) % 2;
        for (let channel = 0; channel < 3; channel++)
          pixels[at + channel] = isExplored ? 0 : COLOUR[channel] * CLOUD_OPACITY;
        pixels[at + 3] = isExplored ? 0 : 255 * CLOUD_OPACITY;
      }
    }
    this.source.update();
  }

  override destroy(): void {
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
    super.destroy({ children: true, texture: true, textureSource: true });
  }
}
