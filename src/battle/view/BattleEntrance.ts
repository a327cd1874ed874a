import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { BattleConfig } from '../sim/BattleConfig';
import { settleFigures } from './arrangeFigures';
import { BattleFigures, startOfRun } from './BattleFigures';
import { addRunDust } from './rushEffects';

const { UNIT_BEHAVIOR_STAND: STAND, UNIT_BEHAVIOR_RUN: RUN } = BattleConfig;
const RUN_IN_MS = 3000;
const NAMES_HIDDEN = 0;

/**
 * How units enter the battlefield at the start of a wave: they run in (`startRun`) until all have reached their places
 * (`runInEnd`). From then on, their names are hidden, and the player shows them by a tap on the field.
 */
export class BattleEntrance extends BattleFigures {
  /** Whether the next tap on the field shows the names of all units (1) or hides them (0). */
  nameDisState = 0;

  /**
   * Lets the units of a side run in. Returns the duration in ms at normal play speed, or 0 if the side has no units.
   */
  startRun(side: boolean): number {
    settleFigures(this.totalDisArr);
    timer.frameLoop(1, this, this.sysRun);
    const msAtPlaySpeed = Math.floor(RUN_IN_MS / BattleConfig.PLAY_SPEED_NOW);
    const runners = this.totalDisArr.filter((ani) => ani.data!.isAtt === side);
    for (const ani of runners) {
      const { armyMain } = ani.data!;
      const place = { x: ani.x, y: ani.y };
      const start = startOfRun(ani.data!);
      ani.pos(start.x, start.y);
      // All units arrive at the same time, so only the first one reports it.
      const onArrival = ani === runners[0] ? Callback.of(this, this.runInEnd) : undefined;
      ani.behavior = RUN;
      Tween.to(ani, place, msAtPlaySpeed, undefined, onArrival);
      if (armyMain) addRunDust(this.effPair, ani);
    }
    return runners.length ? RUN_IN_MS : 0;
  }

  sysRun(): void {
    for (const ani of this.totalDisArr) ani.syncPoint(false);
  }

  /** Called when the new units have reached their places. */
  runInEnd(): void {
    // Shadows and bars no longer follow the units in each frame, but once more to their final positions.
    timer.clear(this, this.sysRun);
    timer.callLater(this, this.sysRun);
    for (const ani of this.totalDisArr) {
      if (ani.dustAni) ani.dustAni.visible = false;
      if (ani.tailingAni) ani.tailingAni.visible = false;
      ani.behavior = STAND;
    }
    this.keepSorted();
    this.showNamesOnTap();
  }

  /** Hides the names of all units, which were visible while the units ran in. A tap on the field shows them again. */
  private showNamesOnTap(): void {
    this.midLayer.setSize(this.battleData!.mapWidth, this.battleData!.mapHeight);
    // The layer takes taps on the whole field, not only on the names.
    this.midLayer.opaque = true;
    this.midLayer.onSwitch(this, this.disStar);
    this.setNames(NAMES_HIDDEN);
  }

  /** Shows the names of all units if they are hidden, and hides them otherwise. */
  disStar(): void {
    this.setNames(this.nameDisState);
  }

  private setNames(state: number): void {
    for (const ani of this.totalDisArr) ani.nameBar?.changeState(state);
    // The next tap on the field does the opposite.
    this.nameDisState = 1 - state;
  }
}
