import type { Container } from 'pixi.js';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import type { BattleBuffData } from '../sim/BattleBuffData';
import { BattleBuffConfig } from '../sim/BattleBuffConfig';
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
import { BattleViewLogic } from './BattleViewLogic';
import { FALL_SOUND, playBattleSound } from './battleSounds';

/** The layers for effects: first the one above the units, then the one below them. */
export type EffectLayers = readonly Container[];

const {
  UNIT_BEHAVIOR_STAND: STAND,
  UNIT_BEHAVIOR_RUN: RUN,
  UNIT_BEHAVIOR_ATTACK: ATTACK,
  UNIT_BEHAVIOR_DEAD: DEAD,
  UNIT_BEHAVIOR_WIN: WIN,
} = BattleConfig;
const SOLDIER_EFFECT_SCALE = 0.4;
const SUMMON_DELAY_MS = 360;
const SHIELD_EFFECT_MS = 500;
/** A unit that is hit turns red for a moment. A tint is faster than a colour matrix. */
const HIT_TINT = 0xff6f5c;
const KNOCK_BACK_PIXELS = 5;
/** Time in ms after which a unit with several buff effects shows the next one: 40 frames. */
const MS_PER_BUFF_EFFECT = 8 * BattleConfig.EFF_PLAY_FRAME_TIME * 5;
const BUFFS_WITHOUT_EFFECT: readonly string[] = [
  BattleBuffConfig.BUFF_SHIELD_BOMB,
  BattleBuffConfig.BUFF_SHIELD_PROTECT,
  BattleBuffConfig.BUFF_REHURT,
];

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

/** The animated figure of one battle unit on the screen. It reads the unit's data and never changes them. */
export class BattleAniBase extends GameAniBase {
  data: BattleUnitData | null = null;
  baseScale = 1;
  /** Whether the unit is shown alive. The unit's data may be ahead: the unit may have died already. */
  alive = true;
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

