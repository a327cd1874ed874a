import { Container, Graphics } from 'pixi.js';
import { BattleConfig } from '../battle/sim/BattleConfig';
import { BattleFormula } from '../battle/sim/BattleFormula';
import { BattleEffectPlay } from '../battle/view/BattleEffectPlay';
import { BattleViewConfig } from '../battle/view/BattleViewConfig';
import { numberSetting } from '../core/numberSetting';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { GameAniBase } from '../ui/framework/GameAniBase';
import { changeRow } from './changeRow';

type View = UiOf<'Battle/BattleTest.view1'>;
type Unit = RowOf<typeof TemplateReader.HERO> | RowOf<typeof TemplateReader.ARMY>;
type EffectField = 'ipt_releff' | 'ipt_bulleteff' | 'ipt_eff' | 'ipt_buffeff';

interface SkillRow {
  name: string;
  nxt?: number | string;
  releff?: number | string;
  bulleteff?: number | string;
  eff?: number | string;
}

const EFFECTS: EffectField[] = ['ipt_releff', 'ipt_bulleteff', 'ipt_eff', 'ipt_buffeff'];
/** Kinds of figures, as pages of the controller `c1`. Page 2 shows mounts. */
const HERO = 0;
const TROOP = 1;
const PICTURE_FOLDERS = [ResConfig.ANI_HERO, ResConfig.ANI_ARMY, ResConfig.ANI_HORSE];
const UNIT_SCALE_SETTING = 10002;
/** The slider adds up to this many milliseconds to the duration of a frame. */
const SLIDER_MAX = 300;
const MIN_FRAME_MS = 50;
const FIGURE_POSITION = { x: 250, y: 350 };
const TARGET_DISTANCE = 500;
/** Scale at which figure and target fit into the field, in all directions. */
const FIELD_SCALE = 0.48;
const FLIGHT_MS = 400;
const TARGET_HEIGHT = 100;
const MOUNT_PIVOT = 125;
/** Page of `c2` that shows the action of the unit's skill. The other pages have the names of their actions. */
const SKILL_PAGE = 'skill';
const DIRECTIONS = 8;

/**
 * Page of `BattleTestPanel` that shows a hero, a soldier or a mount, and tries out the effects of its skills on a second
 * figure, the target.
 *
 * `load` reads the unit whose id is typed. Each change of unit, direction or action calls `redrawAndPlay`. The input
 * fields have the effects, their delays, and the point at which the unit's skills start.
 */
export class FigureView {
  private direction: number = BattleConfig.DIR_BOTTOM;
  /** The action that the figure plays. */
  private behavior: string = BattleConfig.UNIT_BEHAVIOR_STAND_STR;
  /** Row of the hero or soldier that was loaded last. Mounts have no row: the effects of the last unit still play. */
  private unit: Unit | null = null;
  /** The typed id of the last load, by which the pictures are found. */
  private pictureId = '';
  private skills: SkillRow[] = [];
  private figure: GameAniBase | null = null;
  private hitUnit: GameAniBase | null = null;
  private readonly layerBelow = new Container();
  private readonly unitLayer = new Container();
  private readonly layerAbove = new Container();
  private readonly marker = new Graphics().circle(0, 0, 6).fill('#FF00FF');
  /** Functions that start the effects after their delays. Kept so that the next `play` can cancel them. */
  private readonly pendingStarts = new Map<EffectField, () => void>();

  constructor(private readonly view: View) {
    const field = view.getChild('com_avata');
    for (const layer of [this.layerBelow, this.unitLayer, this.layerAbove]) {
      layer.scale.set(FIELD_SCALE);
      // The figure stands in the middle of the field.
      layer.pivot.set(FIGURE_POSITION.x, FIGURE_POSITION.y);
      layer.position.set(field.x + field.width / 2, field.y + field.height / 2);
      view.node.addChild(layer);
    }
    this.marker.visible = false;
    this.layerAbove.addChild(this.marker);
    view.getChild('btn_load').onClick(this, this.load);
    view.getChild('btn_left').onClick(this, () => this.turn(1));
    view.getChild('btn_right').onClick(this, () => this.turn(DIRECTIONS - 1));
    view.getChild('btn_effect_dis').onClick(this, this.keepAndPlay);
    view.getChild('combox_skill').on('change', this, this.showSkill);
    view.getChild('sli_playspeed').on('change', this, this.setSpeed);
    for (const name of EFFECTS) view.getChild(name).on('change', this, () => this.showOffsets(name));
    for (const name of ['c1', 'c2'] as const) view.getController(name)!.on('change', this, this.changePage);
  }

  /** Called when the page opens: fills the list of heroes to choose from. */
  show(): void {
    const slider = this.view.getChild('sli_playspeed');
    slider.max = SLIDER_MAX;
    slider.value = 0;
    const select = this.view.getChild('combox_select');
    const heroes = this.kind === HERO ? TemplateReader.getTemplateArray(TemplateReader.HERO) : null;
    select.items = heroes?.map(({ name }) => name) ?? ['士兵测试'];
    select.values = heroes?.map(({ id }) => String(id)) ?? ['xiaobing'];
    this.redrawAndPlay();
  }

