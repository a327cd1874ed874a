import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';

interface Shaken {
  x: number;
  y: number;
}

/** Shakes a display object up and down for a moment. */
export class ShakeCamera {
  private static instance: ShakeCamera | null = null;

  _camera: Shaken | null = null;
  _init_camera_x = 0;
  _init_camera_y = 0;
  _shakeTime = 0;
  _extent = 10;
  _enableShake = false;

  static get ins(): ShakeCamera {
    return (ShakeCamera.instance ??= new ShakeCamera());
  }

  /** Shakes `camera` for `time` ms by up to `extent` pixels. Another object that is still shaking stops. */
  init(camera: Shaken, time = 200, extent = 10): void {
    const isShakingAlready = this._enableShake && this._camera === camera;
    // Keep the stored position if this object is already shaking: its current position is displaced.
    if (!isShakingAlready) {
      if (this._enableShake) this.restorePosition();
      this._init_camera_x = camera.x;
      this._init_camera_y = camera.y;
    }
    this._camera = camera;
    this._shakeTime = time;
    this._extent = extent;
    this.enableShake(true);
  }

  enableShake(on: boolean): void {
    this._enableShake = on;
    if (on) timer.frameLoop(1, this, this.step);
    else timer.clear(this, this.step);
  }

  /** Call this after moving a display object: if it is shaking, it returns to the new position. */
  moved(camera: Shaken): void {
    if (!this._enableShake || this._camera !== camera) return;
    this._init_camera_x = camera.x;
    this._init_camera_y = camera.y;
  }

  /** Moves the object to a random height in each frame, and back to its place at the end. */
  private step(): void {
    const camera = this._camera;
    if (!camera || this._shakeTime <= 0) return;
    this._shakeTime -= stage.lastFrameMs;
    if (this._shakeTime <= 0) {
      this.restorePosition();
      this.enableShake(false);
      return;
    }
    camera.x = this._init_camera_x;
    camera.y = Math.floor(this._init_camera_y - this._extent / 2 + this._extent * Math.random());
  }

  private restorePosition(): void {
    if (!this._camera) return;
    this._camera.x = this._init_camera_x;
    this._camera.y = this._init_camera_y;
  }
}
