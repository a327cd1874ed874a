import { Callback } from '../../engine/Callback';
import { clamp } from '../../engine/clamp';
import { timer } from '../../engine/Timers';
import { BattleBuffLogic } from '../sim/BattleBuffLogic';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BattleEffectPlay } from './BattleEffectPlay';
import type { BattleHpBar } from './BattleHpBar';
import type { BattleNameField } from './BattleNameField';
import type { BattleShadow } from './BattleShadow';
import { BattleTimer } from './BattleTimer';
import { BattleTween } from './BattleTween';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic } from './BattleViewLogic';
import { FALL_SOUND, playBattleSound } from './battleSounds';
import { isOnLeft } from './sides';
import { FigureWithBuffs, type EffectLayers } from './FigureWithBuffs';
import { BattleBuffConfig } from '../sim/BattleBuffConfig';

const {
  UNIT_BEHAVIOR_STAND: STAND,
  UNIT_BEHAVIOR_RUN: RUN,
  UNIT_BEHAVIOR_ATTACK: ATTACK,
  UNIT_BEHAVIOR_DEAD: DEAD,
  UNIT_BEHAVIOR_WIN: WIN,
} = BattleConfig;
const SUMMON_DELAY_MS = 360;
/**
 * A unit that is hit flushes for a moment, but keeps the colours by which players know it. A tint is faster than a
 * colour matrix.
 */
const HIT_TINT = 0xffd2c6;
const KNOCK_BACK_PIXELS = 5;
const IN_FRONT = 1000;
/** Height above the ground at which a charging unit's trail is shown. */
const TRAIL_HEIGHT = 40;
const SHIELD_EFFECT_MS = 500;
const SHIELD_ALPHA = 0.6;
/** Argument `autoRemove` of `playEffect` for an effect that stays until its `recover` is called. */
const STAYS = false;
/** Opacity of units that live only for a limited time. */
const SHORT_LIVED_ALPHA = 0.7;
const clock = BattleTimer._instance;

/** Kind of attack that a unit's animation shows (`atkType`). */
export enum AttackType {
  NORMAL = 1,
  POWER_SKILL = 2,
  CONNECT_SKILL = 3,
}

/** How far the death of a unit has been shown (`dieState`). */
export enum DieState {
  NONE = 0,
  FALLING = 1,
  FADING = 2,
  HIDDEN = 3,
}

/**
 * The animated figure of one battle unit on the screen: it stands, runs, attacks, falls and cheers. The figure reads
 * the unit's data and never changes them. Its shadow, bars and effects follow it, see `syncPoint`.
 */
export class BattleAniBase extends FigureWithBuffs {
  dieState = DieState.NONE;
  /** Distance in pixels from the unit's position on the map, so that units do not hide each other on the screen. */
  readonly aside = { x: 0, y: 0 };
  isAtking = false;
  atkType = AttackType.NORMAL;
  isWining = false;
  winPlayNum = 0;
  powerPreState = 0;
  isTeamPlay = false;
  /** Whether a connect skill (a reaction to a buff on an enemy) is being shown and has paused this unit's animation. */
  pausedByTeam = false;

  shadow: BattleShadow | null = null;
  hpbar: BattleHpBar | null = null;
  nameBar: BattleNameField | null = null;
  dustAni: BattleEffectPlay | null = null;
  tailingAni: BattleEffectPlay | null = null;
  bullethitEffAni: BattleEffectPlay | null = null;
  /** The shield, which is visible for a moment after a hit. */
  buffShieldHit: BattleEffectPlay | null = null;

  private playDieCallBack: Callback | null = null;

  get scaleX(): number {
    return this.scale.x;
  }

  set scaleX(value: number) {
    this.scale.x = value;
  }

  get scaleY(): number {
    return this.scale.y;
  }

  set scaleY(value: number) {
    this.scale.y = value;
  }

  get index(): string {
    return this.data?.index ?? '';
  }

  recover(): void {}

