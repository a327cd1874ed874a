import { Container } from 'pixi.js';
import { Tween } from '../../engine/Tween';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleFormula } from '../../battle/sim/BattleFormula';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import type { Callback } from '../../engine/Callback';
import { GameAniBase } from '../framework/GameAniBase';

/** An effect that plays until `recover` is called. */
export interface Trail extends Container {
  effid: number | string;
  recover(): void;
}

const FIRST_DEPTH = 10;
const TRAIL_DEPTH = 99;
const SOLDIER_SHADOW = 0.4;

/**
 * A formation: a hero in front of a block of soldiers, all facing the same direction. `refresh` shows a hero with his
 * soldiers. Formations are reused: `recover` puts one back into `pool`, and `create` takes it from there.
 */
export class TeamAni extends Container {
  static readonly pool: TeamAni[] = [];
  static armyNum = 9;
  static armyRow = 3;
  /** Angle in degrees for each direction. */
  static readonly angleByDir: Record<number, number> = Object.fromEntries(
    [0, 1, 2, 3, 4, 5, 6, 7].map((dir) => [dir, BattleFormula.calAngleByDir(dir)]),
  );

  protected rowDistance = 70;
  protected soldierDistance = 50;
  /** `refresh` places the hero with index 0, then the soldiers. Afterwards, `units` are in their drawing order. */
  protected units: GameAniBase[] = [];
  protected readonly shadows: UiObject[] = [];
  protected heroId = 0;
  protected armyId = 0;
  protected dir = 0;
  /** Whether the figures wear blue. Otherwise they wear red, the colour of enemies. */
  protected isBlue = true;
  private trail: Trail | null = null;

  static create(): TeamAni {
    const team = TeamAni.pool.pop() ?? new TeamAni();
    team.visible = true;
    return team;
  }

  init(): void {
    for (let i = 0; i <= TeamAni.armyNum; i++) {
      const unit = new GameAniBase();
      this.units.push(unit);
      this.addChild(unit);
      this.addShadown(unit, i);
    }
  }

  addShadown(unit: Container, index: number): void {
    const shadow = this.getShadowTexture();
    shadow.setPivot(0.5, 0.5, true);
    shadow.setXY(unit.x, unit.y);
    const scale = index ? SOLDIER_SHADOW : 1;
    shadow.setScale(scale, scale);
    this.shadows.push(shadow);
    this.addChildAt(shadow.node, 0);
  }

  getShadowTexture(): UiObject {
    return UiPackage.create('Common', 'shadow')!;
  }

  /**
   * Shows another hero and his soldiers, all facing `dir`. `armyId` 0 shows the hero alone. `withTrail`: the hero
   * leaves the trail of his appearance, if it has one.
   */
  refresh(
    heroId: number,
    armyId: number,
    dir: number = BattleConfig.DIR_BOTTOM_LEFT,
    rowDistance = 70,
    soldierDistance = 50,
    heroScale = 1,
    soldierScale = 1,
    withTrail = true,
  ): void {
    if (!this.units.length) this.init();
    this.rowDistance = rowDistance;
    this.soldierDistance = soldierDistance;
    this.heroId = heroId;
    this.armyId = armyId;
    this.dir = dir;
    this.showTrail(withTrail ? ComFunConfig.getTailingByHeroId(heroId)?.[0] : undefined);

    // The hero stands at 0, 0, which is the pivot of a formation without soldiers.
    this.place(0, heroId, this.isBlue ? ResConfig.ANI_HERO : ResConfig.ANI_ENEMY, heroScale, 0, 0);
    this.pivot.set(0, 0);
    const hasSoldiers = armyId > 0;
    for (let i = 0; i < this.shadows.length; i++) {
      const isHero = i === 0;
      this.shadows[i].visible = this.units[i].visible = isHero || hasSoldiers;
    }
    if (hasSoldiers) this.placeSoldiers(armyId, soldierScale);
    this.sort();
  }

  /** Places the soldiers behind the hero. */
  private placeSoldiers(armyId: number, scale: number): void {
    const pictures = this.isBlue ? ResConfig.ANI_ARMY : ResConfig.ANI_ENEMY;
    let sumX = 0;
    let sumY = 0;
    this.soldierPlaces().forEach(({ x, y }, index) => {
      this.place(index + 1, armyId, pictures, scale, x, y);
      sumX += x;
      sumY += y;
    });
    // The middle of all figures is the pivot, so that it lies where the team is placed. The hero, who stands at 0, 0,
    // counts as two figures.
    const figureCount = TeamAni.armyNum + 2;
    this.pivot.set(Math.ceil(sumX / figureCount), Math.ceil(sumY / figureCount));
  }

