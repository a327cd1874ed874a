import { type Container, Rectangle } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { SIDE_COLORS } from '../../battle/view/sides';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { NodeInput } from '../../engine/NodeInput';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { TeamAni } from '../../ui/widgets/TeamAni';
import { CityWarLogic } from '../CityWarLogic';
import { type CityWarGroupData, DuelState } from './CityWarGroupData';
import { Party } from './lineRules';
import { drawGroupBar, hasAttackBonus, updateGroupBar } from './groupBar';

/** Pixels between a group's rows of soldiers. */
const ROW_DISTANCE = 30;
/** Pixels between the soldiers in a row. */
const SOLDIER_DISTANCE = 33;
const FIGURE_SCALE = 0.7;
/** Size of the hero's disc on the ground. He is not taller than his soldiers, so the disc shows who leads them. */
const HERO_DISC = 0.86;
/** Pixels by which the hero stands lower than the middle of his soldiers, so that he is in front of them. */
const HERO_STEP_DOWN = 12;
/** Drawing order of the hero: in front of all his soldiers, so that he is never hidden by them. */
const HERO_DEPTH = 50;
/** `job` of riders in the table of troops. */
const RIDER_JOB = 2;
/** Number of riders in the last row, which is not shown. */
const RIDERS_LEFT_OUT = 3;
/** Factor for the distances of riders from their hero. */
const RIDER_SPREAD = 1.4;
/** Pixels to the right and down between the soldiers and their exact places in the formation. */
const STEPS_ASIDE = [
  [-4, 2],
  [3, -3],
  [-2, 4],
  [5, 1],
  [-5, -2],
  [1, 3],
  [4, -4],
];
/** The slowest soldier is slower than the fastest by three times this share. */
const PACE_DIFFERENCE = 0.07;
const MS_PER_FRAME = 66;
/** Number of frames without movement after which a group is drawn standing. */
const FRAMES_BEFORE_STANDING = 15;
const FALL_MS = 500;
const FADE_MS = 500;
const CHARGE_MS = 500;
const SOLDIER_DISC = 0.4;
/** Pages of the health bar and of the controllers in it. */
enum BarPage {
  BLUE,
  RED,
  OWN_GROUP,
}
/** Pages of the controller `c_station`: what is drawn on the ground under a group. */
enum Ground {
  FIGURE,
  HERO = 2,
}
/** Ids of heroes' pictures are higher than this one. */
const LAST_FIGURE_ID = 1000;
/**
 * Figures of a group on the battlefield of a city: a hero with soldiers, and their health bar. Each battle line is divided
 * into grids. `CityWarLogic` tells the group its next grid (`nextGrid`), and `move` walks there, frame by frame. In a duel,
 * `fight` lets the group strike, and after a defeat, `dodie` lets it fall.
 */
export class CityWarDisUnit extends TeamAni {
  private static readonly unused: CityWarDisUnit[] = [];

  /** The displayed group; null while this object waits in `unused`. */
  data: CityWarGroupData | null = null;
  /** Health that the bar shows; during a duel, the health to which it drops. */
  hp = 0;
  /** Whether this object shows no group. */
  idle = true;
  /** Number of frames for which the group has been at its goal. */
  inplaceCount = 0;
  /** Effects over the group, by name (`addEff`). */
  readonly animap = new Map<string, UiObject>();
  readonly bar: UiOf<'CityWar/com_soldiersUI'> = UiPackage.createComponent('CityWar/com_soldiersUI')!;
  readonly shadown = UiPackage.createComponent('CityWar/com_bottonSelf')!;
  private hpLayer!: UiComponent;
  private hero!: Container;

  /** Shows a group on the battlefield. The layers hold its shadow, its figures and its health bar. */
  static createCityWar(
    group: CityWarGroupData,
    shadownLayer: UiComponent,
    aniLayer: Container,
    hpLayer: UiComponent,
    isBlue = true,
  ): CityWarDisUnit {
    const unit = CityWarDisUnit.unused.pop() ?? new CityWarDisUnit();
    unit.hpLayer = hpLayer;
    shadownLayer.addChild(unit.shadown);
    hpLayer.addChild(unit.bar);
    aniLayer.addChild(unit);
    // After the fall of its previous group, a reused health bar is still transparent.
    unit.visible = unit.bar.visible = true;
    unit.alpha = unit.bar.alpha = 1;
    unit.initCityWar(group, isBlue);
    return unit;
  }

