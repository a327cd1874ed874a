import type { BLEND_MODES, Container } from 'pixi.js';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { FrameAnimation } from '../../engine/FrameAnimation';
import { report } from '../../engine/report';
import { Tween } from '../../engine/Tween';
import { CharData } from '../../player/CharData';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleFormula } from '../sim/BattleFormula';
import { playSoundOfEffect } from './battleSounds';
import { loadFrames } from '../../engine/atlasFrames';

type EffectRow = RowOf<typeof TemplateReader.EFFECT>;
type Id = number | string;

interface Point {
  x: number;
  y: number;
}

/** The fields of a unit's animation (`BattleAniBase`) that effects use. */
export interface EffectUnit extends Point {
  dir: number | null;
  /** Size of the unit's figure compared with its drawing, for which `data` has the measures. */
  figureSize?: number;
  data?: { width_half: number; height: number; skPtArr: ArrayLike<ArrayLike<number>> } | null;
  /** Effect of the last projectile that hit the unit. While it is visible, further projectiles show no hit effect. */
  bullethitEffAni?: BattleEffectPlay | null;
}

const { ANI_RES_DIR, ANI_RES_DIR_SCALEX, DIR_UP, DIR_UP_RIGHT, DIR_UP_LEFT } = BattleConfig;
const BLENDS: Record<string, BLEND_MODES> = {
  lighter: 'add',
  add: 'add',
  screen: 'screen',
  multiply: 'multiply',
};
/** Arguments `dir` and `autoRemove` of `create`, for an effect that flies and ends when it has arrived. */
const NO_DIRECTION = 0;
const STAYS = false;
const MAX_RECOVERED_PER_CALL = 100;
/** Height of a hero in pixels. Hit effects are drawn for this height and scaled down for smaller units. */
const HERO_HEIGHT = 92;

/**
 * A short animation described by a row of the effect table. Ended effects are kept in a pool and reused. Code that
 * keeps a reference must check `inrecover`: true means that the effect has ended.
 */
export class BattleEffectPlay extends FrameAnimation {
  /** The effect is not turned. It is drawn above the ground, at a share of the unit's height. */
  static readonly ETYPE_NO_DIR = 0;
  /** The effect is turned to the angle of the flight or attack, and begins at the weapon. */
  static readonly ETYPE_360_DIR = 1;
  /** The effect has its own pictures for each direction. */
  static readonly ETYPE_8_DIR = 2;
  /** The effect covers the whole field. For defenders it is mirrored on both axes. */
  static readonly ETYPE_FULL_XY = 3;

  static readonly WHERE_USE_BATTLE = 0;
  static readonly WHERE_USE_CITYWAR = 1;
  static readonly WHERE_USE_HOME = 2;
  static readonly WHERE_USE_RMAP = 3;

  private static readonly _pool: Record<string, BattleEffectPlay[]> = {};
  private static readonly _inuse: Record<string, BattleEffectPlay[]> = {};
  private static _gid = 0;

  _id = 0;
  playScene = BattleEffectPlay.WHERE_USE_BATTLE;
  effid: Id = 0;
  dir = 0;
  res = '';
  resurl = '';
  inrecover = false;
  parentsArr: readonly Container[] = [];
  autoRemove = true;
  endHandler: Callback | null = null;
  bezierFrom: Point | null = null;
  bezierP1: Point | null = null;
  bezierTo: Point | null = null;

  constructor(readonly tempData: EffectRow) {
    super();
    this.events.on('complete', this, this.oncePlayEnd);
  }

  // Creating effects

