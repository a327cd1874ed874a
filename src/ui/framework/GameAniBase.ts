import { Container, type Rectangle } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ResConfig } from '../../core/ResConfig';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import { FrameAnimation } from '../../engine/FrameAnimation';
import { NodeInput } from '../../engine/NodeInput';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import { loadedFrames } from '../../engine/atlasFrames';

interface LoadedAtlas {
  url: string;
  scene: Record<string, unknown>;
  /** Server time in seconds at which an animation of this atlas last started. */
  time: number;
}

/**
 * The animation of one unit, selected by its pictures (`res`), its direction, and what it does (`behavior`).
 *
 * Each change of these calls `changeLater`, so that several changes in one frame load only one animation. At the end of
 * the frame, `resChange` finds the animation, loads it if necessary, and `doplay` starts it. `playEnd` is called at its
 * end.
 */
export class GameAniBase extends Container {
  /** All requested atlases by URL. `loadResArr` lists the same ones, for the cleanup between scenes. */
  static readonly loadResMap: Record<string, LoadedAtlas> = {};
  static readonly loadResArr: LoadedAtlas[] = [];

  ani: FrameAnimation = new FrameAnimation();
  /** What the unit did before its current behavior. */
  lastBehavior: number | string | null = null;
  /** Whether a change of direction is ignored while the unit attacks, dies or is paused. */
  IsDirNeglect = true;
  _isPause = false;

  /** Id or name of the unit's pictures. */
  protected _res: number | string = '';
  protected _dir: number | null = null;
  protected _behavior: number | string | null = null;
  protected _aniType: string = ResConfig.ANI_HERO;
  /**
   * Whether the animation repeats. Each new behavior sets this; `playAni` can choose otherwise. If the animation does not
   * repeat, `resChange` plays it again at each change.
   */
  protected _loop = true;
  /** Whether the unit only shows the last frame of its animation. */
  protected _playEndFrame = false;
  /** Frame at which `doplay` starts the animation. During a pause, the frame at which it was stopped. */
  protected _curFrame = 0;
  /** Whether the unit reacts to taps, in the area of the first frame. */
  protected _isTouchArea = false;
  /** URL of the animation that is shown or loading. */
  protected _resUrl = '';
  /** Runs once at the end of the animation. */
  protected endHandler: Callback | null = null;

  constructor() {
    super();
    this.addChild(this.ani);
    this.ani.events.on('complete', this, this.playEnd);
  }

  /**
   * Shows a unit: its pictures (`res`), the direction in which it looks, and what it does (`behavior`). With
   * `playEndFrame`, the unit stands still in the last frame of its animation.
   */
  setData(
    res: number | string,
    dir: number,
    behavior: number | string,
    pivotX = BattleConfig.UINIT_PIVOTX,
    pivotY = BattleConfig.UINIT_PIVOTY,
    interval: number = BattleConfig.UNIT_PLAY_FRAME_TIME,
    aniType: string = ResConfig.ANI_HERO,
    playEndFrame = false,
  ): void {
    this.ani.interval = interval;
    this.ani.pivot.set(pivotX, pivotY);
    this._res = res;
    this._dir = dir;
    this._aniType = aniType;
    this._curFrame = 0;
    this._playEndFrame = playEndFrame;
    this.behavior = behavior;
    // Setting the same behavior again draws nothing, but the unit or its direction may be new.
    const hasBehavior = behavior !== '';
    if (hasBehavior) this.changeLater();
  }

  set playEndFrame(value: boolean) {
    this._playEndFrame = value;
  }

  set playEndendHandler(value: Callback | null) {
    this.endHandler = value;
  }

  /** Plays an animation once, or repeatedly with `loop`. An animation that is already running begins again. */
  playAni(
    behavior: number | string,
    dir: number,
    endHandler: Callback | null = null,
    playEndFrame = false,
    loop = false,
  ): void {
    this.behavior = behavior;
    this._dir = dir;
    this.endHandler = endHandler;
    // Setting `behavior` has changed `_loop` too.
    this._loop = loop;
    this._curFrame = 0;
    this._playEndFrame = playEndFrame;
    this.changeLater();
  }

  pause(): void {
    if (this._isPause) return;
    this._curFrame = this.ani.index;
    this.ani.stop();
    this._isPause = true;
  }

  resume(): void {
    if (!this._isPause) return;
    this.ani.replay(this._curFrame, this._loop);
    this._curFrame = 0;
    this._isPause = false;
  }

  get res(): number | string {
    return this._res;
  }

  set res(value: number | string) {
    this._res = value;
    this.changeLater();
  }

  get dir(): number | null {
    return this._dir;
  }