  private get kind(): number {
    return this.view.getController('c1')!.selectedIndex;
  }

  private get isMount(): boolean {
    return this.kind > TROOP;
  }

  /** The pages of the controller `c2` have the names of the actions that a figure can play. */
  private get selectedAction(): string {
    return this.view.getController('c2')!.selectedPage;
  }

  private number(name: Parameters<View['getChild']>[0]): number {
    return Number(this.view.getChild(name).text) || 0;
  }

  /** Shows the hero, soldier or mount whose id is typed into `text_id`, and lists its skills. */
  private load(): void {
    const id = this.view.getChild('text_id').text.trim();
    this.behavior = this.selectedAction;
    if (this.isMount) {
      // Mounts have no skills, and no row in the tables of heroes and troops.
      this.skills = [];
    } else {
      const unit = this.findUnit(id);
      if (!unit) return;
      this.unit = unit;
      this.skills = this.kind === HERO ? heroSkills(String(unit.sk)) : troopSkills(String(unit.sk));
    }
    this.pictureId = id;
    const box = this.view.getChild('combox_skill');
    box.items = this.skills.map(({ name }) => name);
    box.selectedIndex = 0;
    this.showSkill();
    this.redrawAndPlay();
  }

  /** The table row of a hero or soldier. */
  private findUnit(id: string): Unit | undefined {
    return TemplateReader.getTemplateById(this.kind === HERO ? TemplateReader.HERO : TemplateReader.ARMY, id);
  }

  /**
   * Fills in the effects of the selected skill: at its start, in flight and at the hit. An effect that the skill lacks
   * is taken from the skill that follows it.
   */
  private showSkill(): void {
    const skill = this.skills[this.view.getChild('combox_skill').selectedIndex];
    if (!skill) return;
    const nextSkill = TemplateReader.getTemplateById(TemplateReader.SKILL, skill.nxt) as SkillRow | undefined;
    for (const [name, column] of [
      ['ipt_releff', 'releff'],
      ['ipt_bulleteff', 'bulleteff'],
      ['ipt_eff', 'eff'],
    ] as const) {
      this.view.getChild(name).text = String(skill[column] || nextSkill?.[column] || '');
      // By how much the effect is moved from its unit.
      this.showOffsets(name);
    }
  }

  /** Shows by how much the effect in this input field is moved from its unit. */
  private showOffsets(name: EffectField): void {
    const effect = TemplateReader.getTemplateById(TemplateReader.EFFECT, this.view.getChild(name).text.trim());
    if (!effect) return;
    this.view.getChild(`${name}_x`).text = String(effect.footX ?? '');
    this.view.getChild(`${name}_y`).text = String(effect.footY ?? '');
  }

  /** Turns the figure by this many of the eight directions. */
  private turn(by: number): void {
    this.direction = (this.direction + by) % DIRECTIONS;
    this.redrawAndPlay();
  }

  /** Called when another action or kind of figure is selected. Each unit has its own action for skills. */
  private changePage(): void {
    const { selectedAction } = this;
    this.behavior = selectedAction === SKILL_PAGE ? (this.unit?.skillAct ?? '') : selectedAction;
    this.redrawAndPlay();
  }

  private setSpeed(): void {
    const interval = this.view.getChild('sli_playspeed').value + MIN_FRAME_MS;
    this.view.getChild('text_speed').text = String(interval);
    if (this.figure) this.figure.ani.interval = interval;
  }

  /**
   * Shows the figure in the selected direction and action, with the target in front of it, and plays the effects. Also
   * fills in the point at which the unit's skills start in this direction.
   */
  private redrawAndPlay(): void {
    this.view.getChild('text_dir').text = String(this.direction);
    const [x = 0, y = 0] = this.releasePoints[this.pictureDirection] ?? [];
    this.view.getChild('ipt_releff_off_x').text = String(x);
    this.view.getChild('ipt_releff_off_y').text = String(y);
    if (!this.pictureId) return;
    BattleViewConfig.UNIT_SCALE_UNIT = numberSetting(UNIT_SCALE_SETTING) / 100;
    this.figure ??= this.unitLayer.addChild(new GameAniBase());
    this.hitUnit ??= this.unitLayer.addChild(new GameAniBase());
    this.placeFigures(this.figure, this.hitUnit);
    const { pictureId, direction, behavior } = this;
    // The target always has the pictures of a hero.
    this.hitUnit.setData(pictureId, direction, behavior);
    const { UINIT_PIVOTX, UINIT_PIVOTY, UNIT_PLAY_FRAME_TIME } = BattleConfig;
    const [pivotX, pivotY] = this.isMount ? [MOUNT_PIVOT, MOUNT_PIVOT] : [UINIT_PIVOTX, UINIT_PIVOTY];
    const pictureFolder = PICTURE_FOLDERS[this.kind];
    this.figure.setData(pictureId, direction, behavior, pivotX, pivotY, UNIT_PLAY_FRAME_TIME, pictureFolder);
    this.play();
  }

