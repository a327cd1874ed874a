import { type Container, Sprite } from 'pixi.js';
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
import type { BattlePlayControler } from './BattlePlayControler';
import { BattleSkillFall } from './BattleSkillFall';
import { BattleSoldierUnit } from './BattleSoldierUnit';
import type { BattleStage } from './BattleStage';
import { BattleTimer } from './BattleTimer';
import type { BattleUI } from './BattleUI';
import { showPicture } from './pictures';
import { scaledMs } from './scaledMs';
import { SkillPlayAction } from './SkillPlayAction';

const WEAPON = 'weapon';
const KING = 'king';
const DARKEN_MS = 200;
const GROW_MS = 300;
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
 * Shows connect skills (reactions to a buff on an enemy) and the skills of weapons and kings while the battle is
 * paused: the field is darkened, and casters and targets are drawn above it. Uses the engine's timer, because the
 * battle's own timer is paused.
 */
export class TeamSkillPlay {
  static _instance: TeamSkillPlay | null = null;

  playing = false;
  process: BattleProcessControler | null = null;
  playCtrl!: BattlePlayControler;
  stage!: BattleStage;
  ui!: BattleUI;
  skillProcArr: SkillProcData[] = [];
  totalhurt = 0;
  buffkey = '';
  unitHejiArr: BattleAniBase[] = [];
  unitHejiIndexMap: Record<string, boolean> = {};
  unitTargetArr: BattleAniBase[] = [];
  img_shadow: Sprite | null = null;
  readonly blackAlpha = 0.5;
  skPlayAction: SkillPlayAction[] = [];
  assistNow = 0;
  assistAdd = 0;

  static play(
    process: BattleProcessControler,
    playCtrl: BattlePlayControler,
    units: BattleUnitData[] | undefined,
    casts: SkillProcData[],
    complete: Callback | null,
    total: number,
    key: string,
  ): TeamSkillPlay {
    const player = (TeamSkillPlay._instance ??= new TeamSkillPlay());
    player._create(process, playCtrl, units, casts, complete, total, key);
    return player;
  }

  static stop(): void {
    if (TeamSkillPlay._instance?.playing) TeamSkillPlay._instance.stop();
  }

  _create(
    process: BattleProcessControler,
    playCtrl: BattlePlayControler,
    _units: BattleUnitData[] | undefined,
    casts: SkillProcData[],
    _complete: Callback | null,
    total: number,
    key: string,
  ): void {
    this.playing = true;
    this.process = process;
    this.playCtrl = playCtrl;
    this.stage = playCtrl.stage;
    this.ui = playCtrl.ui;
    this.skillProcArr = casts;
    this.totalhurt = Math.abs(total);
    this.buffkey = key;
    this.unitHejiArr = [];
    this.unitHejiIndexMap = {};
    this.unitTargetArr = [];
    for (const cast of casts) {
      if (cast.unit) this.addCaster(cast.unit);
      else report('TeamSkillPlay _create skillProc.unit null');
      for (const hit of cast.actionArr) {
        // Only the targets of attacks are shown. Other actions of the skill may affect allies.
        if (hit.skill.action !== BattleSkillConfig.ACTION_ATK) continue;
        const target = this.stage.getUnitByIndex(hit.target.index);
        if (target && !this.unitTargetArr.includes(target)) this.unitTargetArr.push(target);
      }
    }
    this.playBegin();
  }

  private addCaster(unit: BattleUnitData): void {
    const ani = this.stage.getUnitByIndex(unit.index);
    if (!ani) {
      // Weapons and kings are not shown on the field. Only for a connect skill is a missing caster an error.
      if (this.isJoint) report('TeamSkillPlay _create errr unitDis null');
      return;
    }
    if (!this.unitHejiIndexMap[ani.index]) this.unitHejiArr.push(ani);
    this.unitHejiIndexMap[ani.index] = true;
  }

  /** Whether this is a connect skill, not the skill of a weapon or a king. */
  private get isJoint(): boolean {
    return this.buffkey !== WEAPON && this.buffkey !== KING;
  }

  playBegin(): void {
    const { stage } = this;
    BattleTimer._instance.pause();
    const shadow = (this.img_shadow ??= showPicture(new Sprite(), 'bg_black'));
    shadow.setSize(stage.battleData!.mapWidth + 50, stage.battleData!.mapHeight + 50);
    shadow.position.set(-25, -25);
    shadow.alpha = 0;
    stage.mountSkLayer.node.addChild(shadow);
    for (const ani of stage.totalDisArr) {
      if (this.unitHejiIndexMap[ani.index]) continue;
      ani.isTeamPlay = true;
      if (ani._isPause || ani.dieState !== DieState.NONE) continue;
      ani.pause();
      ani.pausedByTeam = true;
    }
    for (const ani of this.unitHejiArr) this.moveAboveDarkLayer(ani, true);
    for (const ani of this.unitTargetArr) this.moveAboveDarkLayer(ani, false);
    Tween.to(shadow, { alpha: this.blackAlpha }, DARKEN_MS, undefined, Callback.of(this, this.playBig));
  }

  /** Moves a unit above the dark layer. */
  private moveAboveDarkLayer(ani: BattleAniBase, isCaster: boolean): void {
    const { mountSkLayer, specialEffLayer } = this.stage;
    const isTroop = ani instanceof BattleSoldierUnit;
    for (const figure of figuresOf(ani)) {
      mountSkLayer.node.addChild(figure);
      if (figure.hpbar && !(isTroop && isCaster)) specialEffLayer.node.addChild(figure.hpbar.disobject);
    }
    if (isCaster && !isTroop) ani.scale.set(ani.baseScale);
  }

