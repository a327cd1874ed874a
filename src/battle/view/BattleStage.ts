import { timer } from '../../engine/Timers';
import type { BattleBuffData } from '../sim/BattleBuffData';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { BattleState } from '../sim/states';
import type { BattleAniBase } from './BattleAniBase';
import { BattleEffectPlay } from './BattleEffectPlay';
import { BattleTextPlay } from './BattleTextPlay';
import { BattleViewConfig } from './BattleViewConfig';
import { hideCoveringNames } from './hideCoveringNames';
import { addRunDust, addRunTailing, fadeOut, turnDust, turnTrail } from './rushEffects';
import { arrangeFigures, resetCamera } from './arrangeFigures';
import { BattleEntrance } from './BattleEntrance';

const { UNIT_BEHAVIOR_STAND: STAND, ATK_RANGE_SHORT } = BattleConfig;

/**
 * The battlefield, on which the figures of the units move. All battles use the same instance. `BattleFigures` has the
 * lists of figures, such as `totalDisArr` with all of them; `BattleField` has the layers on which they stand.
 *
 * At the beginning of a wave, its units run in (`BattleEntrance`). The fight begins with a charge (`rush`). During the
 * fight, `syncPoint` moves all figures to the positions of their units.
 */
export class BattleStage extends BattleEntrance {
  private static instance: BattleStage | null = null;

  constructor() {
    super();
    BattleStage.instance = this;
  }

  static get inst(): BattleStage {
    return BattleStage.instance ?? new BattleStage();
  }

  /** Shows the battlefield with its units. The player can hide effects, mounts, names and numbers in his settings. */
  init(battle: BattleData): void {
    const { DISPLAY_EFFECT, DISPLAY_HORSE, DISPLAY_NAME, DISPLAY_TXT } = BattleViewConfig;
    this.effLayer.visible = this.downEffLayer.visible = this.specialEffLayer.visible = DISPLAY_EFFECT;
    this.mountLayer.visible = this.mountSkLayer.visible = DISPLAY_HORSE;
    this.midLayer.visible = DISPLAY_NAME;
    this.textLayer.visible = DISPLAY_TXT;
    this.battleData = battle;
    // Fits the field to the screen.
    this.changeScale();
    resetCamera();
    this.unitLayer.removeChildren();
    this.initBg();
    this.initUnits();
    BattleTextPlay.parent = this.textLayer.node;
  }

  // Animations of the units

  initUnits(): void {
    this.addUnits(this.battleData!.totalUnitsArr, this.battleData!.addIsAtk);
    this.refreshUintsZorders();
    this.keepSorted();
  }

  /** Called in each step of the battle: moves all figures to their units' positions, and updates their effects. */
  syncPoint(): void {
    const battle = this.battleData;
    if (!battle || battle.state === BattleState.ENDED) return;
    // Decides how far the figures stand away from their units, so that they do not hide each other.
    arrangeFigures(this.totalDisArr);
    for (const ani of this.totalDisArr) {
      ani.syncPoint();
      // Lets the unit run or stand.
      ani.refreshBehavior();
      this.showNextBuff(ani);
      // A unit that charges at its enemy has a trail and raises dust.
      if (ani.tailingAni) turnTrail(ani.tailingAni, ani, this.getUnitByData(battle.getAtkTarget(ani.data!.uni_c)));
      const isCharging = battle.rushtime > 0;
      if (isCharging) turnDust(this.effPair, ani);
    }
    hideCoveringNames(this.totalDisArr.flatMap(({ nameBar }) => nameBar ?? []));
  }

  /** The temporary effects of a unit's buffs take turns: shows the next one when the time of the visible one is over. */
  private showNextBuff(ani: BattleAniBase): void {
    const { buffEffTime: msLeft, buffEffArr: effects, buffEffNow: position } = ani;
    const isNextEffectDue = msLeft <= 0 && effects.length > 0;
    if (isNextEffectDue && ani.data!.armyMain) this.changeBuff(ani, position + 1);
  }

  /** Called ten times per second of battle time: updates the bars with morale and the names with the status. */
  refresh(): void {
    for (const ani of this.totalDisArr) ani.mpBarUpdate();
  }

  changePlaySpeed(): void {
    for (const ani of this.totalDisArr) ani.refreshInterval();
  }

  // Effects of the charge at the start of a wave

  /** Close-combat units charge: they raise dust and leave a trail. */
  rush(): void {
    for (const ani of this.totalDisArr) {
      if (!ani.data!.armyMain || ani.data!.atkRange !== ATK_RANGE_SHORT) continue;
      addRunDust(this.effPair, ani);
      addRunTailing(this.effPair, ani);
    }
  }

  rushEnd(): void {
    for (const { dustAni, tailingAni } of this.totalDisArr) {
      fadeOut(dustAni);
      fadeOut(tailingAni);
    }
  }

  // Effects of buffs. The figures show them, see `FigureWithBuffs`; in a group, the main soldier does so for all.

  addBuff(ani: BattleAniBase, buff: BattleBuffData): void {
    this.mainOf(ani).addBuffNew(this.effPair, buff);
  }

  delBuff(ani: BattleAniBase, buff: BattleBuffData): void {
    this.mainOf(ani).delBuffNew(this.effPair, buff);
  }

  changeBuff(ani: BattleAniBase, position: number): void {
    this.mainOf(ani).changeBuffNew(this.effPair, position);
  }

  private mainOf(ani: BattleAniBase): BattleAniBase {
    return ani.data?.armyMain ? ani : (this.getUnitByIndex(ani.index) ?? ani);
  }

  // End of a wave and of the battle

  playRoundEnd(): void {
    this.syncPoint();
    this.cleanEff();
    this.cleanZhanguTxt();
  }

  /** At the end of the battle, the winners cheer. After a battle of several waves, all units disappear instead. */
  playWin(): void {
    this.cleanEff();
    this.cleanZhanguTxt();
    const battle = this.battleData!;
    const hasAttackerWon = battle.star > 0;
    for (const ani of this.totalDisArr) {
      if (!ani.visible) continue;
      const data = ani.data!;
      const isWinner = data.isAtt === hasAttackerWon;
      if (battle.mul_battle || !data.alive) ani.deadDisappear();
      else if (isWinner) {
        ani.syncPoint();
        ani.hpbarUpdate();
        ani.dowin();
      } else ani.behavior = STAND;
    }
  }

  cleanEff(): void {
    for (const ani of this.totalDisArr) {
      ani.dropEffects();
      ani.dustAni = ani.tailingAni = null;
    }
    BattleEffectPlay.recoverAllInUse();
    this.effLayer.removeChildren();
    this.downEffLayer.removeChildren();
  }

  /** Despite its name, only ends the timers of the stage, such as the one that sorts the figures. */
  cleanZhanguTxt(): void {
    timer.clearAll(this);
  }

  /** Removes all units and effects of the last battle. */
  clean(): void {
    this.nameDisState = 0;
    timer.clearAll(this);
    for (const ani of this.totalDisArr) this.discard(ani);
    this.shadownLayer.removeChildren();
    this.cleanEff();
    this.unitsObject.clear();
    this.soldierObject.clear();
    this.totalDisArr = [];
    this.totalDisMap.clear();
  }
}