  set dir(value: number) {
    if (value === this._dir) return;
    const exists = BattleConfig.ANI_RES_DIR_SCALEX[value] !== undefined;
    if (!exists) {
      console.debug(`no such direction: ${value}`);
      return;
    }
    const keepsDirection = isPlayedOnce(this._behavior) || this._isPause;
    if (this.IsDirNeglect && keepsDirection) return;
    this._dir = value;
    this.changeLater();
  }

  get loop(): boolean {
    return this._loop;
  }

  set loop(value: boolean) {
    this._loop = value;
  }

  get aniType(): string {
    return this._aniType;
  }

  get behavior(): number | string | null {
    return this._behavior;
  }

  set behavior(value: number | string) {
    if (value === this._behavior) return;
    this.lastBehavior = this._behavior;
    this._behavior = value;
    this._loop = !isPlayedOnce(value);
    this.changeLater();
  }

  set IsTouchArea(value: boolean) {
    this._isTouchArea = value;
  }

  /**
   * Called at the end of a frame in which the unit, its direction or its behavior has changed. Plays the new animation,
   * and loads it first if necessary.
   */
  resChange(): void {
    const { ani } = this;
    if (ani.destroyed || this._res === '' || this._behavior === null || this._dir === null) return;
    // The pictures for one side are mirrored for the other side.
    const mirroring = BattleConfig.ANI_RES_DIR_SCALEX[this._dir];
    ani.scale.x = mirroring * Math.abs(ani.scale.x);
    const url = ResConfig.getAniUrl(this._res, this._behavior, this._dir, this._aniType);
    const isLoaded = loadedFrames(url) !== null;
    const isAlreadyShown = url === this._resUrl && isLoaded;
    if (isAlreadyShown) {
      // Each attack begins anew, but a march just continues.
      const playsOnce = !this._loop;
      if (playsOnce) this.doplay();
      return;
    }
    this._resUrl = url;
    if (isLoaded) this.createAnimation(url);
    else this.loadAnimation(url);
  }

  /** Loads an animation. `createAnimation` then plays it. */
  private loadAnimation(url: string): void {
    if (!GameAniBase.loadResMap[url]) {
      const atlas = { url, scene: {}, time: 0 };
      GameAniBase.loadResMap[url] = atlas;
      GameAniBase.loadResArr.push(atlas);
    }
    this.ani.loadAtlas(url, Callback.of(this, this.createAnimation, [url]), url);
    // Until then, the unit stands still in a frame of its previous animation.
    this.ani.index = 1;
  }

  /** Called when an animation is loaded. */
  createAnimation(url: string): void {
    const hasChangedMeanwhile = url !== this._resUrl;
    if (hasChangedMeanwhile || this.destroyed) return;
    this.doplay();
    const [firstFrame] = this.ani.frames ?? [];
    if (this._isTouchArea && firstFrame)
      NodeInput.of(this.ani).area = (firstFrame.trim ?? firstFrame.orig) as Rectangle;
  }

  /** Starts the loaded animation, or shows its last frame if `playEndFrame` is set. */
  doplay(): void {
    const frames = loadedFrames(this._resUrl);
    if (!frames?.length) return;
    if (this.ani.destroyed) {
      report(`${this._resUrl} has nothing left to play on`);
      return;
    }
    // Notes when the atlas was last used.
    const atlas = GameAniBase.loadResMap[this._resUrl];
    if (atlas) atlas.time = TimeUtil.curStimeStamp;
    this._isPause = false;
    if (this._playEndFrame) this.ani.play(this._resUrl, frames.length - 1, false);
    else this.ani.play(this._resUrl, this._curFrame, this._loop);
  }

  /** Called at the end of the animation. */
  playEnd(): void {
    const { endHandler } = this;
    if (!endHandler) return;
    // Nothing repeats now. But if this stayed false, the next `resChange` would play the finished animation again.
    this._loop = true;
    this.endHandler = null;
    endHandler.run();
  }

  /** Removes the unit, so that this object can show another one later. */
  clean(): void {
    timer.clear(this, this.resChange);
    this.ani.clear();
    this.endHandler = null;
    this._behavior = null;
    this._res = '';
    this._resUrl = '';
    this._isPause = false;
    this._curFrame = 0;
  }

  override destroy(): void {
    if (this.destroyed) return;
    timer.clearAll(this);
    super.destroy({ children: true });
  }

  private changeLater(): void {
    timer.callLater(this, this.resChange);
  }
}

/** Attacks and deaths are played once. All other animations repeat. */
function isPlayedOnce(behavior: number | string | null): boolean {
  return behavior === BattleConfig.UNIT_BEHAVIOR_ATTACK || behavior === BattleConfig.UNIT_BEHAVIOR_DEAD;
}
