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
const HERO = 0;
const TROOP = 1;
const KINDS = [ResConfig.ANI_HERO, ResConfig.ANI_ARMY, ResConfig.ANI_HORSE];
const UNIT_SCALE = 10002;
const SLOWEST = 300;
const FASTEST = 50;
const PLACE = { x: 250, y: 350 };
const TARGET_AWAY = 500;
const FLIGHT = 400;
const TARGET_HEIGHT = 100;
const MOUNT_PIVOT = 125;
const BY_SKILL = 'skill';
const DIRECTIONS = 8;

/**
 * Page of `BattleTestPanel` that shows the animation of a hero or soldier in all directions and plays the effects of
 * its skills.
 */
export class FigureView {
  private dir: number = BattleConfig.DIR_BOTTOM;
  private behavior: string = BattleConfig.UNIT_BEHAVIOR_STAND_STR;
  private unit: Unit | null = null;
  private res = '';
  private skills: SkillRow[] = [];
  private figure: GameAniBase | null = null;
  private target: GameAniBase | null = null;
  private readonly below = new Container();
  private readonly units = new Container();
  private readonly above = new Container();
  private readonly marker = new Graphics().circle(0, 0, 6).fill('#FF00FF');
  private readonly waiting = new Map<EffectField, () => void>();

  constructor(private readonly view: View) {
    const place = view.getChild('com_avata');
    for (const layer of [this.below, this.units, this.above]) {
      layer.position.set(place.x, place.y);
      view.node.addChild(layer);
    }
    this.marker.visible = false;
    this.above.addChild(this.marker);
    view.getChild('btn_load').onClick(this, this.load);
    view.getChild('btn_left').onClick(this, () => this.turn(1));
    view.getChild('btn_right').onClick(this, () => this.turn(DIRECTIONS - 1));
    view.getChild('btn_effect_dis').onClick(this, this.keepAndPlay);
    view.getChild('combox_skill').on('change', this, this.showSkill);
    view.getChild('sli_playspeed').on('change', this, this.setSpeed);
    for (const name of EFFECTS) view.getChild(name).on('change', this, () => this.showOffsets(name));
    for (const name of ['c1', 'c2'] as const) view.getController(name)!.on('change', this, this.changePage);
  }

  show(): void {
    const slider = this.view.getChild('sli_playspeed');
    slider.max = SLOWEST;
    slider.value = 0;
    const select = this.view.getChild('combox_select');
    const heroes = this.kind === HERO ? TemplateReader.getTemplateArray(TemplateReader.HERO) : null;
    select.items = heroes?.map(({ name }) => name) ?? ['士兵测试'];
    select.values = heroes?.map(({ id }) => String(id)) ?? ['xiaobing'];
    this.refresh();
  }

  private get kind(): number {
    return this.view.getController('c1')!.selectedIndex;
  }

  private get page(): string {
    return this.view.getController('c2')!.selectedPage;
  }

  private number(name: Parameters<View['getChild']>[0]): number {
    return Number(this.view.getChild(name).text) || 0;
  }

  private load(): void {
    const id = this.view.getChild('text_id').text.trim();
    const { kind } = this;
    this.behavior = this.page;
    if (kind === HERO || kind === TROOP) {
      const unit = TemplateReader.getTemplateById(kind === HERO ? TemplateReader.HERO : TemplateReader.ARMY, id);
      if (!unit) return;
      this.unit = unit as Unit;
      this.skills = kind === HERO ? heroSkills(String(unit.sk)) : troopSkills(String(unit.sk));
    } else {
      this.skills = [];
    }
    this.res = id;
    const box = this.view.getChild('combox_skill');
    box.items = this.skills.map(({ name }) => name);
    box.selectedIndex = 0;
    this.showSkill();
    this.refresh();
  }

  private showSkill(): void {
    const skill = this.skills[this.view.getChild('combox_skill').selectedIndex];
    if (!skill) return;
    const next = TemplateReader.getTemplateById(TemplateReader.SKILL, skill.nxt) as SkillRow | undefined;
    for (const [name, column] of [
      ['ipt_releff', 'releff'],
      ['ipt_bulleteff', 'bulleteff'],
      ['ipt_eff', 'eff'],
    ] as const) {
      this.view.getChild(name).text = String(skill[column] || next?.[column] || '');
      this.showOffsets(name);
    }
  }