  /** Points `[x, y]` at which the unit's skills start, by `pictureDirection`. */
  private get releasePoints(): number[][] {
    return splitList(this.unit?.skPt, '|').map((point) => point.split(',').map(Number));
  }

  /** Index of the pictures for the current direction. Opposite directions share pictures, which are then mirrored. */
  private get pictureDirection(): number {
    return Number(BattleConfig.ANI_RES_DIR[this.direction]);
  }

  /** Places the target at a fixed distance in the direction in which the figure looks. */
  private placeFigures(figure: GameAniBase, target: GameAniBase): void {
    const targetPosition = BattleFormula.getPointByAngleDis(
      [FIGURE_POSITION.x, FIGURE_POSITION.y],
      BattleFormula.calAngleByDir(this.direction),
      TARGET_DISTANCE,
    );
    figure.position.set(FIGURE_POSITION.x, FIGURE_POSITION.y);
    target.position.set(...targetPosition);
    for (const unit of [figure, target]) unit.scale.set(BattleViewConfig.UNIT_SCALE_UNIT);
  }

  /** Changes the offsets of the effects in the tables until the game is restarted, and plays the effects with them. */
  private keepAndPlay(): void {
    for (const name of EFFECTS) {
      const id = this.view.getChild(name).text.trim();
      const footX = this.number(`${name}_x`);
      const footY = this.number(`${name}_y`);
      if (id) changeRow(TemplateReader.EFFECT, id, { footX, footY });
    }
    this.play();
  }

  /** Plays each effect after its delay. Effects of the previous call that have not started yet are cancelled. */
  private play(): void {
    const { figure, hitUnit: target, unit } = this;
    if (!figure || !target || !unit) return;
    const typedPoint = [this.number('ipt_releff_off_x'), this.number('ipt_releff_off_y')];
    this.marker.position.set(figure.x + typedPoint[0], figure.y + typedPoint[1]);
    this.marker.visible = true;
    const playEffect = this.effectPlayers(unit, figure, target, typedPoint);
    for (const name of EFFECTS) {
      const previousStart = this.pendingStarts.get(name);
      if (previousStart) timer.clear(this, previousStart);
      const id = this.view.getChild(name).text.trim();
      if (!id) continue;
      const start = () => void playEffect[name](id);
      this.pendingStarts.set(name, start);
      const delay = this.number(`${name}_d`);
      timer.once(delay, this, start);
    }
  }

  /** Returns the functions that play the effects, by the input field for the effect's id. */
  private effectPlayers(
    unit: Unit,
    { x, y }: GameAniBase,
    target: GameAniBase,
    typedPoint: number[],
  ): Record<EffectField, (id: string) => unknown> {
    const [halfWidth, height] = (unit.size ?? '0,0').split(',').map(Number);
    const layers = [this.layerAbove, this.layerBelow];
    const fromFigureToTarget = [x, y, this.direction, halfWidth, height, target.x, target.y] as const;
    const { releasePoints: pointsOfTable, pictureDirection } = this;
    // The skill starts at the typed point, which the page's user tries out. Effects in flight start at that of the table.
    const pointsToTry = pointsOfTable.map((point, direction) => (direction === pictureDirection ? typedPoint : point));
    const playSkillStart = (id: string) =>
      BattleEffectPlay.playAtkEffectTest(id, layers, ...fromFigureToTarget, pointsToTry);
    const playFlight = (id: string) =>
      BattleEffectPlay.playBulletEffectTest(id, layers, ...fromFigureToTarget, TARGET_HEIGHT, FLIGHT_MS, pointsOfTable);
    const playHit = (id: string) => BattleEffectPlay.playHitEffTest(id, layers, target.x, target.y, height);
    const playBuff = (id: string) => BattleEffectPlay.playEffect(id, layers, x, y, height);
    return { ipt_releff: playSkillStart, ipt_bulleteff: playFlight, ipt_eff: playHit, ipt_buffeff: playBuff };
  }
}

/** Reads the skills from the second group of the column `sk`, which has the form "0:attack,1:skill|skill". */
function heroSkills(sk: string): SkillRow[] {
  const ids = (splitList(sk)[1] ?? '').split(':')[1] ?? '';
  return splitList(ids, '|').flatMap(
    (id) => (TemplateReader.getTemplateById(TemplateReader.SKILL, id) as SkillRow | undefined) ?? [],
  );
}

function troopSkills(sk: string): SkillRow[] {
  const row = TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, sk) as SkillRow | undefined;
  return row ? [row] : [];
}