  /** Shows a unit standing. The caller has set `baseScale` and then places the figure. */
  init(data: BattleUnitData): void {
    this.data = data;
    const { UINIT_PIVOTX, UINIT_PIVOTY, UNIT_PLAY_FRAME_TIME, PLAY_SPEED_NOW } = BattleConfig;
    this.setData(
      String(data.defId),
      BattleViewLogic.getDir(data.dir),
      STAND,
      UINIT_PIVOTX,
      UINIT_PIVOTY,
      Math.floor(UNIT_PLAY_FRAME_TIME / PLAY_SPEED_NOW),
      BattleViewLogic.getAniType(data.type, isOnLeft(data.isAtt)),
    );
    this.ani.scale.set(this.figureSize);
    this.addChild(this.ani);
    this.scale.set(this.baseScale);
  }

  /** Height of the figure in pixels of the field. Its bars and its name are shown above it. */
  get figureHeight(): number {
    return Math.round(this.data!.height * this.baseScale * this.figureSize);
  }

  pos(x: number, y: number, _speedMode = false): void {
    const { top, bottom } = BattleViewConfig.FEET;
    const shownY = clamp(BattleViewLogic.getY(y) + this.aside.y, top, bottom);
    this.position.set(BattleViewLogic.getX(x) + this.aside.x, shownY);
  }

  /**
   * Adapts the animation to the play speed. A unit that attacks more than once per second plays its attacks faster, so
   * that each one ends before the next.
   */
  refreshInterval(): void {
    const normalFrameMs = Math.ceil(BattleConfig.UNIT_PLAY_FRAME_TIME / BattleConfig.PLAY_SPEED_NOW);
    const attackMs = this.data?.atkInterval ?? 1000;
    const isFastAttack = this.isAtking && attackMs < 1000;
    const frameMs = isFastAttack ? Math.ceil((normalFrameMs * attackMs) / 1000) : normalFrameMs;
    if (frameMs !== this.ani.interval) this.ani.interval = frameMs;
  }

  /**
   * Moves the shadow, the bars and the effects to the figure. During the fight (`full`), the figure itself first takes
   * its unit's position. While units run in, a tween moves them instead.
   */
  syncPoint(full = true): void {
    const { data } = this;
    if (!data?.alive) return;
    if (full) this.followUnit(data);
    // Everything that belongs to the figure but stands in other layers follows.
    const { x, y } = this;
    this.shadow?.disobject.position.set(x, y);
    // While the figure is enlarged for a skill, its head is higher.
    const growth = this.figureHeight * (this.scale.y / this.baseScale - 1);
    this.hpbar?.disobject.position.set(x, y - growth);
    this.buffEffAni?.position.set(x, y);
    this.buffShieldHit?.position.set(x, y);
    this.nameBar?.syncPoint();
    if (this.buffEffAniMap.size) this.movePersistentEffects(data);
    this.dustAni?.position.set(x, y);
    this.tailingAni?.position.set(x, y - TRAIL_HEIGHT);
  }

  /** Upper edge of the unit's name, above which the names of its skills appear. Then the figure is enlarged. */
  get nameTop(): number {
    const top = this.y - this.figureHeight * BattleConfig.SCALE_POWER_SKILL - (this.nameBar?.disobject.height ?? 0);
    return Math.max(top, BattleViewConfig.SKILL_NAMES_TOP);
  }

  /** Called in each step of the battle. */
  private followUnit(data: BattleUnitData): void {
    // The stage shows the next buff effect when this time has run out.
    this.buffEffTime -= BattleConfig.BATTLE_FRAME_LOOP_TIME;
    this.pos(data.x, data.y, true);
    this.dir = BattleViewLogic.getDir(data.dir);
  }

  showHpBar(): void {
    if (this.alive && this.hpbar) this.hpbar.disobject.visible = true;
  }

  hideHpBar(): void {
    if (this.hpbar) this.hpbar.disobject.visible = false;
  }