  /**
   * Takes an effect from the pool and adds it to one of the layers `parents`. The caller must place it. `dir` is the
   * direction of its unit. With `autoRemove`, the effect disappears when it has been played once. Returns null for an
   * unknown effect.
   */
  static create(
    effectId: Id,
    parents: readonly Container[],
    dir = 0,
    autoRemove = true,
    endHandler: Callback | null = null,
    skipInEasyMode = true,
  ): BattleEffectPlay | null {
    // The simple display, which the player can switch on, only plays the sound.
    playSoundOfEffect(effectId);
    const isSimpleDisplay = Number(CharData.RMapEasyModel);
    if (skipInEasyMode && isSimpleDisplay) return null;

    const row = TemplateReader.getTemplateById(TemplateReader.EFFECT, effectId);
    if (!row) return null;
    const hasDirections = row.etype === BattleEffectPlay.ETYPE_8_DIR;
    const res = hasDirections ? `${row.name}_${ANI_RES_DIR[dir]}` : row.name;

    const effect = BattleEffectPlay.takeFromPool(row, res).setTo(effectId);
    effect.blendMode = BLENDS[row.BlendMode] ?? 'normal';
    Object.assign(effect, { parentsArr: parents, res, dir, autoRemove, endHandler });
    effect.loadFrames();
    const layerNumber = hasDirections ? layerForDirection(dir) : row.Hierarchy;
    parents[layerNumber - 1]?.addChild(effect);
    return effect;
  }

  /** Effects with the same pictures (`res`) share a pool. */
  private static takeFromPool(row: EffectRow, res: string): BattleEffectPlay {
    const idle = (BattleEffectPlay._pool[res] ??= []);
    const inUse = (BattleEffectPlay._inuse[res] ??= []);
    const effect = idle.pop() ?? new BattleEffectPlay(row);
    effect.inrecover = false;
    effect.visible = true;
    effect.alpha = 1;
    effect.scale.set(1);
    inUse.push(effect);
    return effect;
  }

  /** Begins to play as soon as the pictures are loaded. */
  private loadFrames(): void {
    const url = ResConfig.getEffectUrl(this.res);
    this.resurl = url;
    const { _id: requestedFor } = this;
    const loaded = (success: boolean) => {
      // This object may have been reused for another effect meanwhile.
      const isStillNeeded = this._id === requestedFor && !this.inrecover;
      if (success && isStillNeeded) this.loadUnitEffectCom();
    };
    loadFrames(url, Callback.of(null, loaded));
  }

  /** Shows an effect in a battle. `height` is the height of the unit over which it is placed, or 0. */
  static playEffect(
    effectId: Id,
    parents: readonly Container[],
    x: number,
    y: number,
    height: number,
    autoRemove = true,
    dir = 0,
    endHandler: Callback | null = null,
    skipInEasyMode = true,
  ): BattleEffectPlay | null {
    const effect = BattleEffectPlay.create(effectId, parents, dir, autoRemove, endHandler, skipInEasyMode);
    return effect?.placeAt(x, y, height) ?? null;
  }

  static playCityWarEff(effectId: Id, parents: readonly Container[], x: number, y: number, height: number): void {
    const effect = BattleEffectPlay.create(effectId, parents);
    effect?.playIn(BattleEffectPlay.WHERE_USE_CITYWAR).placeAt(x, y, height);
  }

  /** Shows an effect in the player's home town, where the play speed of battles does not matter. */
  static playHomeEffect(
    effectId: Id,
    parents: readonly Container[],
    x: number,
    y: number,
    height: number,
    autoRemove = true,
    dir = 0,
  ): BattleEffectPlay | null {
    const effect = BattleEffectPlay.create(effectId, parents, dir, autoRemove);
    return effect?.playIn(BattleEffectPlay.WHERE_USE_HOME).placeAt(x, y, height) ?? null;
  }

  /** Shows an effect on the field map, where the play speed of battles does not matter. */
  static playRmapEffect(
    effectId: Id,
    parents: readonly Container[],
    x: number,
    y: number,
    height: number,
    autoRemove = true,
    dir = 0,
  ): BattleEffectPlay | null {
    const effect = BattleEffectPlay.create(effectId, parents, dir, autoRemove);
    return effect?.playIn(BattleEffectPlay.WHERE_USE_RMAP).placeAt(x, y, height) ?? null;
  }

  /** Shows the attack of a unit towards a point. */
  static playAtkEffect(
    effectId: Id,
    parents: readonly Container[],
    unit: EffectUnit,
    toX: number,
    toY: number,
  ): BattleEffectPlay | null {
    const { data } = unit;
    const row = TemplateReader.getTemplateById(TemplateReader.EFFECT, effectId);
    if (!data || !row) return null;
    const dir = unit.dir ?? 0;
    const angle = angleTo(unit, { x: toX, y: toY });
    const { x, y } = skillPoint(row, unit);
    const effect = BattleEffectPlay.create(effectId, parents, dir);
    return effect?.playEffectNew(x, y, data.width_half, data.height, parents, dir, angle) ?? null;
  }

