import { Sprite, Texture } from 'pixi.js';
import { Callback } from '../Callback';
import { NodeInput } from '../NodeInput';
import { stage } from '../Stage';
import type { ClipChild, MovieClipData } from './PackageFormat';
import { UiObject } from './UiObject';
import type { UiPackage } from './UiPackage';

/** Plays a frame animation from a UI package. */
export class UiMovieClip extends UiObject {
  timeScale = 1;

  private readonly sprite: Sprite;
  private _playing = false;
  private _frame = 0;
  private time = 0;
  private start = 0;
  private end = -1;
  private times = 0;
  private endAt = -1;
  private complete: Callback | undefined;
  private finished = false;
  /** Whether the animation is not on the stage, for example in a closed window. Endless animations pause then. */
  private isOffStage = false;

  constructor(
    private readonly clip: MovieClipData,
    pkg: UiPackage,
  ) {
    const sprite = new Sprite(Texture.EMPTY);
    super(sprite);
    this.sprite = sprite;
    this.item = clip;
    this.pkg = pkg;
    this.setSize(clip.width, clip.height);
    this.show();
    this.playing = true;
  }

  get playing(): boolean {
    return this._playing;
  }

  set playing(value: boolean) {
    if (value === this._playing || (value && this.isDisposed)) return;
    this._playing = value;
    if (value && (this.times || !this.isOffStage)) stage.addTicking(this);
    else stage.removeTicking(this);
  }

  get frame(): number {
    return this._frame;
  }

  set frame(value: number) {
    this._frame = Math.max(0, Math.min(Math.floor(value), this.clip.frames.length - 1));
    this.time = 0;
    this.show();
  }

  override get color(): string {
    return `#${this.sprite.tint.toString(16).padStart(6, '0')}`;
  }

  override set color(value: string) {
    this.sprite.tint = value;
  }

  rewind(): void {
    this.frame = this.start;
    this.finished = false;
  }

  /** Plays frames `start` to `end` (-1 = last) `times` times (0 = endlessly), then shows frame `endAt` (-1 = `end`). */
  setPlaySettings(start = 0, end = -1, times = 0, endAt = -1, complete?: Callback): void {
    this.start = start;
    this.end = end;
    this.times = times;
    this.endAt = endAt;
    this.complete = complete;
    this.finished = false;
    this.frame = start;
    this.playing = true;
  }

  /** Shows the animation, plays it once and hides it again. */
  playOnce(): void {
    this.visible = true;
    this.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(null, () => (this.visible = false)),
    );
  }

  update(elapsed: number): void {
    if (this.isDisposed) {
      stage.removeTicking(this);
      return;
    }
    if (this.finished || !this.node.visible || (!this.times && !this.effectivelyVisible)) return;
    this.time += elapsed * this.timeScale;
    const last = this.end < 0 ? this.clip.frames.length - 1 : Math.min(this.end, this.clip.frames.length - 1);
    for (let guard = 0; guard < 1000; guard++) {
      const length =
        this.clip.interval +
        (this.clip.frames[this._frame]?.delay ?? 0) +
        (this._frame === last ? (this.clip.repeatDelay ?? 0) : 0);
      if (this.time < length || length <= 0) return;
      this.time -= length;
      if (this._frame < last) this._frame++;
      else if (this.times && --this.times === 0) {
        this.finish(last);
        return;
      } else this._frame = this.start;
      this.show();
    }
  }

  override setup(data: ClipChild): void {
    super.setup(data);
    if (data.color) this.color = data.color;
    if (data.frame !== undefined) this.frame = data.frame;
    if (data.playing === false) this.playing = false;
  }

  override stageChanged(onStage: boolean): void {
    this.isOffStage = !onStage;
    if (!this._playing) return;
    if (onStage) stage.addTicking(this);
    else stage.removeTicking(this);
  }

  override dispose(): void {
    this.playing = false;
    super.dispose();
  }

  protected override onSizeChanged(): void {
    if (!this.clip) return;
    this.ratioX = this.width / this.clip.width || 1e-6;
    this.ratioY = this.height / this.clip.height || 1e-6;
  }

  protected override preparePointer(): void {
    NodeInput.of(this.node).area ??= {
      contains: (x, y) => x >= 0 && y >= 0 && x * this.ratioX < this.width && y * this.ratioY < this.height,
    };
  }

  private finish(last: number): void {
    this.finished = true;
    this._frame = this.endAt < 0 ? last : this.endAt;
    this.show();
    const { complete } = this;
    this.complete = undefined;
    complete?.run();
  }

  private show(): void {
    const index = this._frame;
    const frame = this.clip.frames[index];
    if (!frame) return;
    this.pkg!.texture(frame.sprite, this.clip, (texture) => {
      if (!this.isDisposed && this._frame === index) this.sprite.texture = texture;
    });
  }
}
