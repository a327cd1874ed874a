import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { BattleBuffConfig } from '../sim/BattleBuffConfig';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleProcessControler } from '../sim/BattleProcessControler';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { SkillProcData } from '../sim/SkillProcData';
import { AttackType, type BattleAniBase, DieState } from './BattleAniBase';
import { BattleEffectPlay } from './BattleEffectPlay';
import type { BattleEvents } from './BattleEvents';
import { BattleSkillFall } from './BattleSkillFall';
import type { BattleStage } from './BattleStage';
import { BattleTimer } from './BattleTimer';
import type { BattleUI } from './BattleUI';
import { scaledMs } from './scaledMs';
import { isOnLeft } from './sides';
import { SkillPlayAction } from './SkillPlayAction';
import type { EffectLayers } from './FigureWithBuffs';
import { Spotlight, figuresOf, moveBack } from './Spotlight';

const WEAPON = 'weapon';
const KING = 'king';
const GROW_MS = 300;
const WEAPON_MS = 300;
const KING_MS = 2500;
const ATTACK_MS = 1000;
const NUMBERS_MS = 500;
const FRAMES_TO_COUNT_UP = 40;
/** Effects on the targets by the key of the buff, and their duration in ms. */
const TARGET_EFFECTS: Record<string, [effects: number[], ms: number]> = {
  [BattleBuffConfig.BUFF_ICE]: [[1004, 1005], 900],
  [BattleBuffConfig.BUFF_FIRE]: [[1002, 1003], 2000],
  [BattleBuffConfig.BUFF_YUN]: [[1006, 1007], 900],
};

/**
 * Shows the skills for which the battle pauses: connect skills (reactions to a buff on an enemy), and those of weapons
 * and kings. The field is darkened, and casters and targets are drawn above it.
 *
 * `play` begins with the dark field (`playBegin`). `playBig` then shows the skills. For connect skills, the casters grow
 * first, and attack in `playBigEnd`. `atkEnd` shows the effects on the targets, and `effectEnd` the hit points that they
 * have lost. `playEnd` continues the battle.
 *
 * All steps use the engine's timer, because the battle's own timer is paused.
 */
export class TeamSkillPlay {
  static _instance: TeamSkillPlay | null = null;

  playing = false;
  process: BattleProcessControler | null = null;
  playCtrl!: BattleEvents;
  stage!: BattleStage;
  ui!: BattleUI;
  skillProcArr: SkillProcData[] = [];
  totalhurt = 0;
  /** `WEAPON`, `KING` or the key of the buff to which connect skills react. */
  buffkey = '';
  /** Figures of the casters. */
  unitHejiArr: BattleAniBase[] = [];
  /** The indexes of these figures. */
  unitHejiIndexMap: Record<string, boolean> = {};
  unitTargetArr: BattleAniBase[] = [];
  /** Darkens the field around casters and targets. */
  private readonly spotlight = new Spotlight();
  skPlayAction: SkillPlayAction[] = [];
  assistNow = 0;
  assistAdd = 0;

  /**
   * Pauses the battle and shows `casts` at the same time: the skill of a weapon or a king, or connect skills, with
   * which several heroes react to a buff on an enemy. `kind` is `WEAPON`, `KING` or the key of this buff. For connect
   * skills, a counter rises to `damage`, the hit points that all targets lose.
   */
  static play(
    process: BattleProcessControler,
    playCtrl: BattleEvents,
    units: BattleUnitData[] | undefined,
    casts: SkillProcData[],
    complete: Callback | null,
    damage: number,
    kind: string,
  ): TeamSkillPlay {
    // The same animation is used again for the next casts.
    const animation = (TeamSkillPlay._instance ??= new TeamSkillPlay());
    animation._create(process, playCtrl, units, casts, complete, damage, kind);
    return animation;
  }

  static stop(): void {
    if (TeamSkillPlay._instance?.playing) TeamSkillPlay._instance.stop();
  }