  /**
   * Shows a hit on a unit, smaller on small units. With `single`, shows nothing while the unit's previous hit effect is
   * still visible.
   */
  static playHitEff(
    effectId: Id,
    parents: readonly Container[],
    unit: EffectUnit,
    single: boolean,
  ): BattleEffectPlay | null {
    const isPreviousVisible = !!unit.bullethitEffAni?.parent;
    if (single && isPreviousVisible) return null;
    const dir = unit.dir ?? 0;
    const effect = BattleEffectPlay.create(effectId, parents, dir);
    const height = unit.data?.height ?? 0;
    effect?.placeAt(unit.x, unit.y, height * (unit.figureSize ?? 1));
    const size = Math.min(1, height / HERO_HEIGHT);
    effect?.scale.set(effect.scale.x * size, effect.scale.y * size);
    // The next call with `single` looks here whether this effect is still visible.
    if (single) unit.bullethitEffAni = effect;
    return effect;
  }

  /**
   * Shows a projectile that flies from one unit to another in `duration` ms. Returns null if the units are so close
   * that the projectile's picture would not fit between them.
   */
  static playBulletEffect(
    effectId: Id,
    parents: readonly Container[],
    fromUnit: EffectUnit | null,
    toUnit: EffectUnit,
    duration: number,
    scaleFactor = 1,
  ): BattleEffectPlay | null {
    if (!fromUnit?.data) {
      report(`playBulletEffect ${effectId}`);
      return null;
    }
    const row = TemplateReader.getTemplateById(TemplateReader.EFFECT, effectId);
    if (!row) return null;

    // From the tip of the weapon to the chest of the target.
    const start = skillPoint(row, fromUnit);
    const aim = chestOf(toUnit);
    const distance = BattleFormula.calcDistance(start.x, start.y, aim.x, aim.y);
    const distanceInPictures = distance / row.width;
    const isTooClose = distanceInPictures < BattleConfig.COEF_EFF_DIS_WIDTH;
    if (isTooClose) return null;

    const effect = BattleEffectPlay.create(effectId, parents, NO_DIRECTION, STAYS);
    if (!effect) return null;
    const { width_half, height } = fromUnit.data;
    effect.playEffectNew(start.x, start.y, width_half, height, parents, fromUnit.dir ?? 0, angleTo(start, aim));
    effect.scale.set(effect.scale.x * scaleFactor, effect.scale.y * scaleFactor);
    // Ends in front of the target, so that the picture does not pass through it.
    const end = flightEnd(start, aim, row.width * BattleConfig.SCALE_EFF);
    Tween.to(effect, end, Math.ceil(duration), undefined, Callback.of(effect, effect.playEnd));
    return effect;
  }

  /** Shows an effect that flies along a curve. The curve bends towards the point `control`. */
  static playBezierEffect(
    effectId: Id,
    parents: readonly Container[],
    from: Point,
    to: Point,
    control: Point,
    duration: number,
    _unused = 1,
  ): BattleEffectPlay | null {
    const effect = BattleEffectPlay.create(effectId, parents, NO_DIRECTION, STAYS);
    if (!effect) return null;
    effect.placeAt(from.x, from.y, 0);
    effect.bezierFrom = from;
    effect.bezierP1 = control;
    effect.bezierTo = to;
    // The setter of `factor` moves the effect.
    Tween.to(effect, { factor: 1 }, duration, undefined, Callback.of(effect, effect.playEnd));
    return effect;
  }

  // Effects in the battle editor

  /** `playAtkEffect` for the battle editor, which has no units and passes their measures instead. */
  static playAtkEffectTest(
    effectId: Id,
    parents: readonly Container[],
    x: number,
    y: number,
    dir: number,
    widthHalf: number,
    height: number,
    toX: number,
    toY: number,
    skPtArr: ArrayLike<ArrayLike<number>>,
  ): BattleEffectPlay | null {
    const unit = { x, y, dir, data: { width_half: widthHalf, height, skPtArr } };
    return BattleEffectPlay.playAtkEffect(effectId, parents, unit, toX, toY);
  }

