import { EventDispatcher } from './EventDispatcher';
import { platform } from './Platform';
import { report } from './report';
import { timer } from './Timers';
import { Tween } from './Tween';

interface Ticking {
  /** Called every frame; `elapsed` is the time since the last frame in milliseconds. */
  update(elapsed: number): void;
}

const FRAMES_PER_SECOND = { fast: 60, slow: 30 };

/** Runs the game frame by frame. Animations join with `addTicking` while they play. */
export abstract class FrameLoop extends EventDispatcher {
  frameRate: 'fast' | 'slow' = 'fast';
  /** Duration of the last frame in milliseconds, without an upper limit. */
  lastFrameMs = 1000 / 60;

  private readonly ticking = new Set<Ticking>();
  private lastFrameAt = 0;
  private nextFrameAt = 0;
  private running = false;

  /** Starts the game's frames, which then never end. */
  run(): void {
    if (this.running) return;
    this.running = true;
    this.lastFrameAt = 0;
    const frame = (time: number) => {
      platform.requestFrame(frame);
      this.offerFrame(time);
    };
    platform.requestFrame(frame);
  }

  /** Called for every frame that the device offers. Frames beyond `frameRate` are skipped. */
  offerFrame(time: number): void {
    const interval = 1000 / FRAMES_PER_SECOND[this.frameRate];
    // Devices may offer a frame up to a millisecond early.
    const isEarly = time + 1 < this.nextFrameAt;
    if (isEarly) return;
    // A late frame does not delay the next one. After a pause, the missed frames are not made up for.
    this.nextFrameAt = Math.max(this.nextFrameAt + interval, time - interval);
    const isFirstFrame = !this.lastFrameAt;
    const elapsed = isFirstFrame ? interval : time - this.lastFrameAt;
    this.lastFrameAt = time;
    this.frame(elapsed);
  }

  /** Runs one frame: first timers, then tweens, animations and `callLater` calls, last the drawing. */
  frame(elapsed: number): void {
    this.lastFrameMs = elapsed;
    timer._update(elapsed);
    const scaled = elapsed * timer.scale;
    Tween._update(scaled);
    // Loop over a copy. An item that is removed and added again during the loop would otherwise run twice in this
    // frame.
    for (const item of [...this.ticking]) {
      if (!this.ticking.has(item)) continue;
      try {
        item.update(scaled);
      } catch (error) {
        this.ticking.delete(item);
        report('an animation failed', error);
      }
    }
    timer._flush();
    this.endFrame();
  }

  /** Draws the frame. */
  protected abstract endFrame(): void;

  addTicking(item: Ticking): void {
    this.ticking.add(item);
  }

  removeTicking(item: Ticking): void {
    this.ticking.delete(item);
  }

  get tickingCount(): number {
    return this.ticking.size;
  }
}
