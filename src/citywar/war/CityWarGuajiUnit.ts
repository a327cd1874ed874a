import type { Container } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleFormula } from '../../battle/sim/BattleFormula';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { stage } from '../../engine/Stage';
import { Tween } from '../../engine/Tween';
import { clamp } from '../../engine/clamp';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';

/** Setting with the items that a group seems to find in a fight, as "type:id:count,…". */
const FOUND_ITEMS_SETTING = 503028;
const MS_BETWEEN_ROLLS = 1000;
const FIGHT_MS = 3000;
/** Probability that a group begins a fight, each time `MS_BETWEEN_ROLLS` have passed. */
const FIGHT_CHANCE = 0.1;
/** Pages of the health bar that give the group's name its colour. */
enum Look {
  OTHERS_GROUP,
  OWN_GROUP = 2,
}
/** Page of the controller `c_station` for groups with the picture of a hero. */
const HERO_GROUND = 2;
/** Pixels between the icons of two items, and between a group's feet and these icons. */
const ICON_DISTANCE = 50;
const ICON_HEIGHT = 160;

/** The parts of the battlefield in which groups appear, and to which they can walk. */
const START_AREA = { left: 270, right: 1900, top: 150, bottom: 400 };
const WALKING_AREA = { left: 300, right: 1900, top: 300, bottom: 625 };
/** How far the next goal of a group can be, in pixels. */
const LONGEST_WALK = { x: 200, y: 100 };

/** A group of the automatic city war that waits in a city. */
export interface IdleGroup {
  heroid: number;
  name: string;
  self: boolean;
}

const randomBetween = (from: number, to: number) => from + (to - from) * Math.random();

/**
 * A group of the automatic city war that waits in a city. It wanders over the battlefield while no battle runs, and
 * sometimes plays a short fight. `move` is called every frame and decides which of both the group does.
 */
export class CityWarGuajiUnit extends GameAniBase {
  private static readonly unused: CityWarGuajiUnit[] = [];

  data: IdleGroup | null = null;
  /** Speed in pixels a frame. */
  private readonly spd = 1;
  /** Milliseconds until the group may begin a fight. */
  private battletime = MS_BETWEEN_ROLLS;
  /** Milliseconds that are left of the group's present fight. */
  private battleplaytime = 0;
  /** The point to which the group walks, and the direction in which it looks on the way. */
  private tox = 0;
  private toy = 0;
  private facing = 0;
  /** Cloud of dust that hides the group during a fight. */
  private guajiAni: UiObject | null = null;
  private hpLayer!: UiComponent;
  private popLayer!: UiComponent;
  readonly bar = UiPackage.createComponent('CityWar/com_soldiersUI')!;
  readonly shadown = UiPackage.createComponent('CityWar/com_bottonSelf')!;

  /** Shows a group that waits at the city. The layers hold its shadow, its figure, its name and the items it finds. */
  static create(
    group: IdleGroup,
    shadownLayer: UiComponent,
    aniLayer: Container,
    hpLayer: UiComponent,
    popLayer: UiComponent,
  ): CityWarGuajiUnit {
    const unit = CityWarGuajiUnit.unused.pop() ?? new CityWarGuajiUnit();
    unit.hpLayer = hpLayer;
    unit.popLayer = popLayer;
    shadownLayer.addChild(unit.shadown);
    unit.shadown.setPage('c_station', HERO_GROUND);
    hpLayer.addChild(unit.bar);
    aniLayer.addChild(unit);
    unit.init(group);
    return unit;
  }

  /** Lets the group walk about from a random place. Its bar shows only the name, because the group has no battle. */
  init(group: IdleGroup): void {
    this.data = group;
    // A reused unit may still be in one of the short fights that the groups play on their way.
    this.battletime = MS_BETWEEN_ROLLS;
    this.battleplaytime = 0;

    this.randomPos();
    // Chooses the first goal, and so the direction in which the group faces.
    this.nextPos();
    this.setData(
      group.heroid,
      this.facing,
      BattleConfig.UNIT_BEHAVIOR_RUN,
      BattleConfig.UINIT_PIVOTX,
      BattleConfig.UINIT_PIVOTY,
      Math.floor(BattleConfig.UNIT_PLAY_FRAME_TIME),
      ResConfig.ANI_HERO,
    );

    const { bar } = this;
    bar.setPage('c_npc', true);
    for (const name of ['bar_hp', 'lod_head', 'lod_bg', 'com_frame'] as const) bar.getChild(name).visible = false;
    bar.setPage('c_state', group.self ? Look.OWN_GROUP : Look.OTHERS_GROUP);
    const name = bar.getChild('text_name');
    name.text = group.name;
    name.align = 'center';
    this.posChange();
  }