  /** `playHitEff` for the battle editor, which has no units and passes their measures instead. */
  static playHitEffTest(
    effectId: Id,
    parents: readonly Container[],
    x: number,
    y: number,
    height: number,
  ): BattleEffectPlay | null {
    return BattleEffectPlay.playHitEff(effectId, parents, targetAt(x, y, height), true);
  }

  /** `playBulletEffect` for the battle editor, which has no units and passes their measures instead. */
  static playBulletEffectTest(
    effectId: Id,
    parents: readonly Container[],
    x: number,
    y: number,
    dir: number,
    widthHalf: number,
    height: number,
    toX: number,
    toY: number,
    toHeight: number,
    duration: number,
    skPtArr: ArrayLike<ArrayLike<number>>,
  ): BattleEffectPlay | null {
    const fromUnit = { x, y, dir, data: { width_half: widthHalf, height, skPtArr } };
    const toUnit = targetAt(toX, toY, toHeight);
    return BattleEffectPlay.playBulletEffect(effectId, parents, fromUnit, toUnit, duration);
  }

  static recoverAllInUse(): void {
    for (const inUse of Object.values(BattleEffectPlay._inuse)) {
      for (let remaining = MAX_RECOVERED_PER_CALL; remaining > 0 && inUse.length; remaining--)
        inUse.pop()!.recover(false);
    }
  }

  // Playing an effect

  setTo(effectId: Id): this {
    this._id = ++BattleEffectPlay._gid;
    this.effid = effectId;
    return this;
  }

  /**
   * Places an effect that has just been created over the point where a unit stands, at a share of the unit's height
   * (`hoffset`: −0.5 is half-way up). `angle` is the direction of a flight or attack.
   */
  playEffectNew(
    x: number,
    y: number,
    _widthHalf: number,
    height: number,
    _parents: readonly Container[],
    dir = 0,
    angle = 0,
  ): this {
    const { etype, scale } = this.tempData;
    const size = BattleConfig.SCALE_EFF * scale;
    this.placeOver(x, y, height);
    this.angle = etype === BattleEffectPlay.ETYPE_360_DIR ? angle : 0;
    // Pictures exist for one side of the unit and are mirrored for the other.
    const mirroring = etype === BattleEffectPlay.ETYPE_8_DIR ? ANI_RES_DIR_SCALEX[dir] : 1;
    this.scale.set(size * mirroring, size);
    return this;
  }

  /** Places the effect over the point where a unit of this height stands. */
  private placeOver(x: number, y: number, height: number): void {
    const { etype, hoffset, footX, footY } = this.tempData;
    const offsetY = hoffset * height;
    const hasNoDirection = etype === BattleEffectPlay.ETYPE_NO_DIR;
    if (hasNoDirection) {
      // As part of the pivot, the offset is scaled together with the effect.
      this.position.set(x, y);
      this.pivot.set(footX, Math.floor(footY - offsetY));
    } else {
      this.position.set(x, Math.floor(y + offsetY));
      this.pivot.set(footX, footY);
    }
  }

  /** Places the effect over a unit of this height, in the direction in which it was created. */
  private placeAt(x: number, y: number, height: number): this {
    return this.playEffectNew(x, y, 0, height, this.parentsArr, this.dir);
  }

  /** Called when the atlas has been loaded. */
  loadUnitEffectCom(): void {
    this.interval = this.frameTime();
    this.play(this.resurl);
  }

  oncePlayEnd(): void {
    if (this.autoRemove) this.playEnd();
  }

  playEnd(): void {
    const { endHandler } = this;
    this.endHandler = null;
    endHandler?.runWith(this);
    this.recover();
  }

  /** Ends the effect and returns it to the pool. `recoverAllInUse` removes it from the list of used effects itself. */
  recover(removeFromInUse = true): void {
    if (this.inrecover) return;
    this.stop();
    Tween.clearAll(this);
    this.removeSelf();
    this.inrecover = true;
    (BattleEffectPlay._pool[this.res] ??= []).push(this);
    if (!removeFromInUse) return;
    const inUse = BattleEffectPlay._inuse[this.res] ?? [];
    const position = inUse.findIndex((other) => other._id === this._id);
    if (position >= 0) inUse.splice(position, 1);
  }

