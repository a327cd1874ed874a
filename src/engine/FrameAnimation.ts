import { Sprite, Texture } from 'pixi.js';
import { Callback } from './Callback';
import { EventDispatcher } from './EventDispatcher';
import { stage } from './Stage';
import { loadFrames, loadedFrames } from './atlasFrames';

/**
 * Plays the frames of an atlas (see `atlasFrames`).
 * Events: 'complete' at the end of every cycle, and the name of a label when its frame is reached.
 * The animation pauses while the sprite has no parent.
 */
export class FrameAnimation extends Sprite {
  readonly events = new EventDispatcher();
  /** Null until `play` was called with the key of a loaded atlas. */
  frames: Texture[] | null = null;
  loop = true;

  private _interval = 50;
  private _index = 0;
  private time = 0;
  private _playing = false;
  private readonly labels = new Map<number, string>();

  constructor() {
    super(Texture.EMPTY);
    this.on('added', this.updateTicking, this);
    this.on('removed', this.updateTicking, this);
  }

  /** Loads an atlas if needed. `complete` runs only on success, and only if this sprite still exists. */
  loadAtlas(url: string, complete?: Callback, key = url): void {
    loadFrames(
      url,
      Callback.of(this, (success: boolean) => {
        if (success && !this.destroyed) complete?.run();
      }),
      key,
    );
  }

  /** Milliseconds per frame. Setting it restarts the time of the current frame. */
  get interval(): number {
    return this._interval;
  }

  set interval(value: number) {
    this._interval = Math.max(value || 0, 1);
    this.time = 0;
  }

  get index(): number {
    return this._index;
  }

  set index(value: number) {
    this._index = value;
    this.show();
  }

  get playing(): boolean {
    return this._playing;
  }

  /** Plays the atlas that was loaded under `key`, from frame `start`. */
  play(key: string, start = 0, loop = true): void {
    this.frames = loadedFrames(key);
    this.replay(start, loop);
  }

  /** Plays the current frames again, from frame `start`. */
  replay(start = 0, loop = true): void {
    this.loop = loop;
    this.time = 0;
    this._playing = true;
    this.index = start;
    this.updateTicking();
  }

  stop(): void {
    this._playing = false;
    this.updateTicking();
  }

  /** Stops the animation and shows no frame. */
  clear(): void {
    this.stop();
    this.frames = null;
    this._index = 0;
    this.texture = Texture.EMPTY;
  }

  /** Sends an event with this name whenever the frame is reached. */
  addLabel(name: string, index: number): void {
    this.labels.set(index, name);
  }

  removeLabel(name?: string): void {
    for (const [index, label] of [...this.labels]) if (name === undefined || label === name) this.labels.delete(index);
  }

  /** Called every frame of the game: shows the pictures that are due after `elapsed` more milliseconds. */
  update(elapsed: number): void {
    const { frames } = this;
    if (!frames?.length) return;
    this.time += elapsed;
    // After a long pause at most one cycle is played: otherwise 'complete' would be sent many times at once.
    if (this.time > this._interval * frames.length) this.time = this._interval * frames.length;
    // The listeners of a label or of 'complete' may stop the animation or play another atlas.
    while (this.time >= this._interval && this._playing && this.frames === frames) {
      this.time -= this._interval;
      if (this._index < frames.length - 1) {
        this._index++;
        this.show();
        this.sendEventOfFrame();
      } else this.endCycle();
    }
  }

  /** Called when the last frame was shown for its time: shows the first one again, or stops at the last one. */
  private endCycle(): void {
    if (this.loop) {
      this._index = 0;
      this.show();
    } else {
      this.stop();
    }
    this.events.event('complete', this);
    // A listener of 'complete' may have stopped the animation.
    const hasBegunAgain = this.loop && this._playing;
    if (hasBegunAgain) this.sendEventOfFrame();
  }

  removeSelf(): void {
    this.parent?.removeChild(this);
  }

  override destroy(options?: Parameters<Sprite['destroy']>[0]): void {
    if (this.destroyed) return;
    this._playing = false;
    stage.removeTicking(this);
    this.events.offAll();
    this.frames = null;
    super.destroy(options);
  }

  private updateTicking(): void {
    if (this._playing && this.parent) stage.addTicking(this);
    else stage.removeTicking(this);
  }

  private show(): void {
    const { frames } = this;
    if (frames?.length) this.texture = frames[Math.max(0, Math.min(this._index, frames.length - 1))];
  }

  /** Sends the event that `addLabel` has set for the shown frame, if any. */
  private sendEventOfFrame(): void {
    const label = this.labels.size ? this.labels.get(this._index) : undefined;
    if (label !== undefined) this.events.event(label, this);
  }
}
