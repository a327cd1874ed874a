import { Container, Sprite } from 'pixi.js';
import { Pool } from '../../engine/Pool';
import { timer } from '../../engine/Timers';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleAniBase } from './BattleAniBase';
import { BattleDis } from './BattleDis';
import { showPicture } from './pictures';
import { isOnLeft } from './sides';

const POOL_KEY = 'BattleHpBar';
const SECOND_BAR_DELAY_MS = 300;

const HERO_BAR = {
  /** Pixels above the unit's `height`, which also decides how long projectiles fly: heads and hats are higher. */
  raisedBy: 18,
  bgWidth: BattleConfig.HP_BAR_BG_W,
  bgHeight: BattleConfig.HP_BAR_BG_H,
  width: BattleConfig.HP_BAR_W,
  height: BattleConfig.HP_BAR_H,
  border: BattleConfig.HP_BAR_B,
  bg: 'bg_blood2',
  own: 'bg_blood4',
  enemy: 'bg_blood3',
};
const SOLDIER_BAR = {
  raisedBy: 0,
  bgWidth: BattleConfig.HP_BAR_ARMY_BG_W,
  bgHeight: BattleConfig.HP_BAR_ARMY_BG_H,
  width: BattleConfig.HP_BAR_ARMY_W,
  height: BattleConfig.HP_BAR_ARMY_H,
  border: BattleConfig.HP_BAR_ARMY_B,
  bg: 'bg_armyblood1',
  own: 'bg_armyblood2',
  enemy: 'bg_armyblood3',
};

/** A unit's bar: hit points, a second bar that follows changes with a delay, the shield, and a hero's morale below. */
export class BattleHpBar extends BattleDis<Container> {
  /** Pictures of `hpbar1`: usually, and for the hit of a charging mount. */
  readonly hpPreTexture = 'bg_blood5';
  readonly hpPreHorseTexture = 'bg_blood6';
  /** Widths in pixels of a full bar for hit points, and for the unit's current ones. */
  hpWTotal = 0;
  hpWidth = 0;

  private readonly hpbarBg = new Sprite();
  /** Behind `hpbar`: shows the latest loss or gain until the two are equally long again. */
  private readonly hpbar1 = new Sprite();
  private readonly hpbar = new Sprite();
  /** The hero's morale. */
  private readonly mpbar = new Sprite();
  /** Only created for units that get a shield. */
  shiled_protect: Sprite | null = null;

  constructor() {
    super();
    this.disobject = new Container({ children: [this.hpbarBg, this.hpbar1, this.hpbar, this.mpbar] });
  }

  static create(parent: Container, ani: BattleAniBase): BattleHpBar {
    const bar = Pool.take(POOL_KEY, () => new BattleHpBar());
    bar.init(ani);
    // Below the names of all units, which share the layer.
    parent.addChildAt(bar.disobject, 0);
    bar.markInUse();
    return bar;
  }

  /**
   * Prepares the bar for a unit. Soldiers have a smaller bar without morale, which stays hidden until their hit points
   * change.
   */
  init(ani: BattleAniBase): void {
    const data = ani.data!;
    this.ani = ani;
    this.data = data;
    const isSoldier = data.type === BattleConfig.UNIT_TYPE_SOLDIER;
    const design = isSoldier ? SOLDIER_BAR : HERO_BAR;
    this.disobject.position.set(ani.x, ani.y);
    this.disobject.visible = !isSoldier;
    this.drawHitPoints(design, data, ani.figureHeight);
    const { hpbar, mpbar, shiled_protect: shield } = this;
    if (shield) {
      shield.y = hpbar.y;
      shield.height = design.height;
      shield.visible = false;
    }
    mpbar.visible = !isSoldier;
    if (isSoldier) return;
    // The bar for morale is below the one for hit points.
    mpbar.position.set(hpbar.x, hpbar.y + BattleConfig.HP_BAR_H + BattleConfig.HP_BAR_B);
    const moraleWidth = Math.floor((data.mp / data.maxmp) * BattleConfig.HP_BAR_W);
    showPicture(mpbar, 'bg_power').setSize(moraleWidth, BattleConfig.MP_BAR_H);
  }

  /** Draws the bar for hit points above the unit's head, and behind it `hpbar1`, which follows changes later. */
  private drawHitPoints(design: typeof HERO_BAR, data: BattleUnitData, figureHeight: number): void {
    const { hpbarBg, hpbar, hpbar1 } = this;
    hpbar.visible = hpbar1.visible = true;
    this.hpWTotal = design.width;
    showPicture(hpbarBg, design.bg).setSize(design.bgWidth, design.bgHeight);
    showPicture(hpbar, isOnLeft(data.isAtt) ? design.own : design.enemy);
    showPicture(hpbar1, this.hpPreTexture);
    const top = figureHeight + design.raisedBy + design.bgHeight;
    hpbarBg.position.set(-design.bgWidth / 2, -top);
    hpbar.position.set(hpbarBg.x + design.border, hpbarBg.y + design.border);
    hpbar1.position.copyFrom(hpbar.position);
    this.hpWidth = Math.floor((data.hp / data.maxhp) * design.width);
    hpbar.setSize(this.hpWidth, design.height);
    hpbar1.setSize(this.hpWidth, design.height);
  }