  /** Places a group on its grid and draws its health bar. */
  initCityWar(group: CityWarGroupData, isBlue: boolean): void {
    const isAttacker = group.party === Party.ATTACK;
    this.idle = false;
    this.data = group;
    this.hp = group.hp;
    this.inplaceCount = 0;
    // Attackers walk to the right, defenders to the left.
    group.spd = CityWarLogic.moveSpeed[group.atLine] * (isAttacker ? 1 : -1);
    this.position.set(CityWarLogic.getGridX(group.atGrid, group.atLine), CityWarLogic.lineY[group.atLine]);
    this.dir = isAttacker ? BattleConfig.DIR_RIGHT : BattleConfig.DIR_LEFT;
    this.scale.set(group.resScale);

    // The tap area covers the hero and the soldiers behind him, who are to the left of an attacker.
    const tapAreaLeft = isAttacker ? -100 : -30;
    NodeInput.of(this).area = new Rectangle(tapAreaLeft, -100, 140, 140);
    // The marker on the ground stays hidden, because `TeamAni` draws a shadow under each figure.
    const isHeroPicture = Number(group.res) > LAST_FIGURE_ID;
    this.shadown.setPage('c_station', isHeroPicture ? Ground.HERO : Ground.FIGURE);
    this.shadown.visible = false;

    drawGroupBar(this.bar, group);
    this.hpbarUpdate();
    this.showSide(isBlue);
    this.posChange();
    timer.frameLoop(1, this, this.showDiscs);
    this.showDiscs();
  }

  /** Shows the discs on the ground as soon as the figures that stand on them are loaded. */
  private showDiscs(): void {
    const areFiguresLoaded = this.units.every(({ visible, ani }) => !visible || ani.frames);
    for (const disc of this.shadows) disc.alpha = areFiguresLoaded ? 1 : 0;
    if (areFiguresLoaded) timer.clear(this, this.showDiscs);
  }

  /** Draws the group in the colour of its side. */
  showSide(isBlue: boolean): void {
    const pageOfSide = isBlue ? BarPage.BLUE : BarPage.RED;
    const page = this.data!.self ? BarPage.OWN_GROUP : pageOfSide;
    this.bar.setPage('c_state', page);
    this.bar.getChild('bar_hp').setPage('side', page);
    this.isBlue = isBlue;
    this.refreshCityWar();
    for (const disc of this.shadows) disc.color = SIDE_COLORS[isBlue ? 'blue' : 'red'];
  }

  override getShadowTexture(): UiObject {
    return UiPackage.create('Battle', 'shadow')!;
  }

  override addShadown(figure: Container, index: number): void {
    super.addShadown(figure, index);
    const isHero = index === 0;
    const scale = isHero ? HERO_DISC : SOLDIER_DISC;
    this.shadows[index].setScale(scale, scale);
  }

  /** Places a figure. Soldiers stand a little beside their places, so that the group looks like people. */
  protected override place(index: number, pictureId: number, kind: string, scale: number, x: number, y: number): void {
    const [right, down] = index ? STEPS_ASIDE[index % STEPS_ASIDE.length] : [0, HERO_STEP_DOWN];
    // Horses are long: riders have two rows instead of three, with more space around them.
    const isRider = index > 0 && TemplateReader.getTemplateById(TemplateReader.ARMY, pictureId)?.job === RIDER_JOB;
    const spread = isRider ? RIDER_SPREAD : 1;
    super.place(index, pictureId, kind, scale, x * spread + right, y + down);
    if (!index) this.hero = this.units[index];
    const isLeftOut = isRider && index <= RIDERS_LEFT_OUT;
    this.units[index].visible = this.shadows[index].visible = !isLeftOut;
  }

  /** Draws the group's figures and the parts of its health bar that fatigue and skills of the legion change. */
  refreshCityWar(): void {
    const { data: group, bar } = this;
    if (!group) return;
    updateGroupBar(bar, group);

    // Flames over the group show that skills of its legion strengthen its attack.
    if (hasAttackBonus(group)) this.addEff('ani_hero_f');
    else this.deleteEff('ani_hero_f');
    const showsTrail = group.playerid > 0;
    this.refresh(
      Number(group.res),
      Number(group.armyres),
      this.dir,
      ROW_DISTANCE,
      SOLDIER_DISTANCE,
      FIGURE_SCALE,
      FIGURE_SCALE,
      showsTrail,
    );

    this.hero.zIndex = HERO_DEPTH;
    // The tutorial's simulated war plays its animations faster.
    const msPerFrame = Math.ceil(MS_PER_FRAME / Math.max(CityWarLogic.PLAY_SPEED, 1));
    // With slightly different speeds, the soldiers do not all move at once.
    this.units.forEach((unit, i) => (unit.ani.interval = msPerFrame * (1 + PACE_DIFFERENCE * (i % 4))));
    // `refresh` has let the figures stand, but the group may be in a duel.
    if (group.state !== DuelState.NO_DUEL) this.strike();
  }

