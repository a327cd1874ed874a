import type { Container } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleFormula } from '../../battle/sim/BattleFormula';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { stage } from '../../engine/Stage';
import { Tween } from '../../engine/Tween';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';

const FOUND_ITEMS_SETTING = 503028;
const MS_BETWEEN_ROLLS = 1000;
const FIGHT_MS = 3000;
const FIGHT_CHANCE = 0.1;
const OWN_GROUP = 2;

/** A group of the automatic city war that waits in a city. */
export interface IdleGroup {
  heroid: number;
  name: string;
  self: boolean;
}

const between = (from: number, to: number) => from + (to - from) * Math.random();
const clamp = (value: number, from: number, to: number) => Math.min(Math.max(value, from), to);

/**
 * A group of the automatic city war that waits in a city. It wanders over the battlefield while no battle runs, and
 * sometimes plays a short fight.
 */
export class CityWarGuajiUnit extends GameAniBase {
  private static readonly unused: CityWarGuajiUnit[] = [];

  data: IdleGroup | null = null;
  private readonly spd = 1;
  private battletime = MS_BETWEEN_ROLLS;
  private battleplaytime = 0;
  private tox = 0;
  private toy = 0;
  private facing = 0;
  private guajiAni: UiObject | null = null;
  private hpLayer!: UiComponent;
  private popLayer!: UiComponent;
  readonly bar = UiPackage.createComponent('CityWar/com_soldiersUI')!;
  readonly shadown = UiPackage.createComponent('CityWar/com_bottonSelf')!;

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
    unit.shadown.setPage('c_station', OWN_GROUP);
    hpLayer.addChild(unit.bar);
    aniLayer.addChild(unit);
    unit.init(group);
    return unit;
  }

  init(group: IdleGroup): void {
    const { bar } = this;
    for (const name of ['bar_hp', 'lod_head', 'lod_bg', 'com_frame'] as const) bar.getChild(name).visible = false;
    this.data = group;
    this.battletime = MS_BETWEEN_ROLLS;
    this.battleplaytime = 0;
    this.randomPos();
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
    bar.setPage('c_state', group.self ? OWN_GROUP : 1);
    bar.getChild('text_name').text = group.name;
    this.posChange();
  }

  frameLoop(): void {
    this.move();
  }

  move(): void {
    if (this.battleplaytime > 0) {
      this.battleplaytime -= stage.lastFrameMs;
      if (this.battleplaytime <= 0) this.endFight();
      return;
    }
    this.battletime -= stage.lastFrameMs;
    if (this.battletime < 0) {
      this.battletime = MS_BETWEEN_ROLLS;
      if (Math.random() < FIGHT_CHANCE) {
        this.beginFight();
        return;
      }
    }
    const [x, y] = BattleFormula.calToWithMoveDis(this.x, this.y, this.tox, this.toy, this.spd);
    this.position.set(x, y);
    this.posChange();
    if (x === this.tox && y === this.toy) {
      this.nextPos();
      this.dir = this.facing;
    }
  }

  private beginFight(): void {
    this.guajiAni ??= UiPackage.create('UIAni', 'ani_battle');
    if (this.guajiAni) {
      this.guajiAni.setPivot(0.5, 0.5, true);
      this.guajiAni.setXY(this.x, this.y);
      this.guajiAni.visible = true;
      this.hpLayer.addChild(this.guajiAni);
    }
    this.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
    this.ani.visible = false;
    this.battleplaytime = FIGHT_MS;
  }

  private endFight(): void {
    if (this.guajiAni) this.guajiAni.visible = false;
    this.ani.visible = true;
    this.behavior = BattleConfig.UNIT_BEHAVIOR_RUN;
    splitList(TemplateReader.getGameConfig(FOUND_ITEMS_SETTING)).forEach((find, k) =>
      CommonLabelController.addController({
        strConName: 'com_iconlabel',
        strTxName: 'cityWar',
        x: this.x + 50 * k - 25,
        y: this.y - 160,
        parent: this.popLayer,
        mapParam: { itemURL: ResConfig.getUItemIconUrl(find.split(':')[1]), itemValue: '' },
      }),
    );
  }

  randomPos(): void {
    this.position.set(between(270, 1900), between(150, 400));
  }

  nextPos(): void {
    this.tox = clamp(this.x + between(-200, 200), 300, 1900);
    this.toy = clamp(this.y + between(-100, 100), 300, 625);
    this.facing = BattleFormula.calcDir(this.x, this.y, this.tox, this.toy);
  }

  posChange(): void {
    this.bar.setXY(this.x - 85, this.y - 140);
    this.shadown.setXY(this.x - 83, this.y - 120);
  }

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