  hpbarUpdate(action = '', fromMount = false): void {
    if (action === BattleSkillConfig.ACTION_ATK && this.alive) this.hurt();
    this.hpbar?.hpbarUpdate(action, fromMount);
  }

  mpBarUpdate(): void {
    this.hpbar?.mpbarUpdate();
    this.nameBar?.refresh();
  }

  override get dir(): number | null {
    return super.dir;
  }

  override set dir(value: number) {
    if (!this.data || BattleBuffLogic.dirChangeJudge(this.data)) super.dir = value;
  }

  // Attack animations

  /** Plays an attack. Some units cast their skills with the victory animation instead (`skillAct`). */
  doatk(type = AttackType.NORMAL): void {
    if (!this.alive || this.dieState !== DieState.NONE || !this.data) return;
    this.atkType = type;
    const isSkill = type !== AttackType.NORMAL;
    const animation = isSkill && this.data.skillAct === 'win' ? WIN : ATTACK;
    // The figure may still be enlarged by its last power skill.
    if (!isSkill && this.scale.x > this.baseScale) this.scale.set(this.baseScale);
    this.isAtking = true;
    this.refreshInterval();
    this.playAni(animation, this.dir ?? 0, Callback.of(this, this.atkEnd));
  }

  /** After a power skill, the enlarged figure keeps its size for a moment and then shrinks. */
  atkEnd(): void {
    this.isAtking = false;
    this.refreshInterval();
    const isEnlarged = this.scale.x > this.baseScale;
    if (isEnlarged && this.atkType === AttackType.POWER_SKILL) {
      clock.once(BattleConfig.POWER_SKILL_WAIT_END / BattleConfig.PLAY_SPEED_NOW, this, this.atkWait);
    } else this.rest();
  }

  atkWait(): void {
    const time = BattleConfig.POWER_SKILL_END / BattleConfig.PLAY_SPEED_NOW;
    BattleTween.to(this, { scaleX: this.baseScale, scaleY: this.baseScale }, time);
    clock.once(time, this, this.rest);
  }

  /** The figure comes to the front and grows before it casts its power skill. */
  doPowerSkillPre(): void {
    this.powerPreState = 1;
    // Until the stage next sorts the units, no other one covers the figure.
    this.zIndex = IN_FRONT;
    this.behavior = STAND;
    const size = this.baseScale * BattleConfig.SCALE_POWER_SKILL;
    const time = Math.round(BattleConfig.POWER_SKILL_BEGIN / BattleConfig.PLAY_SPEED_NOW);
    BattleTween.to(this, { scaleX: size, scaleY: size }, time, null, Callback.of(this, this.doPowerBigEnd));
  }

  doPowerBigEnd(): void {
    this.powerPreState = 0;
  }

  /** Called when a buff interrupts the preparation of a power skill. */
  stopPower(): void {
    if (this.powerPreState !== 1) return;
    BattleTween.clearAll(this);
    this.scale.set(this.baseScale);
    this.powerPreState = 0;
  }

  hurt(): void {
    this.ani.tint = HIT_TINT;
    this.ani.x = -KNOCK_BACK_PIXELS * Math.sign(this.ani.scale.x);
    timer.once(Math.ceil(BattleConfig.HURT_RED_TIME / BattleConfig.PLAY_SPEED_NOW), this, this.hurtEnd);
  }

  hurtEnd(): void {
    this.ani.tint = 0xffffff;
    this.ani.x = 0;
  }

  /** Called when an attack hits the unit. If it has a shield, the shield is visible for a moment. */
  shiledHit(layers: EffectLayers): void {
    // Soldiers share the shield of their group's main soldier.
    const unit = this.data?.mainData;
    if (!unit || unit.shieldhp <= 0) return;
    const shieldBuff = BattleBuffConfig.ShieldBuffArr.find((name) => unit.isHadBuffByKey(name));
    if (shieldBuff === undefined) return;
    this.buffShieldHit ??= this.createShield(layers, unit, shieldBuff);
    // A further hit extends the time.
    if (this.buffShieldHit) timer.once(SHIELD_EFFECT_MS, this, this.shieldHide);
  }