  frameLoop(): void {
    if (!this.idle) this.move();
  }

  /** Lets the group walk, unless it is fighting. Called every frame. */
  move(): void {
    const { data: group } = this;
    if (!group) return;
    const isFighting = group.state !== DuelState.NO_DUEL;
    if (!isFighting) this.walk(group);
    this.posChange();
  }

  /** Walks towards the group's next grid or, without one, to the middle of its present grid. */
  private walk(group: CityWarGroupData): void {
    const goal = CityWarLogic.getGridX(group.nextGrid || group.atGrid, group.atLine);
    // `spd` is negative for groups that walk to the left.
    const isOnTheWay = (goal - this.x) * group.spd > 0;
    if (isOnTheWay) {
      const step = group.spd * stage.lastFrameMs;
      // In a long frame the group could walk past its goal: stop at the goal.
      this.x = Math.abs(step) > Math.abs(goal - this.x) ? goal : this.x + step;
      this.behavior = BattleConfig.UNIT_BEHAVIOR_RUN;
      // From its first step on, the group counts as standing on the next grid.
      if (group.nextGrid) group.atGrid = group.nextGrid;
      this.inplaceCount = 0;
      return;
    }
    // The group has arrived. Its soldiers keep running for some frames, because it usually gets its next grid by then.
    group.nextGrid = 0;
    this.inplaceCount++;
    if (this.inplaceCount > FRAMES_BEFORE_STANDING) this.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
  }

  /** Moves the health bar, the shadow and the effects with the group, because they are on other layers. */
  posChange(): void {
    this.bar.setXY(this.x - 85, this.y - 140);
    this.shadown.setXY(this.x - 83, this.y - 120);
    for (const clip of this.animap.values()) clip.setXY(this.x - 117, this.y - 157);
  }

  hpbarUpdate(): void {
    Object.assign(this.bar.getChild('bar_hp'), { max: this.data?.maxhp ?? 0, value: this.hp });
  }

  /**
   * Runs to `x`, where it meets its opponent, and strikes. During the `ms` of the duel its bar drops to the new health.
   */
  fight(ms: number, x: number): void {
    this.hp = this.data!.hp;
    this.inplaceCount = 0;
    this.behavior = BattleConfig.UNIT_BEHAVIOR_RUN;
    Tween.to(this, { x }, CHARGE_MS, undefined, Callback.of(this, this.strike));
    Tween.to(this.bar.getChild('bar_hp'), { value: this.hp }, ms);
  }

  /** Strikes again and again until the group does something else. */
  strike(): void {
    this.playAni(BattleConfig.UNIT_BEHAVIOR_ATTACK, this.dir, null, false, true);
  }

  /** Plays the flames of an attack skill over the group, until `deleteEff` is called with the same name. */
  addEff(name: string): void {
    if (this.animap.has(name)) return;
    const clip = UiPackage.create('UIAni', 'ani_hero_f');
    if (!clip) return;
    clip.setScale(0.5, 0.5);
    clip.touchable = false;
    clip.setXY(this.x - 117, this.y - 192);
    this.animap.set(name, this.hpLayer.addChild(clip));
  }

  deleteEff(name: string): void {
    this.animap.get(name)?.dispose();
    this.animap.delete(name);
  }

  /** Plays the fall, fades the group out, and then calls `handler`. */
  dodie(handler: Callback): void {
    this.playAni(BattleConfig.UNIT_BEHAVIOR_DEAD, this.dir);
    timer.once(FALL_MS, this, this.disapare, [handler]);
  }

  private disapare(handler: Callback): void {
    Tween.to(this.bar, { alpha: 0 }, FADE_MS);
    Tween.to(this, { alpha: 0 }, FADE_MS, undefined, handler);
  }

  /** Removes the group from the battlefield at once, and keeps this object for another group. */
  remove(): void {
    timer.clearAll(this);
    Tween.clearAll(this);
    Tween.clearAll(this.bar);
    Tween.clearAll(this.bar.getChild('bar_hp'));
    this.clean();
    this.bar.getChild('lod_head').url = '';
    this.removeFromParent();
    this.bar.removeFromParent();
    this.shadown.removeFromParent();
    for (const name of [...this.animap.keys()]) this.deleteEff(name);
    this.data = null;
    this.idle = true;
    this.alpha = 1;
    CityWarDisUnit.unused.push(this);
  }
}
