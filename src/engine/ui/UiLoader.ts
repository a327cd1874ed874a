import { Container, Graphics, Rectangle, Sprite, Texture } from 'pixi.js';
import { Callback } from '../Callback';
import { loader } from '../Loader';
import { NodeInput } from '../NodeInput';
import { textures } from '../Textures';
import { timer } from '../Timers';
import { beforeChange } from './drawRow';
import type { LoaderChild } from './PackageFormat';
import { uiFactory } from './UiFactory';
import type { UiComponent } from './UiComponent';
import { UiImage } from './UiImage';
import { UiMovieClip } from './UiMovieClip';
import { UiObject } from './UiObject';
import { UiPackage } from './UiPackage';

/**
 * Milliseconds to wait before a picture that could not be loaded is requested again. The connection may be lost for a
 * while, and a change of scene cancels running loads.
 */
const RETRY_DELAYS_MS = [1000, 3000, 9000, 27_000];

/**
 * Shows a picture file, an item of a UI package, or a component that code has created. Only the last URL counts, even
 * if the file of an earlier one arrives later.
 */
export class UiLoader extends UiObject {
  private address = '';
  private sprite: Sprite | null = null;
  /** The whole texture, of which the sprite may show only a part. */
  private picture: Texture | null = null;
  private createdContent: UiObject | null = null;
  private givenComponent: UiComponent | null = null;
  private _fill: NonNullable<LoaderChild['fill']> = 'none';
  private _align: NonNullable<LoaderChild['align']> = 'left';
  private _valign: NonNullable<LoaderChild['valign']> = 'top';
  private shrinkOnly = false;
  private autoSize = false;
  private corner = 0;
  private edge: Graphics | null = null;
  private tint = '#ffffff';
  private isMissing = false;

  constructor() {
    super(new Container());
  }

  get url(): string {
    return this.address;
  }

  set url(value: string) {
    beforeChange(this, 'icon');
    const address = value || '';
    if (this.isDisposed || (address === this.address && (this.sprite || this.createdContent || !address))) return;
    this.clear();
    this.address = address;
    if (!address) return;
    if (address.startsWith('ui://')) this.show(uiFactory.createByUrl(address));
    else this.loadFile(address);
  }

  override get icon(): string {
    return this.address;
  }

  override set icon(value: string) {
    this.url = value;
  }

  /** The component that was created from the URL, or that code has set. */
  get component(): UiComponent | null {
    return (
      this.givenComponent ??
      (this.createdContent && 'children' in this.createdContent ? (this.createdContent as UiComponent) : null)
    );
  }

  /** Shows a component that already exists; null removes it. */
  set component(value: UiComponent | null) {
    if (value === this.givenComponent) return;
    this.clear();
    this.address = '';
    this.givenComponent = value;
    if (!value) return;
    value.removeFromParent();
    this.hold(value);
    this.node.addChild(value.node);
    this.fit();
  }

  get clip(): UiMovieClip | null {
    return this.createdContent instanceof UiMovieClip ? this.createdContent : null;
  }

  get content(): UiObject | null {
    return this.givenComponent ?? this.createdContent;
  }

  get loaded(): boolean {
    return !!(this.sprite || this.createdContent || this.givenComponent);
  }

  get fill(): NonNullable<LoaderChild['fill']> {
    return this._fill;
  }

  set fill(value: NonNullable<LoaderChild['fill']>) {
    this._fill = value;
    this.fit();
  }

  get align(): NonNullable<LoaderChild['align']> {
    return this._align;
  }

  set align(value: NonNullable<LoaderChild['align']>) {
    this._align = value;
    this.fit();
  }

  get valign(): NonNullable<LoaderChild['valign']> {
    return this._valign;
  }

  set valign(value: NonNullable<LoaderChild['valign']>) {
    this._valign = value;
    this.fit();
  }

  override get color(): string {
    return this.tint;
  }

  override set color(value: string) {
    beforeChange(this, 'color');
    this.tint = value;
    if (this.sprite) this.sprite.tint = value;
    if (this.createdContent) this.createdContent.color = value;
  }

  override setup(data: LoaderChild): void {
    super.setup(data);
    this._fill = data.fill ?? 'none';
    this._align = data.align ?? 'left';
    this._valign = data.valign ?? 'top';
    this.shrinkOnly = !!data.shrinkOnly;
    this.autoSize = !!data.autoSize;
    this.corner = data.corner ?? 0;
    if (data.color) this.tint = data.color;
    if (data.url) this.url = data.url;
  }

  override dispose(): void {
    if (this.isDisposed) return;
    this.clear();
    super.dispose();
  }

  protected override onSizeChanged(): void {
    this.fit();
  }

  override stageChanged(onStage: boolean): void {
    this.content?.stageChanged(onStage);
    if (onStage && this.isMissing) this.loadFile(this.address);
  }

  private hold(object: UiObject): void {
    object.holder = this;
    if (this.onStage) object.stageChanged(true);
  }