  /** Creates the effect of a shield around the unit. It stays there until the shield is lost. */
  private createShield(layers: EffectLayers, unit: BattleUnitData, shieldBuff: string): BattleEffectPlay | null {
    const effect = String(unit.getBuffByKey(shieldBuff)![0].eff);
    const shield = BattleEffectPlay.playEffect(effect, layers, this.x, this.y, unit.height, STAYS, this.dir ?? 0);
    if (shield) {
      this.fitToFigure(shield);
      // Otherwise its white light would hide the colours of the unit.
      shield.alpha *= SHIELD_ALPHA;
    }
    return shield;
  }

  shieldHide(): void {
    this.buffShieldHit?.recover();
    this.buffShieldHit = null;
  }

  /** Removes the effects of all buffs and the shield. */
  override dropEffects(): void {
    super.dropEffects();
    this.shieldHide();
  }

  // Death and revival

  /**
   * Lets the unit fall. `dead` follows when it lies on the ground, and then runs `callback`. Summoned units disappear
   * without falling.
   */
  dodie(callback: Callback | null = null): void {
    if (this.dieState !== DieState.NONE) return;
    this.dieState = DieState.FALLING;
    playBattleSound(FALL_SOUND);
    this.scale.set(this.baseScale);
    this.playDieCallBack = callback;
    this.isAtking = false;
    // Back to the usual speed and colour.
    this.refreshInterval();
    this.hurtEnd();
    // A frozen figure could not fall.
    this.resume();
    this.alive = false;
    if (this.data?.isSummon) this.dead();
    else this.playAni(DEAD, this.dir ?? 0, Callback.of(this, this.dead));
    this.dropEffects();
  }

  /** The unit has fallen: its body fades out. */
  dead(): void {
    if (this.dieState !== DieState.FALLING) return;
    this.dieState = DieState.FADING;
    const time = Math.ceil(BattleConfig.DIE_GROUND_TIME / BattleConfig.PLAY_SPEED_NOW);
    BattleTween.to(this, { alpha: 0 }, time, null, Callback.of(this, this.deadDisappear));
    // Removes the body even if the fading has been stopped.
    clock.once(time, this, this.deadDisappear);
    const callback = this.playDieCallBack;
    this.playDieCallBack = null;
    callback?.runWith(this);
    this.showAttached(false);
  }

  deadDisappear(): void {
    clock.clear(this, this.deadDisappear);
    BattleTween.clearAll(this);
    this.dieState = DieState.HIDDEN;
    this.visible = false;
    this.showAttached(false);
  }

  /** Shows a revived unit standing, whatever part of its death has been shown. */
  dorevive(): void {
    this.cleanTime();
    // The falling animation must not call `dead` any more.
    this.endHandler = null;
    this.behavior = STAND;
    this.alpha = 1;
    this.alive = true;
    this.visible = true;
    this.isAtking = false;
    this.refreshInterval();
    this.dieState = DieState.NONE;
    this.isWining = false;
    // The bars, the name and the shadow.
    this.showAttached(true);
    this.syncPoint();
    // `puppet` is the time in ms that the unit still has to live.
    const isPuppet = this.data && this.data.puppet > 0;
    if (isPuppet) this.alpha = SHORT_LIVED_ALPHA;
  }

  /** A summoned unit appears a moment after the effect that announces it. */
  summon(): void {
    this.visible = false;
    if (this.shadow) this.shadow.disobject.visible = false;
    this.hideHpBar();
    clock.once(SUMMON_DELAY_MS, this, this.summonCOm);
  }

  summonCOm(): void {
    if (!this.data?.alive) return;
    this.visible = true;
    this.alpha = SHORT_LIVED_ALPHA;
    if (this.shadow) this.shadow.disobject.visible = true;
    if (this.hpbar) this.hpbar.disobject.visible = true;
  }

