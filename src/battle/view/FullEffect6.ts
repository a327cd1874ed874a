import { ResConfig } from '../../core/ResConfig';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleFormula } from '../sim/BattleFormula';
import { BattleEffectPlay } from './BattleEffectPlay';
import { BattleViewConfig } from './BattleViewConfig';
import { isOnLeft } from './sides';
import { opposite, SpecialEffPlay } from './SpecialEffPlay';

const {
  UNIT_BEHAVIOR_RUN: RUN,
  UNIT_BEHAVIOR_ATTACK: ATTACK,
  UNIT_BEHAVIOR_WIN: WIN,
  DIR_UP_RIGHT,
  DIR_BOTTOM_LEFT,
} = BattleConfig;
/** Distances in pixels from one row to the next one, and from one soldier to the next one in his row. */
const ROW_DISTANCE = { x: -50, y: 25 };
const SOLDIER_DISTANCE = { x: 40, y: 20 };
/** Angle 0 of the table, in the degrees of `BattleFormula`. */
const UPWARDS = 270;
const RUN_MS = 500;
const MS_BETWEEN_VOLLEYS = 50;
const VOLLEYS = 50;
const SHOOTERS_PER_VOLLEY = 4;
const SHOT_DELAY_MS = 300;
const SHOT_MS = 1000;
const SHOT_PIXELS = 2500;
const END_MS = 500;
const ATTACK_POSE = 1;
const NO_EFFECT = '0';

/**
 * A formation of soldiers that runs in (`begin`), poses, and then shoots (`volley`) or triggers further effects
 * (`callEffects`). All ways lead to `end`.
 *
 * Entries of `paramsPlay`: x and y of the position; unused; number of soldiers in each row; distance of the run; angle.
 * Effects in `paramsEff`: soldier, pose, projectile, further effects separated by "_".
 */
export class FullEffect6 extends SpecialEffPlay {
  private soldiers: GameAniBase[] = [];
  private volleys = 0;

  private get dir(): number {
    return this.onRight ? DIR_BOTTOM_LEFT : DIR_UP_RIGHT;
  }

  /** Lets the soldiers run in. They stand side by side in rows, each row behind the previous one. */
  protected begin(): void {
    const [firstRowX, firstRowY] = this.fields(0);
    const soldiersInRows = this.fields(2);
    const [runDistance] = this.fields(3);
    const [runAngle] = this.fields(4);
    const [runX, runY] = BattleFormula.calOffsetByAngleDis(UPWARDS + runAngle, runDistance);
    this.volleys = 0;
    soldiersInRows.forEach((count, row) => {
      for (let i = 0; i < count; i++) {
        const fromMiddle = i - (count - 1) / 2;
        const x = firstRowX + ROW_DISTANCE.x * row + SOLDIER_DISTANCE.x * fromMiddle;
        const y = firstRowY + ROW_DISTANCE.y * row + SOLDIER_DISTANCE.y * fromMiddle;
        this.addSoldier(x, y, runX, runY);
      }
    });
    timer.once(RUN_MS, this, this.pose);
  }

  /** Lets a soldier run to his place (`x`, `y`) in the formation. `runX` and `runY` are the way to this place. */
  private addSoldier(x: number, y: number, runX: number, runY: number): void {
    const { UINIT_PIVOTX, UINIT_PIVOTY, UNIT_PLAY_FRAME_TIME } = BattleConfig;
    const [soldierId] = this.paramsEff;
    const kind = isOnLeft(this.unit.data?.isAtt) ? ResConfig.ANI_ARMY : ResConfig.ANI_ENEMY;
    const soldier = new GameAniBase();
    soldier.setData(soldierId, this.dir, RUN, UINIT_PIVOTX, UINIT_PIVOTY, UNIT_PLAY_FRAME_TIME, kind);
    soldier.position.set(...this.onScreen(x - runX, y - runY));
    this.effContainer[0].addChild(soldier);
    this.soldiers.push(soldier);
    const [toX, toY] = this.onScreen(x, y);
    Tween.to(soldier, { x: toX, y: toY }, RUN_MS);
  }

  /** The formation is described for a caster on the left. For one on the right, the soldiers run in from there. */
  private onScreen(x: number, y: number): [x: number, y: number] {
    return this.onRight ? opposite(x, y) : [x, y];
  }

  private pose(): void {
    const [, pose, projectile, effects = NO_EFFECT] = this.paramsEff;
    const animation = Number(pose) === ATTACK_POSE ? ATTACK : WIN;
    for (const soldier of this.soldiers) soldier.playAni(animation, this.dir);
    if (projectile && projectile !== NO_EFFECT) timer.loop(MS_BETWEEN_VOLLEYS, this, this.volley);
    else if (effects !== NO_EFFECT) timer.once(SHOT_DELAY_MS, this, this.callEffects, [effects.split('_')]);
    else timer.once(END_MS, this, this.end);
  }

  /** A few random soldiers shoot. After the last volley, the effect ends. */
  private volley(): void {
    this.volleys++;
    if (this.volleys >= VOLLEYS) {
      timer.clear(this, this.volley);
      timer.clear(this, this.shoot);
      timer.once(END_MS, this, this.end);
      return;
    }
    for (let i = 0; i < SHOOTERS_PER_VOLLEY; i++) {
      const soldier = this.soldiers[Math.floor(Math.random() * this.soldiers.length)];
      if (!soldier) return;
      soldier.playAni(ATTACK, this.dir);
      // `false` keeps the timers of the other soldiers.
      timer.once(SHOT_DELAY_MS, this, this.shoot, [soldier], false);
    }
  }

  private shoot(soldier: GameAniBase): void {
    const angle = (this.onRight ? 180 : 360) - BattleViewConfig.BATTLE_MAP_ANGLE;
    const x = soldier.x;
    const y = soldier.y - 60;
    const [toX, toY] = BattleFormula.getPointByAngleDis([x, y], angle, SHOT_PIXELS);
    this.piece(this.paramsEff[2], x, y, toX, toY, SHOT_MS, angle);
  }

  /** Plays the further effects in the middle of all targets. */
  private callEffects(ids: string[]): void {
    const targets = this.targetArr;
    if (targets.length) {
      const x = Math.round(targets.reduce((sum, target) => sum + target.x, 0) / targets.length);
      const y = Math.round(targets.reduce((sum, target) => sum + target.y, 0) / targets.length);
      for (const id of ids) BattleEffectPlay.playEffect(id, this.effContainer, x, y, 0);
    }
    timer.once(END_MS, this, this.end);
  }

  private end(): void {
    const handler = this.com_handler;
    this.com_handler = null;
    for (const soldier of this.soldiers) Tween.to(soldier, { alpha: 0 }, END_MS);
    timer.once(END_MS, this, this.recover, [], false);
    handler?.run();
  }

  override recover(clearTimers = false): void {
    for (const soldier of this.soldiers) soldier.destroy();
    this.soldiers = [];
    super.recover(clearTimers);
  }
}
