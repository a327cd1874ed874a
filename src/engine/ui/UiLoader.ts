import { Container, Graphics, Rectangle, Sprite, Texture } from 'pixi.js';
import { Callback } from '../Callback';
import { loader } from '../Loader';
import { NodeInput } from '../NodeInput';
import { textures } from '../Textures';
import { timer } from '../Timers';
import { recordFirstValue } from './drawRow';
import type { LoaderChild } from './PackageFormat';
import { uiFactory } from './UiFactory';
import type { UiComponent } from './UiComponent';
import { UiImage } from './UiImage';
import { UiMovieClip } from './UiMovieClip';
import { UiObject } from './UiObject';
import { UiPackage } from './UiPackage';
import { spaceBefore } from './spaceBefore';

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
  private _url = '';
  private sprite: Sprite | null = null;
  /** The whole texture, of which the sprite may show only a part. */
  private wholeTexture: Texture | null = null;
  private createdContent: UiObject | null = null;
  private givenComponent: UiComponent | null = null;
  private _fill: NonNullable<LoaderChild['fill']> = 'none';
  private _align: NonNullable<LoaderChild['align']> = 'left';
  private _valign: NonNullable<LoaderChild['valign']> = 'top';
  private shrinkOnly = false;
  private autoSize = false;
  private corner = 0;
  private cornerMask: Graphics | null = null;
  private _color = '#ffffff';
  /** Whether the picture file could not be loaded. */
  private isMissing = false;

  constructor() {
    super(new Container());
  }

  get url(): string {
    return this._url;
  }

  set url(value: string) {
    recordFirstValue(this, 'icon');
    const address = value || '';
    if (this.isDisposed || (address === this._url && (this.sprite || this.createdContent || !address))) return;
    this.clear();
    this._url = address;
    if (!address) return;
    if (address.startsWith('ui://')) this.show(uiFactory.createByUrl(address));
    else this.loadFile(address);
  }

  override get icon(): string {
    return this._url;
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
    this._url = '';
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
    return this._color;
  }

  override set color(value: string) {
    recordFirstValue(this, 'color');
    this._color = value;
    if (this.sprite) this.sprite.tint = value;
    if (this.createdContent) this.createdContent.color = value;
  }

  /** Sets the URL last, because the content is placed according to the other properties. */
  override setup(data: LoaderChild): void {
    super.setup(data);
    this._fill = data.fill ?? 'none';
    this._align = data.align ?? 'left';
    this._valign = data.valign ?? 'top';
    this.shrinkOnly = !!data.shrinkOnly;
    this.autoSize = !!data.autoSize;
    this.corner = data.corner ?? 0;
    if (data.color) this._color = data.color;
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
    if (onStage && this.isMissing) this.loadFile(this._url);
  }

  /** Connects the content with this loader. The content has no parent, so it gets `stageChanged` from here. */
  private hold(object: UiObject): void {
    object.holder = this;
    if (this.onStage) object.stageChanged(true);
  }

  /**
   * Removes the content: a picture (`sprite`), an object from a UI package (`createdContent`), or a component that code
   * has set (`givenComponent`). The latter is not destroyed, because that code may still use it.
   */
  private clear(): void {
    this.isMissing = false;
    timer.clear(this, this.loadFile);
    this.dropCrop();
    this.cornerMask?.destroy();
    this.cornerMask = null;
    this.sprite?.destroy();
    this.sprite = null;
    this.createdContent?.dispose();
    this.createdContent = null;
    if (this.givenComponent) this.release(this.givenComponent);
    this.givenComponent = null;
  }

  /** Removes a component that code has set, unless that code has given it another place meanwhile. */
  private release(component: UiObject): void {
    if (component.node.parent === this.node) {
      if (this.onStage) component.stageChanged(false);
      this.node.removeChild(component.node);
    }
    if (component.holder === this) component.holder = null;
  }

  /** Shows a picture file, as soon as it has been loaded. `tries`: number of earlier attempts that failed. */
  private loadFile(address: string, tries = 0): void {
    this.isMissing = false;
    timer.clear(this, this.loadFile);
    const loadedTexture = textures.get(address);
    if (loadedTexture) {
      this.showTexture(loadedTexture);
      return;
    }
    loader.load(
      { url: address, type: 'image' },
      Callback.of(this, (success: boolean) => this.onFileLoaded(address, tries, success)),
    );
  }

  /** Called when a request for a file has ended. A file that could not be loaded is requested again later. */
  private onFileLoaded(address: string, tries: number, success: boolean): void {
    const isOutdated = this.isDisposed || address !== this._url || this.sprite;
    if (isOutdated) return;
    if (!success) {
      this.isMissing = true;
      // Off the stage, the next attempt waits until the loader is shown again (`stageChanged`).
      if (this.onStage && tries < RETRY_DELAYS_MS.length)
        timer.once(RETRY_DELAYS_MS[tries], this, this.loadFile, [address, tries + 1]);
      return;
    }
    const texture = textures.get(address);
    if (texture) this.showTexture(texture);
    this.event('loaded');
  }

  private showTexture(texture: Texture): void {
    this.wholeTexture = texture;
    this.sprite = new Sprite(texture);
    this.sprite.tint = this._color;
    this.node.addChildAt(this.sprite, 0);
    this.fit();
  }

  /** Shows an object that was created from a UI package. */
  private show(object: UiObject | null): void {
    if (!object) return;
    this.createdContent = object;
    this.hold(object);
    this.node.addChildAt(object.node, 0);
    if (this._color !== '#ffffff') object.color = this._color;
    this.fit();
  }

  /** Sizes and positions the content in the box, according to `fill`, `align` and `valign`. */
  private fit(): void {
    const { width, height } = this.contentSize;
    if (!width || !height) return;
    if (this.autoSize) this.sizeToContent(width, height);
    const [scaleX, scaleY] = this.scaleFor(width, height);
    const x = spaceBefore(this._align, this.width - width * scaleX);
    const y = spaceBefore(this._valign, this.height - height * scaleY);
    if (this.sprite) {
      this.sprite.scale.set(scaleX, scaleY);
      this.sprite.position.set(x, y);
      if (this._fill === 'cover') this.crop(scaleX, x, y);
      return;
    }
    const object = this.content!;
    // Pictures and stretched components are resized instead of scaled, so that their borders keep their width.
    if (this._fill === 'stretch' || object instanceof UiImage) object.setSize(width * scaleX, height * scaleY);
    else object.setScale(scaleX, scaleY);
    object.setXY(x, y);
  }

  /** Size of the content before any scaling; 0 without content. */
  private get contentSize(): { width: number; height: number } {
    if (this.sprite) return this.wholeTexture!;
    const { content } = this;
    // An earlier `fit` may have resized an object, so its initial size counts.
    return {
      width: content?.initWidth || content?.width || 0,
      height: content?.initHeight || content?.height || 0,
    };
  }

  /** The scale at which content of this size fills the box, according to `fill`. */
  private scaleFor(width: number, height: number): [x: number, y: number] {
    let scaleX = this.width / width;
    let scaleY = this.height / height;
    if (this._fill === 'none') scaleX = scaleY = 1;
    else if (this._fill === 'fit') scaleX = scaleY = Math.min(scaleX, scaleY);
    else if (this._fill === 'cover') scaleX = scaleY = Math.max(scaleX, scaleY);
    else if (this._fill === 'width') scaleY = scaleX;
    else if (this._fill === 'height') scaleX = scaleY;
    return this.shrinkOnly ? [Math.min(scaleX, 1), Math.min(scaleY, 1)] : [scaleX, scaleY];
  }

  private sizeToContent(width: number, height: number): void {
    // `setSize` calls `fit` again, which must not set the size a second time.
    this.autoSize = false;
    this.setSize(width, height);
    this.autoSize = true;
  }

  /**
   * Cuts off the parts of a picture that extend beyond the box, for `fill` 'cover'. `x` and `y`: position of the whole
   * picture in the box, negative if the picture begins outside.
   */
  private crop(scale: number, x: number, y: number): void {
    const sprite = this.sprite!;
    const { source, frame: wholePicture } = this.wholeTexture!;
    const hiddenLeft = Math.max(-x, 0);
    const hiddenTop = Math.max(-y, 0);
    const shownPart = new Rectangle(
      wholePicture.x + hiddenLeft / scale,
      wholePicture.y + hiddenTop / scale,
      Math.min(wholePicture.width, this.width / scale),
      Math.min(wholePicture.height, this.height / scale),
    );
    this.dropCrop();
    sprite.texture = new Texture({ source, frame: shownPart });
    sprite.position.set(Math.max(x, 0), Math.max(y, 0));
    if (this.corner) this.roundOff(sprite);
  }

  /** Gives a picture round corners. */
  private roundOff(sprite: Sprite): void {
    if (!this.cornerMask) {
      this.cornerMask = new Graphics();
      NodeInput.of(this.cornerMask).touch = 'none';
      this.node.addChild(this.cornerMask);
      sprite.mask = this.cornerMask;
    }
    this.cornerMask.clear().roundRect(0, 0, this.width, this.height, this.corner).fill(0xffffff);
  }

  /** Shows the whole picture again and destroys the texture that `crop` has created. */
  private dropCrop(): void {
    const texture = this.sprite?.texture;
    if (!texture || texture === this.wholeTexture) return;
    this.sprite!.texture = this.wholeTexture!;
    texture.destroy(false);
  }

  /** Whether a URL names an item of a loaded UI package. */
  static knows(url: string): boolean {
    return UiPackage.itemByUrl(url) !== null;
  }
}
