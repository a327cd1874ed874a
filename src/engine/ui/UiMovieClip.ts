import { Sprite, Texture } from 'pixi.js';
import { Callback } from '../Callback';
import { NodeInput } from '../NodeInput';
import { stage } from '../Stage';
import type { ClipChild, MovieClipData } from './PackageFormat';
import { UiObject, SMALLEST_RATIO } from './UiObject';
import type { UiPackage } from './UiPackage';

const MAX_FRAMES_AT_ONCE = 1000;

/**
 * Plays a frame animation from a UI package, endlessly or a number of rounds. It stands still while `playing` is false,
 * after its last round (`finished`), and while the player cannot see it (`isPaused`).
 */
export class UiMovieClip extends UiObject {
  timeScale = 1;

  private readonly sprite: Sprite;
  private _playing = false;
  private frameIndex = 0;
  /** Milliseconds for which the current frame has been shown. */
  private frameTime = 0;
  private firstFrame = 0;
  /** Last frame of a round; -1 for the last one of the clip. */
  private lastFrame = -1;
  /** Number of rounds that are left; 0 to play endlessly. */
  private timesLeft = 0;
  /** Frame that stays after the last round; -1 for the last one of the round. */
  private frameAfterwards = -1;
  private onComplete: Callback | undefined;
  private finished = false;
  /** Whether the animation is not on the stage, for example in a closed window. */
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
    // An animation that ends also plays off the stage, because code may wait for its end.
    if (value && (this.timesLeft || !this.isOffStage)) stage.addTicking(this);
    else stage.removeTicking(this);
  }

  get frame(): number {
    return this.frameIndex;
  }

  set frame(value: number) {
    this.frameIndex = Math.max(0, Math.min(Math.floor(value), this.clip.frames.length - 1));
    this.frameTime = 0;
    this.show();
  }

  override get color(): string {
    return `#${this.sprite.tint.toString(16).padStart(6, '0')}`;
  }

  override set color(value: string) {
    this.sprite.tint = value;
  }

  rewind(): void {
    this.frame = this.firstFrame;
    this.finished = false;
  }

  /** Plays frames `start` to `end` (-1 = last) `times` times (0 = endlessly), then shows frame `endAt` (-1 = `end`). */
  setPlaySettings(start: number, end: number, times: number, endAt = -1, complete?: Callback): void {
    this.firstFrame = start;
    this.lastFrame = end;
    this.timesLeft = times;
    this.frameAfterwards = endAt;
    this.onComplete = complete;
    this.finished = false;
    this.frame = start;
    this.playing = true;
  }

  /** Shows the animation, plays it once from its first frame and hides it again. Then calls `whenOver`. */
  playOnce(whenOver?: Callback): void {
    this.visible = true;
    const end = () => {
      this.visible = false;
      whenOver?.run();
    };
    this.setPlaySettings(0, -1, 1, -1, Callback.of(null, end));
  }

  /** Called every frame of the game while the animation plays: shows the frame that is due. */
  update(elapsed: number): void {
    if (this.isDisposed) {
      stage.removeTicking(this);
      return;
    }
    if (this.finished || this.isPaused) return;
    this.frameTime += elapsed * this.timeScale;
    const last = this.lastFrameOfRound;
    // Several frames can be due after a long pause. The limit keeps a very long one from stopping the game.
    for (let frames = 0; frames < MAX_FRAMES_AT_ONCE; frames++) {
      const length = this.frameLength(last);
      if (this.frameTime < length || length <= 0) return;
      this.frameTime -= length;
      const isRoundOver = this.frameIndex >= last;
      const wasLastRound = isRoundOver && this.countRound();
      if (wasLastRound) {
        this.finish(last);
        return;
      }
      this.frameIndex = isRoundOver ? this.firstFrame : this.frameIndex + 1;
      this.show();
    }
  }

  private get isPaused(): boolean {
    const isEndless = !this.timesLeft;
    // Also in a hidden window, only an endless animation pauses.
    return !this.node.visible || (isEndless && !this.effectivelyVisible);
  }

  private get lastFrameOfRound(): number {
    const clipEnd = this.clip.frames.length - 1;
    return this.lastFrame < 0 ? clipEnd : Math.min(this.lastFrame, clipEnd);
  }

  /** Counts a finished round. Returns whether it was the last one. */
  private countRound(): boolean {
    const isEndless = !this.timesLeft;
    if (isEndless) return false;
    this.timesLeft--;
    return !this.timesLeft;
  }

  /** Milliseconds for which the current frame is shown. The last one stays longer if the clip pauses between rounds. */
  private frameLength(last: number): number {
    const { interval, frames, repeatDelay } = this.clip;
    const pause = this.frameIndex === last ? (repeatDelay ?? 0) : 0;
    return interval + (frames[this.frameIndex]?.delay ?? 0) + pause;
  }

  override setup(data: ClipChild): void {
    super.setup(data);
    if (data.color) this.color = data.color;
    if (data.frame !== undefined) this.frame = data.frame;
    if (data.playing === false) this.playing = false;
  }

  /** Called when the animation is added to the stage or removed from it. A removed animation stops in any case. */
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
    this.ratioX = this.width / this.clip.width || SMALLEST_RATIO;
    this.ratioY = this.height / this.clip.height || SMALLEST_RATIO;
  }

  /** Takes presses on the whole box, even while the picture is still loading. */
  protected override preparePointer(): void {
    NodeInput.of(this.node).area ??= {
      contains: (x, y) => x >= 0 && y >= 0 && x * this.ratioX < this.width && y * this.ratioY < this.height,
    };
  }

  private finish(lastFrame: number): void {
    this.finished = true;
    this.frameIndex = this.frameAfterwards < 0 ? lastFrame : this.frameAfterwards;
    this.show();
    const { onComplete } = this;
    // Forget the callback first, because it may play the clip again with another one.
    this.onComplete = undefined;
    onComplete?.run();
  }

  /** Shows the current frame, or later if its picture must be loaded first. */
  private show(): void {
    const index = this.frameIndex;
    const frame = this.clip.frames[index];
    if (!frame) return;
    this.pkg!.texture(frame.sprite, this.clip, (texture) => {
      if (!this.isDisposed && this.frameIndex === index) this.sprite.texture = texture;
    });
  }
}