  /** Ends the effect without returning it to the pool. */
  clean(): void {
    this.stop();
    Tween.clearAll(this);
    this.removeSelf();
    this.endHandler = null;
    this.playScene = BattleEffectPlay.WHERE_USE_BATTLE;
    this.effid = 0;
    this.res = '';
    this.resurl = '';
    this.parentsArr = [];
  }

  get factor(): number {
    return 0;
  }

  /** Moves the effect along its curved path: 0 is the start of the path, 1 its end. */
  set factor(t: number) {
    const { bezierFrom: from, bezierP1: control, bezierTo: to } = this;
    if (!from || !control || !to) return;
    const distanceLeft = BattleFormula.calcDistance(this.x, this.y, to.x, to.y);
    const hasArrived = distanceLeft <= this.tempData.width;
    if (hasArrived) {
      Tween.clearAll(this);
      this.playEnd();
      return;
    }
    const onCurve = (start: number, bend: number, end: number) =>
      (1 - t) ** 2 * start + 2 * t * (1 - t) * bend + t * t * end;
    this.position.set(onCurve(from.x, control.x, to.x), onCurve(from.y, control.y, to.y));
    // The effect points along the curve.
    this.angle = BattleFormula.calAngle(
      from.x + (control.x - from.x) * t,
      from.y + (control.y - from.y) * t,
      control.x + (to.x - control.x) * t,
      control.y + (to.y - control.y) * t,
    );
  }

  private playIn(scene: number): this {
    this.playScene = scene;
    this.interval = this.frameTime();
    return this;
  }

  private frameTime(): number {
    const { EFF_PLAY_FRAME_TIME, PLAY_SPEED_NOW } = BattleConfig;
    if (this.playScene === BattleEffectPlay.WHERE_USE_BATTLE) return Math.ceil(EFF_PLAY_FRAME_TIME / PLAY_SPEED_NOW);
    if (this.playScene !== BattleEffectPlay.WHERE_USE_CITYWAR) return EFF_PLAY_FRAME_TIME;
    return Math.ceil(EFF_PLAY_FRAME_TIME / ManageBasis.classes.CityWarLogic.PLAY_SPEED);
  }
}

/** Number of the layer for an effect with pictures for each direction: 1 is above the units, 2 below them. */
function layerForDirection(dir: number): number {
  const isSeenFromBehind = dir === DIR_UP || dir === DIR_UP_RIGHT || dir === DIR_UP_LEFT;
  return isSeenFromBehind ? 1 : 2;
}

/** Point at which projectiles aim: two thirds of the unit's height above the ground. */
function chestOf({ x, y, data, figureSize = 1 }: EffectUnit): Point {
  const height = (data?.height ?? 0) * figureSize;
  return { x, y: Math.floor(y - (2 * height) / 3) };
}

/** The flight of a projectile ends before the target by its picture's width, so that it does not pass through it. */
function flightEnd(start: Point, aim: Point, pictureWidth: number): { x: number; y: number } {
  const [x, y] = BattleFormula.calNearestAtkPoint(start.x, start.y, aim.x, aim.y, pictureWidth);
  return { x, y };
}

/** A target for the battle editor. Only its place and its height matter. */
const targetAt = (x: number, y: number, height: number): EffectUnit => ({
  x,
  y,
  dir: 0,
  data: { width_half: 0, height, skPtArr: [] },
});

/** Direction from one point to another, in degrees from 0 to 360. */
const angleTo = (from: Point, to: Point): number => (360 + BattleFormula.calAngle(from.x, from.y, to.x, to.y)) % 360;

/** Start point of an attack: the unit's position or the tip of its weapon. */
function skillPoint(row: EffectRow, unit: EffectUnit): Point {
  const dir = unit.dir ?? 0;
  const point = row.etype === BattleEffectPlay.ETYPE_360_DIR ? unit.data?.skPtArr[Number(ANI_RES_DIR[dir])] : undefined;
  if (!point) return { x: unit.x, y: unit.y };
  const { figureSize = 1 } = unit;
  return { x: unit.x + point[0] * ANI_RES_DIR_SCALEX[dir] * figureSize, y: unit.y + point[1] * figureSize };
}