  frameLoop(): void {
    this.move();
  }

  /** Continues the group's fight, begins a new one by chance, or walks on. Called every frame. */
  move(): void {
    const isFighting = this.battleplaytime > 0;
    if (isFighting) {
      this.battleplaytime -= stage.lastFrameMs;
      if (this.battleplaytime <= 0) this.endFight();
    } else if (this.isFightDue()) this.beginFight();
    else this.walk();
  }

  /** Decides once per second by chance whether the group begins a fight. */
  private isFightDue(): boolean {
    this.battletime -= stage.lastFrameMs;
    if (this.battletime >= 0) return false;
    this.battletime = MS_BETWEEN_ROLLS;
    return Math.random() < FIGHT_CHANCE;
  }

  /** Hides the group in a cloud of dust, as if it were fighting. */
  private beginFight(): void {
    this.guajiAni ??= UiPackage.create('UIAni', 'ani_battle');
    const dust = this.guajiAni;
    if (dust) {
      dust.setPivot(0.5, 0.5, true);
      dust.setXY(this.x, this.y);
      dust.visible = true;
      this.hpLayer.addChild(dust);
    }
    this.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
    this.ani.visible = false;
    this.battleplaytime = FIGHT_MS;
  }

  /** Shows the group again, with icons of the items that it seems to have won. */
  private endFight(): void {
    if (this.guajiAni) this.guajiAni.visible = false;
    this.ani.visible = true;
    this.behavior = BattleConfig.UNIT_BEHAVIOR_RUN;
    splitList(TemplateReader.getGameConfig(FOUND_ITEMS_SETTING)).forEach((item, i) => {
      // "type:id:count"
      const [, id] = item.split(':');
      CommonLabelController.addController({
        strConName: 'com_iconlabel',
        strTxName: 'cityWar',
        x: this.x + (i - 0.5) * ICON_DISTANCE,
        y: this.y - ICON_HEIGHT,
        parent: this.popLayer,
        mapParam: { itemURL: ResConfig.getUItemIconUrl(id), itemValue: '' },
      });
    });
  }

  /** Walks on to the present goal. When the group has arrived, it gets a new one. */
  private walk(): void {
    const [x, y] = BattleFormula.calToWithMoveDis(this.x, this.y, this.tox, this.toy, this.spd);
    this.position.set(x, y);
    this.posChange();
    const hasArrived = x === this.tox && y === this.toy;
    if (hasArrived) {
      this.nextPos();
      this.dir = this.facing;
    }
  }

  randomPos(): void {
    const { left, right, top, bottom } = START_AREA;
    this.position.set(randomBetween(left, right), randomBetween(top, bottom));
  }

  /** Chooses a random place near the group, to which it walks next. */
  nextPos(): void {
    const { left, right, top, bottom } = WALKING_AREA;
    this.tox = clamp(this.x + randomBetween(-LONGEST_WALK.x, LONGEST_WALK.x), left, right);
    this.toy = clamp(this.y + randomBetween(-LONGEST_WALK.y, LONGEST_WALK.y), top, bottom);
    this.facing = BattleFormula.calcDir(this.x, this.y, this.tox, this.toy);
  }

  /** Moves the name and the shadow with the group, because they are on other layers. */
  posChange(): void {
    this.bar.setXY(this.x - 85, this.y - 140);
    this.shadown.setXY(this.x - 83, this.y - 120);
  }

  /** Removes the group from the battlefield, and keeps this object for another group. */
  remove(): void {
    Tween.clearAll(this);
    this.removeFromParent();
    this.bar.removeFromParent();
    this.shadown.removeFromParent();
    this.guajiAni?.dispose();
    this.guajiAni = null;
    this.data = null;
    this.ani.visible = true;
    CityWarGuajiUnit.unused.push(this);
  }
}