  readonly buffEffAniMap = new Map<string, BattleEffectPlay>();
  buffEffArr: string[] = [];
  buffEffRes = '';
  buffEffNow = 0;
  buffEffTime = 0;
  buffEffAni: BattleEffectPlay | null = null;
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
      BattleViewLogic.getAniType(data.type, data.isAtt),
    );
    this.addChild(this.ani);
    this.scale.set(this.baseScale);
  }

  pos(x: number, y: number, _speedMode = false): void {
    this.position.set(BattleViewLogic.getX(x) + this.aside.x, BattleViewLogic.getY(y) + this.aside.y);
  }

  refreshInterval(): void {
    const interval = Math.ceil(BattleConfig.UNIT_PLAY_FRAME_TIME / BattleConfig.PLAY_SPEED_NOW);
    const between = this.data?.atkInterval ?? 1000;
    const wanted = this.isAtking && between < 1000 ? Math.ceil((interval * between) / 1000) : interval;
    if (wanted !== this.ani.interval) this.ani.interval = wanted;
  }

  /**
   * Moves the shadow, the bars and the effects to the figure. With `full`, first moves the figure to the position in
   * the unit's data.
   */
  syncPoint(full = true): void {
    const { data } = this;
    if (!data?.alive) return;
    if (full) {
      this.buffEffTime -= BattleConfig.BATTLE_FRAME_LOOP_TIME;
      this.pos(data.x, data.y, true);
      this.dir = BattleViewLogic.getDir(data.dir);
    }
    const { x, y } = this;
    this.shadow?.disobject.position.set(x, y);
    this.hpbar?.disobject.position.set(x, y);
    this.buffEffAni?.position.set(x, y);
    this.buffShieldHit?.position.set(x, y);
    this.nameBar?.syncPoint();
    if (this.buffEffAniMap.size) this.movePersistent(data);
    this.dustAni?.position.set(x, y);
    this.tailingAni?.position.set(x, y - 40);
  }

  private movePersistent(data: BattleUnitData): void {
    for (const [name, effect] of this.buffEffAniMap) {
      effect.position.set(this.x, this.y);
      if (effect.tempData.etype !== BattleEffectPlay.ETYPE_8_DIR || effect.dir === this.dir) continue;
      const turned = BattleEffectPlay.playEffect(
        effect.effid,
        effect.parentsArr,
        this.x,
        this.y,
        data.height,
        false,
        this.dir ?? 0,
      );
      effect.recover();
      if (turned) {
        if (data.type === BattleConfig.UNIT_TYPE_SOLDIER) shrink(turned);
        this.buffEffAniMap.set(name, turned);
      } else this.buffEffAniMap.delete(name);
    }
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

  doatk(type = AttackType.NORMAL): void {
    if (!this.alive || this.dieState !== DieState.NONE || !this.data) return;
    this.atkType = type;
    const animation = type !== AttackType.NORMAL && this.data.skillAct === 'win' ? WIN : ATTACK;
    if (type === AttackType.NORMAL && this.scale.x > this.baseScale) this.scale.set(this.baseScale);
    this.isAtking = true;
    this.refreshInterval();
    this.playAni(animation, this.dir ?? 0, Callback.of(this, this.atkEnd));
  }

  atkEnd(): void {
    this.isAtking = false;
    this.refreshInterval();
    if (this.scale.x > this.baseScale && this.atkType === AttackType.POWER_SKILL) {
      clock.once(BattleConfig.POWER_SKILL_WAIT_END / BattleConfig.PLAY_SPEED_NOW, this, this.atkWait);
    } else this.rest();
  }

  atkWait(): void {
    const time = BattleConfig.POWER_SKILL_END / BattleConfig.PLAY_SPEED_NOW;
    BattleTween.to(this, { scaleX: this.baseScale, scaleY: this.baseScale }, time);
    clock.once(time, this, this.rest);
  }

  doPowerSkillPre(): void {
    this.powerPreState = 1;
    this.behavior = STAND;
    const size = this.baseScale * BattleConfig.SCALE_POWER_SKILL;
    const time = Math.round(BattleConfig.POWER_SKILL_BEGIN / BattleConfig.PLAY_SPEED_NOW);
    BattleTween.to(this, { scaleX: size, scaleY: size }, time, null, Callback.of(this, this.doPowerBigEnd));
  }

  doPowerBigEnd(): void {
    this.powerPreState = 0;
  }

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

  // Death and revival

  dodie(callback: Callback | null = null): void {
    if (this.dieState !== DieState.NONE) return;
    this.dieState = DieState.FALLING;
    playBattleSound(FALL_SOUND);
    this.scale.set(this.baseScale);
    this.playDieCallBack = callback;
    this.isAtking = false;
    this.refreshInterval();
    this.hurtEnd();
    this.resume();
    if (this.alive) {
      this.alive = false;
      if (this.data?.isSummon) this.dead();
      else this.playAni(DEAD, this.dir ?? 0, Callback.of(this, this.dead));
    }
    this.dropEffects();
  }

  dead(): void {
    if (this.dieState !== DieState.FALLING) return;
    this.dieState = DieState.FADING;
    const time = Math.ceil(BattleConfig.DIE_GROUND_TIME / BattleConfig.PLAY_SPEED_NOW);
    BattleTween.to(this, { alpha: 0 }, time, null, Callback.of(this, this.deadDisappear));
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

  dorevive(): void {
    this.cleanTime();
    this.endHandler = null;
    this.behavior = STAND;
    this.alpha = 1;
    this.alive = true;
    this.visible = true;
    this.isAtking = false;
    this.refreshInterval();
    this.dieState = DieState.NONE;
    this.isWining = false;
    this.showAttached(true);
    this.syncPoint();
    if (this.data && this.data.puppet > 0) this.alpha = 0.7;
  }

  summon(): void {
    this.visible = false;
    if (this.shadow) this.shadow.disobject.visible = false;
    this.hideHpBar();
    clock.once(SUMMON_DELAY_MS, this, this.summonCOm);
  }

  summonCOm(): void {
    if (!this.data?.alive) return;
    this.visible = true;
    this.alpha = 0.7;
    if (this.shadow) this.shadow.disobject.visible = true;
    if (this.hpbar) this.hpbar.disobject.visible = true;
  }

  protected showAttached(visible: boolean): void {
    for (const part of [this.shadow, this.hpbar, this.nameBar]) if (part) part.disobject.visible = visible;
  }

  // Victory animation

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

  refreshBehavior(): void {
    const { data } = this;
    if (!data?.alive || this._isPause || this.isTeamPlay || this.isAtking) return;
    if (data.inplace || data.blockTime > 5) this.behavior = STAND;
    else if (data.blockTime === 0 && data.canMove()) this.behavior = RUN;
  }

  rest(): void {
    const { data } = this;
    if (!data?.alive || this._isPause || this.isTeamPlay) return;
    if (this.isWining) {
      this.behavior = WIN;
      return;
    }
    if (this.isAtking) return;
    if (this.lastBehavior === RUN) this.behavior = data.canMove() && !data.inplace ? RUN : STAND;
    else if (this.lastBehavior !== ATTACK && this.lastBehavior !== null) this.behavior = this.lastBehavior;
  }

  // Effects of buffs

  addBuffNew(layers: EffectLayers, buff: BattleBuffData): void {
    if (this.transform(buff, true)) return;
    const effect = this.effectOf(buff);
    if (!effect) return;
    if (isPersistent(buff)) {
      if (this.data!.isHadBuffByKey(buff.key) && !this.buffEffAniMap.has(effect))
        this.buffDis(layers, effect, true, true);
      return;
    }
    if (effect === this.buffEffRes) return;
    const shown = this.buffEffRes;
    this.buffDis(layers, shown, false, false);
    this.buffEffArr = this.buffEffArr.filter((name) => name !== shown);
    this.buffEffArr.push(effect);
    this.changeBuffNew(layers, this.buffEffArr.length - 1);
  }

  delBuffNew(layers: EffectLayers, buff: BattleBuffData): void {
    if (this.transform(buff, false)) return;
    const effect = this.effectOf(buff);
    if (!effect || this.data!.isHadBuffByKey(buff.key)) return;
    if (isPersistent(buff)) {
      if (this.buffEffAniMap.has(effect)) this.buffDis(layers, effect, true, false);
      return;
    }
    const at = this.buffEffArr.indexOf(effect);
    if (at >= 0) this.buffEffArr.splice(at, 1);
    if (effect !== this.buffEffRes) return;
    this.buffEffRes = '';
    this.buffDis(layers, effect, false, false);
    if (this.buffEffArr.length) this.changeBuffNew(layers, 0);
  }

  changeBuffNew(layers: EffectLayers, position: number): void {
    this.buffEffTime = MS_PER_BUFF_EFFECT;
    const names = this.buffEffArr;
    const at = names.length ? position % names.length : position;
    const name = names[at];
    if (name === undefined || name === this.buffEffRes) return;
    this.buffDis(layers, this.buffEffRes, false, false);
    this.buffEffNow = at;
    this.buffEffRes = name;
    this.buffDis(layers, name, false, true);
  }

  buffDis(layers: EffectLayers, effect: string, persistent: boolean, show: boolean): void {
    this.buffDisReal(layers, effect, persistent, show);
  }

  buffDisReal(layers: EffectLayers, effect: string, persistent: boolean, show: boolean): void {
    if (!show) {
      if (persistent) {
        this.buffEffAniMap.get(effect)?.recover();
        this.buffEffAniMap.delete(effect);
      } else {
        this.buffEffAni?.recover();
        this.buffEffAni = null;
      }
      return;
    }
    const { data } = this;
    if (!data) return;
    const isSoldier = data.type === BattleConfig.UNIT_TYPE_SOLDIER;
    const height = Math.ceil(
      (isSoldier ? Math.ceil(data.height / SOLDIER_EFFECT_SCALE) : data.height) * this.baseScale,
    );
    const shown = BattleEffectPlay.playEffect(effect, layers, this.x, this.y, height, false, this.dir ?? 0);
    if (!shown) return;
    if (isSoldier) shrink(shown);
    if (persistent) this.buffEffAniMap.set(effect, shown);
    else this.buffEffAni = shown;
  }

  /** The `turnso` buff shows the unit as another hero. Returns whether the buff is such a transformation. */
  private transform(buff: BattleBuffData, on: boolean): boolean {
    if (buff.key !== BattleBuffConfig.BUFF_TURNSO) return false;
    const into = buff.ext as { defId?: number } | undefined;
    if (into && this.data) this.res = String(on ? into.defId : this.data.defId);
    return !!into;
  }

  private effectOf(buff: BattleBuffData): string {
    const effect = String(buff.eff ?? '');
    return effect && this.alive && this.data && !BUFFS_WITHOUT_EFFECT.includes(buff.key) ? effect : '';
  }

  shiledHit(layers: EffectLayers): void {
    const data = this.data?.mainData;
    if (!data || data.shieldhp <= 0) return;
    const key = BattleBuffConfig.ShieldBuffArr.find((name) => data.isHadBuffByKey(name));
    if (key === undefined) return;
    if (!this.buffShieldHit) {
      const effect = BattleEffectPlay.playEffect(
        String(data.getBuffByKey(key)![0].eff),
        layers,
        this.x,
        this.y,
        data.height,
        false,
        this.dir ?? 0,
      );
      if (!effect) return;
      if (data.type === BattleConfig.UNIT_TYPE_SOLDIER) shrink(effect);
      this.buffShieldHit = effect;
    }
    timer.once(SHIELD_EFFECT_MS, this, this.shieldHide);
  }

  shieldHide(): void {
    this.buffShieldHit?.recover();
    this.buffShieldHit = null;
  }

  /** Removes all effects of buffs. */
  dropEffects(): void {
    this.buffEffAni?.recover();
    this.buffEffAni = null;
    this.shieldHide();
    for (const effect of this.buffEffAniMap.values()) effect.recover();
    this.buffEffAniMap.clear();
    this.buffEffArr = [];
    this.buffEffRes = '';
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

  cleanTime(): void {
    BattleTween.clearAll(this);
    for (const method of [this.atkWait, this.rest, this.hurtEnd, this.summonCOm, this.dowinBegin, this.deadDisappear]) {
      clock.clear(this, method);
      timer.clear(this, method);
    }
  }

  override clean(): void {
    this.isTeamPlay = this.isAtking = this.isWining = this.pausedByTeam = false;
    this.dieState = DieState.NONE;
    this.winPlayNum = this.powerPreState = 0;
    this.baseScale = 1;
    this.alive = true;
    super.clean();
    this.cleanTime();
    timer.clearAll(this);
    this.data = null;
    this.playDieCallBack = null;
    this.removeFromParent();
    this.shadow?.clean();
    this.hpbar?.clean();
    this.nameBar?.clean();
    this.shadow = this.hpbar = this.nameBar = null;
    this.dropEffects();
    this.dustAni?.recover();
    this.tailingAni?.recover();
    this.dustAni = this.tailingAni = this.bullethitEffAni = null;
    this.visible = true;
    this.alpha = 1;
    this.aside.x = this.aside.y = 0;
  }
}

const isPersistent = (buff: BattleBuffData): boolean => String(buff.effshow) === '-1';

function shrink(effect: BattleEffectPlay): void {
  effect.scale.set(effect.scale.x * SOLDIER_EFFECT_SCALE, effect.scale.y * SOLDIER_EFFECT_SCALE);
  effect.alpha = SOLDIER_EFFECT_SCALE;
}