  playBig(): void {
    const grow = GROW_MS / BattleConfig.PLAY_SPEED_NOW;
    const [first, second] = this.skillProcArr;
    if (this.buffkey === WEAPON) {
      this.ui.playSkillName(first.unit, first.skill, first.unit.isAtt);
      this.playCast(first);
      timer.once(grow, this, this.atkEnd);
      return;
    }
    if (this.buffkey === KING) {
      this.playCast(first);
      if (second) this.playCast(second);
      timer.once(KING_MS, this, this.atkEnd);
      return;
    }
    for (const ani of this.unitHejiArr) {
      ani.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
      const size = ani.baseScale * BattleConfig.SCALE_HEJI_SKILL;
      for (const figure of figuresOf(ani)) Tween.to(figure, { scaleX: size, scaleY: size }, grow);
    }
    // A timer, not a callback of the tweens above: if all casters are dead, there are no tweens, and the display would
    // never end.
    timer.once(grow, this, this.playBigEnd);
    for (const { unit, skill } of this.skillProcArr) {
      const ani = unit && this.stage.getUnitByIndex(unit.index);
      if (!ani?.data) continue;
      const y = ani.y - ani.data.height - (ani.nameBar?.disobject.height ?? 0);
      BattleSkillFall.play(this.stage.specialEffLayer, unit.country, skill.name, unit.isAtt, ani.x, y);
    }
  }

  private playCast(cast: SkillProcData): void {
    const action = new SkillPlayAction();
    this.skPlayAction.push(action);
    action.init(this.playCtrl, this.stage, this.ui, cast.skill, cast.unit, cast);
  }

  playBigEnd(): void {
    for (const ani of this.unitHejiArr) for (const figure of figuresOf(ani)) figure.doatk(AttackType.CONNECT_SKILL);
    timer.once(ATTACK_MS / BattleConfig.PLAY_SPEED_NOW, this, this.unitTargetArr.length ? this.atkEnd : this.playEnd);
    this.playAssistHurt();
  }

  playAssistHurt(): void {
    this.assistNow = 0;
    this.assistAdd = Math.ceil(this.totalhurt / FRAMES_TO_COUNT_UP);
    this.ui.showHarm('0');
    if (this.totalhurt) timer.frameLoop(1, this, this.countHurt);
  }

  private countHurt(): void {
    this.assistNow = Math.min(this.totalhurt, this.assistNow + this.assistAdd);
    this.ui.showHarm(String(this.assistNow));
    if (this.assistNow >= this.totalhurt) timer.clear(this, this.countHurt);
  }

  atkEnd(): void {
    const layer = this.stage.specialEffLayer.node;
    const layers = [layer, layer];
    if (!this.isJoint) {
      for (const cast of this.skillProcArr)
        for (const hit of cast.actionArr) this.playCtrl.playSkillAfter(hit.organizer, hit.skill, hit, layers);
      timer.once(scaledMs(ATTACK_MS), this, this.effectEnd);
      return;
    }
    const [effects, wait] = TARGET_EFFECTS[this.buffkey] ?? [[], ATTACK_MS];
    for (const ani of this.unitTargetArr) {
      ani.scale.set(ani.baseScale);
      for (const id of effects) BattleEffectPlay.playHitEff(id, layers, ani, false);
    }
    timer.once(scaledMs(wait), this, this.effectEnd);
  }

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
    this.restore();
    this.playing = false;
    this.playCtrl.teamPause = false;
    const { process } = this;
    this.process = null;
    process?.doCskillContinue();
  }

  /** Ends the display early. The caller must continue or end the battle. */
  stop(): void {
    this.restore();
    this.playing = false;
    this.process = null;
    this.playCtrl.teamPause = false;
  }

  private restore(): void {
    timer.clearAll(this);
    if (this.img_shadow) {
      Tween.clearAll(this.img_shadow);
      this.img_shadow.removeFromParent();
    }
    for (const action of this.skPlayAction) action.clean();
    this.skPlayAction = [];
    BattleTimer._instance.resume();
    for (const ani of this.stage.totalDisArr) {
      ani.isTeamPlay = false;
      // Figures that were already frozen by a buff stay frozen.
      if (ani.pausedByTeam) ani.resume();
      ani.pausedByTeam = false;
    }
    for (const ani of [...this.unitHejiArr, ...this.unitTargetArr]) this.moveBack(ani);
    this.unitHejiArr = [];
    this.unitTargetArr = [];
    this.ui.hideHarm();
  }

  private moveBack(ani: BattleAniBase): void {
    const { unitLayer, midLayer } = this.stage;
    // Also resets dead figures, because they may be revived.
    for (const figure of ani instanceof BattleSoldierUnit ? ani.groupArr : [ani]) {
      if (!figure?.data) continue;
      Tween.clearAll(figure);
      figure.scale.set(figure.baseScale);
      unitLayer.addChild(figure);
      if (figure.hpbar) midLayer.node.addChildAt(figure.hpbar.disobject as Container, 0);
    }
  }
}

/** Returns the animation itself, or those of all living soldiers of a group. */
function figuresOf(ani: BattleAniBase): BattleAniBase[] {
  return ani instanceof BattleSoldierUnit ? ani.groupArr.filter((figure) => figure?.alive) : [ani];
}
