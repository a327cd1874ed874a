import { NineSliceSprite, Sprite, Texture, TilingSprite } from 'pixi.js';
import { NodeInput } from '../NodeInput';
import { recordFirstValue } from './drawRow';
import type { ImageChild, ImageData } from './PackageFormat';
import { UiObject, SMALLEST_RATIO } from './UiObject';
import type { UiPackage } from './UiPackage';

type PictureNode = Sprite | NineSliceSprite | TilingSprite;

function makeNode(item: ImageData): PictureNode {
  if (item.tile) return new TilingSprite({ texture: Texture.EMPTY });
  return item.grid ? new NineSliceSprite({ texture: Texture.EMPTY }) : new Sprite(Texture.EMPTY);
}

/** A picture of a UI package: scaled, tiled, or stretched with borders that keep their size. */
export class UiImage extends UiObject {
  private readonly picture: PictureNode;

  constructor(
    private readonly image: ImageData,
    pkg: UiPackage,
  ) {
    const picture = makeNode(image);
    super(picture);
    this.picture = picture;
    this.item = image;
    this.pkg = pkg;
    this.setSize(image.width, image.height);
    pkg.texture(image.sprite, image, (texture) => this.setTexture(texture));
  }

  override get color(): string {
    return `#${this.picture.tint.toString(16).padStart(6, '0')}`;
  }

  override set color(value: string) {
    recordFirstValue(this, 'color');
    this.picture.tint = value;
  }

  override setup(data: ImageChild): void {
    super.setup(data);
    if (data.color) this.color = data.color;
    if (data.flip) {
      // Mirror the picture around its middle, so that it keeps its place.
      if (!data.pivot) this.setPivot(0.5, 0.5);
      this.setScale(data.flip === 'y' ? 1 : -1, data.flip === 'x' ? 1 : -1);
    }
  }

  protected override onSizeChanged(): void {
    this.fit();
  }

  /** Takes presses on the whole box, even while the picture is still loading. */
  protected override preparePointer(): void {
    NodeInput.of(this.node).area ??= {
      contains: (x, y) => x >= 0 && y >= 0 && x * this.ratioX < this.width && y * this.ratioY < this.height,
    };
  }

  /** Called when the picture has been loaded. */
  private setTexture(texture: Texture): void {
    if (this.isDisposed) return;
    this.picture.texture = texture;
    const { grid: borders } = this.image;
    if (borders && this.picture instanceof NineSliceSprite) {
      [this.picture.leftWidth, this.picture.topHeight, this.picture.rightWidth, this.picture.bottomHeight] = borders;
    }
    this.fit();
    this.applyPlace();
  }

  /** Gives the picture the size of this object. */
  private fit(): void {
    const { picture, image } = this;
    if (picture instanceof Sprite) {
      this.ratioX = this.width / image.width || SMALLEST_RATIO;
      this.ratioY = this.height / image.height || SMALLEST_RATIO;
    } else {
      // Borders keep their width and tiles their size, so these pictures are not scaled.
      picture.width = this.width;
      picture.height = this.height;
    }
  }
}