  protected showAttached(visible: boolean): void {
    for (const part of [this.shadow, this.hpbar, this.nameBar]) if (part) part.disobject.visible = visible;
  }

  // Victory animation

  /** Plays the victory animation twice. */
  dowin(): void {
    BattleTween.clearAll(this);
    this.scale.set(this.baseScale);
    if (!this.alive) return;
    this.hurtEnd();
    this.winPlayNum = 0;
    this.dowinBegin();
    this.isWining = true;
  }

  dowinBegin(): void {
    this.playAni(WIN, this.dir ?? 0, Callback.of(this, this.dowinEnd));
  }

  dowinEnd(): void {
    this.winPlayNum++;
    if (this.winPlayNum < 2) timer.frameOnce(1, this, this.dowinBegin);
    else this.behavior = STAND;
  }

  // Standing and running

  /**
   * Called in each step of the battle: a unit that is on its way runs, others stand. A unit that others block stops
   * running only after more than five checks (`blockTime`) have found it stuck.
   */
  refreshBehavior(): void {
    const { data } = this;
    if (!data?.alive || this._isPause || this.isTeamPlay || this.isAtking) return;
    const isStuck = data.blockTime > 5;
    if (data.inplace || isStuck) this.behavior = STAND;
    else if (data.blockTime === 0 && data.canMove()) this.behavior = RUN;
  }

  /** Called when an attack has been shown: the unit continues with what it did before, or cheers after a victory. */
  rest(): void {
    const { data, lastBehavior: previousBehavior } = this;
    const isHeld = this._isPause || this.isTeamPlay;
    if (!data?.alive || isHeld) return;
    if (this.isWining) {
      this.behavior = WIN;
      return;
    }
    // After a power skill, this method is called late: the next attack may already be running.
    const isInNextAttack = this.isAtking || previousBehavior === ATTACK;
    const hasDoneNothingBefore = previousBehavior === null;
    if (isInNextAttack || hasDoneNothingBefore) return;
    const canRun = data.canMove() && !data.inplace;
    const mustStop = previousBehavior === RUN && !canRun;
    this.behavior = mustStop ? STAND : previousBehavior;
  }

  /** Prepares the figure for the next wave, for which its data have been reset: first position, no buffs. */
  beginWave(): void {
    const { data } = this;
    if (!data?.alive) return;
    this.resume();
    this.res = String(data.defId);
    this.alpha = 1;
    this.behavior = STAND;
    this.syncPoint();
    this.hpbarUpdate();
  }

  /** Cancels all animations and delayed calls of the figure. */
  cleanTime(): void {
    BattleTween.clearAll(this);
    for (const method of [this.atkWait, this.rest, this.hurtEnd, this.summonCOm, this.dowinBegin, this.deadDisappear]) {
      clock.clear(this, method);
      timer.clear(this, method);
    }
  }

  /** Removes the figure from the battlefield and resets it, because figures are reused. */
  override clean(): void {
    this.resetState();
    super.clean();
    this.cleanTime();
    timer.clearAll(this);
    this.data = null;
    this.playDieCallBack = null;
    this.removeFromParent();
    this.removeAttached();
    this.visible = true;
    this.alpha = 1;
    this.aside.x = this.aside.y = 0;
  }

  private resetState(): void {
    this.isTeamPlay = this.isAtking = this.isWining = this.pausedByTeam = false;
    this.dieState = DieState.NONE;
    this.winPlayNum = this.powerPreState = 0;
    this.baseScale = 1;
    this.alive = true;
  }

  /** Removes the shadow, the bars and all effects of the figure. */
  private removeAttached(): void {
    this.shadow?.clean();
    this.hpbar?.clean();
    this.nameBar?.clean();
    this.shadow = this.hpbar = this.nameBar = null;
    this.dropEffects();
    this.dustAni?.recover();
    this.tailingAni?.recover();
    this.dustAni = this.tailingAni = this.bullethitEffAni = null;
  }
}