  /** Prepares this instance for the skills, and begins to show them. The parameters are those of `play`. */
  _create(
    process: BattleProcessControler,
    playCtrl: BattleEvents,
    _units: BattleUnitData[] | undefined,
    casts: SkillProcData[],
    _complete: Callback | null,
    damage: number,
    kind: string,
  ): void {
    this.playing = true;
    this.process = process;
    this.playCtrl = playCtrl;
    this.stage = playCtrl.stage;
    this.ui = playCtrl.ui;
    this.skillProcArr = casts;
    this.totalhurt = Math.abs(damage);
    this.buffkey = kind;
    // The casters and their targets stay bright while the field is dark.
    this.findFigures(casts);
    this.playBegin();
  }

  /** Finds the figures of all casters and targets on the field. */
  private findFigures(casts: readonly SkillProcData[]): void {
    this.unitHejiArr = [];
    this.unitHejiIndexMap = {};
    this.unitTargetArr = [];
    for (const cast of casts) {
      if (cast.unit) this.addCaster(cast.unit);
      else report('TeamSkillPlay _create skillProc.unit null');
      // Only the targets of attacks are shown. Other actions of the skill may affect allies.
      const attacks = cast.actionArr.filter(({ skill }) => skill.action === BattleSkillConfig.ACTION_ATK);
      for (const attack of attacks) {
        const target = this.stage.getUnitByIndex(attack.target.index);
        if (target && !this.unitTargetArr.includes(target)) this.unitTargetArr.push(target);
      }
    }
  }

  /** Adds the figure of a caster, once even if he casts several skills. */
  private addCaster(unit: BattleUnitData): void {
    const ani = this.stage.getUnitByIndex(unit.index);
    if (!ani) {
      // Weapons and kings are not shown on the field. Only for a connect skill is a missing caster an error.
      if (this.isConnectSkill) report('TeamSkillPlay _create errr unitDis null');
      return;
    }
    if (!this.unitHejiIndexMap[ani.index]) this.unitHejiArr.push(ani);
    this.unitHejiIndexMap[ani.index] = true;
  }

  /** Whether this is a connect skill, not the skill of a weapon or a king. */
  private get isConnectSkill(): boolean {
    return this.buffkey !== WEAPON && this.buffkey !== KING;
  }

  /** Pauses the battle and darkens the field, except for the casters and targets. */
  playBegin(): void {
    BattleTimer._instance.pause();
    // Stops the animation of all units but the casters.
    for (const ani of this.stage.totalDisArr) {
      const isCaster = this.unitHejiIndexMap[ani.index];
      if (isCaster) continue;
      // Keeps the figure from starting another animation.
      ani.isTeamPlay = true;
      // Figures that a buff has frozen must stay frozen afterwards.
      if (ani._isPause || ani.dieState !== DieState.NONE) continue;
      ani.pause();
      ani.pausedByTeam = true;
    }
    this.spotlight.begin(this.stage, this.unitHejiArr, this.unitTargetArr, Callback.of(this, this.playBig));
  }

  /** The field is dark: begins to show the skills. */
  playBig(): void {
    const { buffkey: kind, skillProcArr: casts } = this;
    if (kind === WEAPON) {
      const [cast] = casts;
      this.ui.banners.playSkillName(cast.unit, cast.skill, cast.unit.isAtt);
      this.playCast(cast);
      timer.once(WEAPON_MS / BattleConfig.PLAY_SPEED_NOW, this, this.atkEnd);
    } else if (kind === KING) {
      const [cast, castOfOtherKing] = casts;
      this.playCast(cast);
      if (castOfOtherKing) this.playCast(castOfOtherKing);
      // The skills of kings take the same time at every play speed.
      timer.once(KING_MS, this, this.atkEnd);
    } else {
      // The casters of connect skills grow while the names of their skills appear. Then they attack together.
      const growMs = GROW_MS / BattleConfig.PLAY_SPEED_NOW;
      for (const caster of this.unitHejiArr) grow(caster, growMs);
      // A timer, because a callback of the growth would never run if all casters are dead.
      timer.once(growMs, this, this.playBigEnd);
      for (const cast of casts) this.showSkillName(cast);
    }
  }

  private showSkillName({ unit: caster, skill }: SkillProcData): void {
    const ani = caster && this.stage.getUnitByIndex(caster.index);
    if (!ani?.data) return;
    BattleSkillFall.play(this.stage.specialEffLayer, caster.country, skill.name, caster.isAtt, ani.x, ani.nameTop);
  }

  private playCast(cast: SkillProcData): void {
    const action = new SkillPlayAction();
    this.skPlayAction.push(action);
    action.init(this.playCtrl, this.stage, this.ui, cast.skill, cast.unit, cast);
  }