  /**
   * Shows the unit's current hit points and, to the right of them, its shield. `fromMount`: the unit was hit by a
   * charging mount.
   */
  hpbarUpdate(_action = '', fromMount = false): void {
    const { data, hpWidth: previousWidth } = this;
    if (!data) return;
    const { hpWidth, shieldWidth } = barWidths(data, this.hpWTotal);
    this.hpWidth = hpWidth;
    if (hpWidth > 0) this.hpbar.visible = this.hpbar1.visible = true;
    if (hpWidth < previousWidth) this.showLoss(previousWidth, hpWidth, fromMount);
    else if (hpWidth > previousWidth) this.showGain(hpWidth);

    if (data.shieldhp) {
      const shield = this.addShieldBar();
      shield.x = this.hpbar.x + hpWidth;
      shield.width = shieldWidth;
      shield.visible = true;
    } else if (this.shiled_protect) this.shiled_protect.visible = false;
  }

  /** The front bar shrinks at once. The bar behind it shows the loss for a moment, and then shrinks too. */
  private showLoss(previousWidth: number, width: number, fromMount: boolean): void {
    const { hpbar: frontBar, hpbar1: backBar } = this;
    showPicture(backBar, fromMount ? this.hpPreHorseTexture : this.hpPreTexture);
    // An earlier gain may still be waiting to be shown.
    timer.clear(this, this.grow);
    backBar.width = previousWidth;
    this.resize(frontBar, width);
    timer.once(SECOND_BAR_DELAY_MS, this, this.shrink, [width]);
  }

  /** The bar behind grows at once and shows the gain. After a moment, the front bar grows too. */
  private showGain(width: number): void {
    const { hpbar1: backBar } = this;
    showPicture(backBar, this.hpPreTexture);
    // An earlier loss may still be waiting to be shown.
    timer.clear(this, this.shrink);
    backBar.width = width;
    timer.once(SECOND_BAR_DELAY_MS, this, this.grow, [width]);
  }

  /** The end of `showLoss`. */
  private shrink(width: number): void {
    this.resize(this.hpbar1, width);
  }

  /** The end of `showGain`. */
  private grow(width: number): void {
    this.resize(this.hpbar, width);
  }

  /** Hides an empty bar. The delayed bar stays visible until its delay has passed. */
  private resize(bar: Sprite, width: number): void {
    bar.width = width;
    if (width > 0) return;
    bar.visible = false;
    if (bar === this.hpbar1) {
      this.hpbar.visible = false;
      timer.clearAll(this);
    }
  }

  mpbarUpdate(): void {
    const { data, mpbar } = this;
    const isHero = data?.type === BattleConfig.UNIT_TYPE_HERO;
    mpbar.visible = isHero;
    const width = isHero ? Math.round((data.mp / data.maxmp) * BattleConfig.HP_BAR_W) : 0;
    if (isHero && mpbar.width !== width) mpbar.width = width;
  }

  addShieldBar(): Sprite {
    if (!this.shiled_protect) {
      this.shiled_protect = showPicture(this.disobject.addChild(new Sprite()), 'shield_protect');
      this.shiled_protect.y = this.hpbar.y;
      this.shiled_protect.height = this.hpbar.height;
    }
    return this.shiled_protect;
  }

  clean(): void {
    if (!this.markUnused()) return;
    this.ani = null;
    this.data = null;
    this.disobject.removeFromParent();
    timer.clearAll(this);
    Pool.recover(POOL_KEY, this);
  }
}

/**
 * Widths of a unit's hit points and of its shield, in a bar with `fullWidth` pixels. If both do not fit into the bar,
 * they fill it in proportion to their values.
 */
function barWidths({ hp, shieldhp, maxhp }: BattleUnitData, fullWidth: number) {
  const isOverfull = shieldhp > 0 && hp + shieldhp > maxhp;
  if (isOverfull) {
    const hpWidth = Math.round((hp / (hp + shieldhp)) * fullWidth);
    return { hpWidth, shieldWidth: fullWidth - hpWidth };
  }
  return { hpWidth: Math.floor((hp / maxhp) * fullWidth), shieldWidth: Math.floor((shieldhp / maxhp) * fullWidth) };
}