  private clear(): void {
    this.isMissing = false;
    timer.clear(this, this.loadFile);
    this.dropCrop();
    this.edge?.destroy();
    this.edge = null;
    this.sprite?.destroy();
    this.sprite = null;
    this.createdContent?.dispose();
    this.createdContent = null;
    // Remove the component only if it is still in this loader: other code may have given it another parent.
    if (this.givenComponent?.node.parent === this.node) {
      if (this.onStage) this.givenComponent.stageChanged(false);
      this.node.removeChild(this.givenComponent.node);
    }
    if (this.givenComponent?.holder === this) this.givenComponent.holder = null;
    this.givenComponent = null;
  }

  private loadFile(address: string, tries = 0): void {
    this.isMissing = false;
    timer.clear(this, this.loadFile);
    const ready = textures.get(address);
    if (ready) {
      this.showTexture(ready);
      return;
    }
    loader.load(
      { url: address, type: 'image' },
      Callback.of(this, (success: boolean) => {
        if (this.isDisposed || address !== this.address || this.sprite) return;
        if (!success) {
          this.isMissing = true;
          if (this.onStage && tries < RETRY_DELAYS_MS.length)
            timer.once(RETRY_DELAYS_MS[tries], this, this.loadFile, [address, tries + 1]);
          return;
        }
        const texture = textures.get(address);
        if (texture) this.showTexture(texture);
        this.event('loaded');
      }),
    );
  }

  private showTexture(texture: Texture): void {
    this.picture = texture;
    this.sprite = new Sprite(texture);
    this.sprite.tint = this.tint;
    this.node.addChildAt(this.sprite, 0);
    this.fit();
  }

  private show(object: UiObject | null): void {
    if (!object) return;
    this.createdContent = object;
    this.hold(object);
    this.node.addChildAt(object.node, 0);
    if (this.tint !== '#ffffff') object.color = this.tint;
    this.fit();
  }

  /** Sizes and positions the content in the box, according to `fill`, `align` and `valign`. */
  private fit(): void {
    const object = this.givenComponent ?? this.createdContent;
    const width = this.sprite ? this.picture!.width : object?.initWidth || object?.width || 0;
    const height = this.sprite ? this.picture!.height : object?.initHeight || object?.height || 0;
    if (!width || !height) return;
    if (this.autoSize) {
      this.autoSize = false;
      this.setSize(width, height);
      this.autoSize = true;
    }
    let sx = this.width / width;
    let sy = this.height / height;
    if (this._fill === 'none') sx = sy = 1;
    else if (this._fill === 'fit') sx = sy = Math.min(sx, sy);
    else if (this._fill === 'cover') sx = sy = Math.max(sx, sy);
    else if (this._fill === 'width') sy = sx;
    else if (this._fill === 'height') sx = sy;
    if (this.shrinkOnly) {
      sx = Math.min(sx, 1);
      sy = Math.min(sy, 1);
    }
    const freeX = this.width - width * sx;
    const freeY = this.height - height * sy;
    const x = this._align === 'left' ? 0 : this._align === 'right' ? freeX : freeX / 2;
    const y = this._valign === 'top' ? 0 : this._valign === 'bottom' ? freeY : freeY / 2;
    if (this.sprite) {
      this.sprite.scale.set(sx, sy);
      this.sprite.position.set(x, y);
      if (this._fill === 'cover') this.crop(sx, x, y);
    } else if (object) {
      // Pictures and stretched components are resized instead of scaled, so that their borders keep their width.
      if (this._fill === 'stretch' || object instanceof UiImage) object.setSize(width * sx, height * sy);
      else object.setScale(sx, sy);
      object.setXY(x, y);
    }
  }

  /** Cuts off the parts of a picture that extend beyond the box, for `fill` 'cover'. */
  private crop(scale: number, x: number, y: number): void {
    const sprite = this.sprite!;
    const { source, frame } = this.picture!;
    const cut = new Rectangle(
      frame.x - Math.min(x, 0) / scale,
      frame.y - Math.min(y, 0) / scale,
      Math.min(frame.width, this.width / scale),
      Math.min(frame.height, this.height / scale),
    );
    this.dropCrop();
    sprite.texture = new Texture({ source, frame: cut });
    sprite.position.set(Math.max(x, 0), Math.max(y, 0));
    if (this.corner) this.roundOff(sprite);
  }

  private roundOff(sprite: Sprite): void {
    if (!this.edge) {
      this.edge = new Graphics();
      NodeInput.of(this.edge).touch = 'none';
      this.node.addChild(this.edge);
      sprite.mask = this.edge;
    }
    this.edge.clear().roundRect(0, 0, this.width, this.height, this.corner).fill(0xffffff);
  }

  private dropCrop(): void {
    const texture = this.sprite?.texture;
    if (!texture || texture === this.picture) return;
    this.sprite!.texture = this.picture!;
    texture.destroy(false);
  }

  /** Whether a URL names an item of a loaded UI package. */
  static knows(url: string): boolean {
    return UiPackage.itemByUrl(url) !== null;
  }
}