  /**
   * Places of the soldiers, seen from the hero: the last row first. The rows are at right angles to the direction in
   * which the formation faces.
   */
  private soldierPlaces(): { x: number; y: number }[] {
    const forwardsAngle = TeamAni.angleByDir[this.dir];
    const sidewaysAngle = 90 + forwardsAngle;
    const { armyNum: soldierCount, armyRow: rowCount } = TeamAni;
    const perRow = soldierCount / rowCount;
    const [lastRowX, lastRowY] = BattleFormula.calOffsetByAngleDis(forwardsAngle, -rowCount * this.rowDistance);
    const [rowStepX, rowStepY] = BattleFormula.calOffsetByAngleDis(forwardsAngle, this.rowDistance);
    const [sideStepX, sideStepY] = BattleFormula.calOffsetByAngleDis(sidewaysAngle, this.soldierDistance);
    return Array.from({ length: soldierCount }, (_, soldier) => {
      const row = Math.floor(soldier / perRow);
      const fromMiddle = (soldier % perRow) - (perRow - 1) / 2;
      return {
        x: lastRowX + row * rowStepX + fromMiddle * sideStepX,
        y: lastRowY + row * rowStepY + fromMiddle * sideStepY,
      };
    });
  }

  /** Places the hero (index 0) or a soldier, with his shadow. */
  protected place(index: number, pictureId: number, kind: string, scale: number, x: number, y: number): void {
    const unit = this.units[index];
    unit.setData(
      pictureId,
      this.dir,
      BattleConfig.UNIT_BEHAVIOR_STAND,
      BattleConfig.UINIT_PIVOTX,
      BattleConfig.UINIT_PIVOTY,
      BattleConfig.UNIT_PLAY_FRAME_TIME,
      kind,
    );
    unit.scale.set(scale);
    unit.position.set(x, y);
    this.shadows[index].setXY(x, y);
  }

  /** Draws units that stand lower on the screen in front of the others. */
  private sort(): void {
    this.sortableChildren = true;
    // The next `refresh` gives each unit a new picture and place, so their order in the array does not matter.
    this.units.sort((a, b) => a.y - b.y);
    this.units.forEach((unit, i) => (unit.zIndex = FIRST_DEPTH + i));
    if (this.trail) this.trail.zIndex = TRAIL_DEPTH;
    this.sortChildren();
  }

  /** Replaces the trail that the hero leaves behind him. `newTrail` is the id of an effect; without it, he has none. */
  private showTrail(newTrail: string | undefined): void {
    // The end of a battle recycles all effects, even those in windows. Another team may then use this one.
    const isStillOwn = this.trail?.parent === this;
    const currentTrail = isStillOwn ? this.trail : null;
    if (currentTrail && String(currentTrail.effid) === newTrail) return;
    currentTrail?.recover();
    this.trail = null;
    if (!newTrail) return;

    // Plays at the hero's feet until this function replaces it.
    const [x, y, height] = [0, 0, 0];
    const autoRemove = false;
    const { BattleEffectPlay } = ManageBasis.classes;
    this.trail = (BattleEffectPlay.playEffect(newTrail, [this, this], x, y, height, autoRemove, this.dir) ??
      null) as Trail | null;
  }

  set behavior(value: string | number) {
    for (const unit of this.units) unit.behavior = value;
  }

  set interval(value: number) {
    for (const unit of this.units) unit.ani.interval = value;
  }

  playAni(behavior: string | number, dir: number, end: Callback | null = null, lastFrame = false, loop = false): void {
    for (const unit of this.units) unit.playAni(behavior, dir, end, lastFrame, loop);
  }

  clean(): void {
    for (const unit of this.units) unit.clean();
    this.showTrail(undefined);
    this.heroId = 0;
    this.armyId = 0;
    this.dir = 0;
  }

  recover(): void {
    this.clean();
    this.removeFromParent();
    this.visible = false;
    Tween.clearAll(this);
    if (!TeamAni.pool.includes(this)) TeamAni.pool.push(this);
  }
}