  /** The casters of connect skills attack, and a counter shows their damage. */
  playBigEnd(): void {
    for (const ani of this.unitHejiArr) for (const figure of figuresOf(ani)) figure.doatk(AttackType.CONNECT_SKILL);
    timer.once(ATTACK_MS / BattleConfig.PLAY_SPEED_NOW, this, this.unitTargetArr.length ? this.atkEnd : this.playEnd);
    this.playAssistHurt();
  }

  playAssistHurt(): void {
    this.assistNow = 0;
    this.assistAdd = Math.ceil(this.totalhurt / FRAMES_TO_COUNT_UP);
    this.showHurt();
    if (this.totalhurt) timer.frameLoop(1, this, this.countHurt);
  }

  private showHurt(): void {
    const [firstCast] = this.skillProcArr;
    this.ui.showHarm(String(this.assistNow), !isOnLeft(firstCast?.unit?.isAtt));
  }

  private countHurt(): void {
    this.assistNow = Math.min(this.totalhurt, this.assistNow + this.assistAdd);
    this.showHurt();
    if (this.assistNow >= this.totalhurt) timer.clear(this, this.countHurt);
  }

  /** After the attack, the effects on the targets appear. */
  atkEnd(): void {
    const layer = this.stage.specialEffLayer.node;
    // Both kinds of effects, above and below the units, must be above the dark layer.
    const layers = [layer, layer];
    const effectMs = this.isConnectSkill ? this.showBuffEffects(layers) : this.showHits(layers);
    timer.once(scaledMs(effectMs), this, this.effectEnd);
  }

  /** Shows on all targets the buff to which the connect skills react. Returns the duration in ms. */
  private showBuffEffects(layers: EffectLayers): number {
    const [effects, effectMs] = TARGET_EFFECTS[this.buffkey] ?? [[], ATTACK_MS];
    for (const ani of this.unitTargetArr) {
      ani.scale.set(ani.baseScale);
      for (const id of effects) BattleEffectPlay.playHitEff(id, layers, ani, false);
    }
    return effectMs;
  }

  /** Shows the hits of a weapon's or a king's skill like those of other skills. Returns the duration in ms. */
  private showHits(layers: EffectLayers): number {
    for (const cast of this.skillProcArr)
      for (const hit of cast.actionArr) this.playCtrl.playSkillAfter(hit.organizer, hit.skill, hit, layers);
    return ATTACK_MS;
  }

  /** Shows the hit points that the targets have lost. */
  effectEnd(): void {
    const layer = this.stage.mountSkLayer.node;
    for (const cast of this.skillProcArr) {
      for (const hit of cast.actionArr) {
        const ani = this.stage.getUnitByIndex(hit.target.index);
        if (ani) this.playCtrl.playUnitSkillEffect(ani, hit, layer);
      }
    }
    timer.once(NUMBERS_MS, this, this.playEnd);
  }

  playEnd(): void {
    const { process } = this;
    this.stop();
    process?.doCskillContinue();
  }

  /**
   * Removes the dark layer, moves all units back to the field and lets them continue. If this ends the display early,
   * the caller must continue or end the battle.
   */
  stop(): void {
    timer.clearAll(this);
    this.spotlight.end();
    for (const action of this.skPlayAction) action.clean();
    this.skPlayAction = [];
    BattleTimer._instance.resume();
    for (const ani of this.stage.totalDisArr) {
      ani.isTeamPlay = false;
      // Units that were frozen by a buff stay frozen.
      if (ani.pausedByTeam) ani.resume();
      ani.pausedByTeam = false;
    }
    for (const ani of [...this.unitHejiArr, ...this.unitTargetArr]) moveBack(this.stage, ani);
    this.unitHejiArr = [];
    this.unitTargetArr = [];
    this.ui.hideHarm();
    this.playing = false;
    this.process = null;
    this.playCtrl.teamPause = false;
  }
}

function grow(caster: BattleAniBase, ms: number): void {
  caster.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
  const size = caster.baseScale * BattleConfig.SCALE_HEJI_SKILL;
  for (const figure of figuresOf(caster)) Tween.to(figure, { scaleX: size, scaleY: size }, ms);
}
