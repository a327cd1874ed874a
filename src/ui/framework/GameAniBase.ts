import { Container, type Rectangle } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ResConfig } from '../../core/ResConfig';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import { FrameAnimation } from '../../engine/FrameAnimation';
import { NodeInput } from '../../engine/NodeInput';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';

interface LoadedAtlas {
  url: string;
  scene: Record<string, unknown>;
  /** Server time in seconds at which an animation of this atlas last started. */
  time: number;
}

/**
 * The animation of one unit, selected by its resource, behavior and direction. Several changes in one frame load only
 * one animation.
 */
export class GameAniBase extends Container {
  /** All requested atlases, for the cleanup between scenes. */
  static readonly loadResMap: Record<string, LoadedAtlas> = {};
  static readonly loadResArr: LoadedAtlas[] = [];

  ani: FrameAnimation = new FrameAnimation();
  lastBehavior: number | string | null = null;
  /** Whether a change of direction is ignored while the unit attacks, dies or is paused. */
  IsDirNeglect = true;
  _isPause = false;

  protected _res: number | string = '';
  protected _dir: number | null = null;
  protected _behavior: number | string | null = null;
  protected _aniType: string = ResConfig.ANI_HERO;
  protected _loop = true;
  protected _playEndFrame = false;
  protected _curFrame = 0;
  protected _isTouchArea = false;
  protected _resUrl = '';
  protected endHandler: Callback | null = null;

  constructor() {
    super();
    this.addChild(this.ani);
    this.ani.events.on('complete', this, this.playEnd);
  }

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
    if (behavior !== '') this.changeLater();
  }

  set playEndFrame(value: boolean) {
    this._playEndFrame = value;
  }

  set playEndendHandler(value: Callback | null) {
    this.endHandler = value;
  }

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
    this.ani.play(this._curFrame, this._loop);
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
    if (BattleConfig.ANI_RES_DIR_SCALEX[value] === undefined) {
      console.debug(`no such direction: ${value}`);
      return;
    }
    const busy =
      this._behavior === BattleConfig.UNIT_BEHAVIOR_ATTACK ||
      this._behavior === BattleConfig.UNIT_BEHAVIOR_DEAD ||
      this._isPause;
    if (this.IsDirNeglect && busy) return;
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
    this._loop = value !== BattleConfig.UNIT_BEHAVIOR_ATTACK && value !== BattleConfig.UNIT_BEHAVIOR_DEAD;
    this.changeLater();
  }

  set IsTouchArea(value: boolean) {
    this._isTouchArea = value;
  }

  resChange(): void {
    const { ani } = this;
    if (ani.destroyed || this._res === '' || this._behavior === null || this._dir === null) return;
    ani.scale.x = BattleConfig.ANI_RES_DIR_SCALEX[this._dir] * Math.abs(ani.scale.x);
    const url = ResConfig.getAniUrl(this._res, this._behavior, this._dir, this._aniType);
    const ready = FrameAnimation.framesOf(url) !== null;
    if (url === this._resUrl && ready) {
      if (!this._loop) this.doplay();
      return;
    }
    this._resUrl = url;
    if (ready) {
      this.createAnimation(url);
      return;
    }
    if (!GameAniBase.loadResMap[url]) {
      const entry = { url, scene: {}, time: 0 };
      GameAniBase.loadResMap[url] = entry;
      GameAniBase.loadResArr.push(entry);
    }
    ani.loadAtlas(url, Callback.of(this, this.createAnimation, [url]), url);
    ani.index = 1;
  }

  createAnimation(url: string): void {
    // The unit has changed its animation while this one was loading.
    if (url !== this._resUrl || this.destroyed) return;
    this.doplay();
    const [first] = this.ani.frames ?? [];
    if (this._isTouchArea && first) NodeInput.of(this.ani).area = (first.trim ?? first.orig) as Rectangle;
  }

  doplay(): void {
    const frames = FrameAnimation.framesOf(this._resUrl);
    if (!frames?.length) return;
    if (this.ani.destroyed) {
      report(`${this._resUrl} has nothing left to play on`);
      return;
    }
    const entry = GameAniBase.loadResMap[this._resUrl];
    if (entry) entry.time = TimeUtil.curStimeStamp;
    this._isPause = false;
    if (this._playEndFrame) this.ani.play(frames.length - 1, false, this._resUrl);
    else this.ani.play(this._curFrame, this._loop, this._resUrl);
  }

  playEnd(): void {
    const { endHandler } = this;
    if (!endHandler) return;
    this._loop = true;
    this.endHandler = null;
    endHandler.run();
  }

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