  private showOffsets(name: EffectField): void {
    const effect = TemplateReader.getTemplateById(TemplateReader.EFFECT, this.view.getChild(name).text.trim());
    if (!effect) return;
    this.view.getChild(`${name}_x`).text = String(effect.footX ?? '');
    this.view.getChild(`${name}_y`).text = String(effect.footY ?? '');
  }

  private turn(by: number): void {
    this.dir = (this.dir + by) % DIRECTIONS;
    this.refresh();
  }

  private changePage(): void {
    this.behavior = this.page === BY_SKILL ? (this.unit?.skillAct ?? '') : this.page;
    this.refresh();
  }

  private setSpeed(): void {
    const interval = this.view.getChild('sli_playspeed').value + FASTEST;
    this.view.getChild('text_speed').text = String(interval);
    if (this.figure) this.figure.ani.interval = interval;
  }

  /** Points `[x, y]` from which the unit's effects start, one for each direction that has its own pictures. */
  private get releasePoints(): number[][] {
    return splitList(this.unit?.skPt, '|').map((point) => point.split(',').map(Number));
  }

  private refresh(): void {
    this.view.getChild('text_dir').text = String(this.dir);
    const [x = 0, y = 0] = this.releasePoints[Number(BattleConfig.ANI_RES_DIR[this.dir])] ?? [];
    this.view.getChild('ipt_releff_off_x').text = String(x);
    this.view.getChild('ipt_releff_off_y').text = String(y);
    if (!this.res) return;
    BattleViewConfig.UNIT_SCALE_UNIT = numberSetting(UNIT_SCALE) / 100;
    this.figure ??= this.units.addChild(new GameAniBase());
    this.target ??= this.units.addChild(new GameAniBase());
    const away = BattleFormula.getPointByAngleDis(
      [PLACE.x, PLACE.y],
      BattleFormula.calAngleByDir(this.dir),
      TARGET_AWAY,
    );
    this.figure.position.set(PLACE.x, PLACE.y);
    this.target.position.set(...away);
    for (const one of [this.figure, this.target]) one.scale.set(BattleViewConfig.UNIT_SCALE_UNIT);
    const { UINIT_PIVOTX, UINIT_PIVOTY, UNIT_PLAY_FRAME_TIME } = BattleConfig;
    const pivot: [number, number] = this.kind > TROOP ? [MOUNT_PIVOT, MOUNT_PIVOT] : [UINIT_PIVOTX, UINIT_PIVOTY];
    this.target.setData(this.res, this.dir, this.behavior, UINIT_PIVOTX, UINIT_PIVOTY, UNIT_PLAY_FRAME_TIME);
    this.figure.setData(this.res, this.dir, this.behavior, ...pivot, UNIT_PLAY_FRAME_TIME, KINDS[this.kind]);
    this.play();
  }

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
    const { figure, target, unit } = this;
    if (!figure || !target || !unit) return;
    const [width, height] = (unit.size ?? '0,0').split(',').map(Number);
    const layers = [this.above, this.below];
    const release = [this.number('ipt_releff_off_x'), this.number('ipt_releff_off_y')];
    const stored = this.releasePoints;
    const typed = stored.map((point, i) => (i === Number(BattleConfig.ANI_RES_DIR[this.dir]) ? release : point));
    const { x, y } = figure;
    const { dir } = this;
    this.marker.position.set(x + release[0], y + release[1]);
    this.marker.visible = true;
    const start: Record<EffectField, (id: string) => unknown> = {
      ipt_releff: (id) =>
        BattleEffectPlay.playAtkEffectTest(id, layers, x, y, dir, width, height, target.x, target.y, typed),
      ipt_bulleteff: (id) =>
        BattleEffectPlay.playBulletEffectTest(
          id,
          layers,
          x,
          y,
          dir,
          width,
          height,
          target.x,
          target.y,
          TARGET_HEIGHT,
          FLIGHT,
          stored,
        ),
      ipt_eff: (id) => BattleEffectPlay.playHitEffTest(id, layers, target.x, target.y, height),
      ipt_buffeff: (id) => BattleEffectPlay.playEffect(id, layers, x, y, height),
    };
    for (const name of EFFECTS) {
      const waiting = this.waiting.get(name);
      if (waiting) timer.clear(this, waiting);
      const id = this.view.getChild(name).text.trim();
      if (!id) continue;
      const begin = () => void start[name](id);
      this.waiting.set(name, begin);
      timer.once(this.number(`${name}_d`), this, begin);
    }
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
