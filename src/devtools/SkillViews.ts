import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import type { HeroDataClass } from '../hero/heroes/HeroDataClass';
import { changeRow } from './changeRow';

const WRONG = '错误id';
const FIELDS = [1, 2, 3, 4, 5] as const;
const COLUMNS = ['atk_cfg', 'eff_cfg', 'screen_cfg', 'dmg_cfg', 'bullet_cfg', 'hitParam'] as const;

/** Edits the skills of the player's heroes. The changes last until the server sends the heroes again. */
export class HeroSkillsView {
  private heroes: HeroDataClass[] = [];

  constructor(private readonly view: UiOf<'Battle/BattleTest.view2'>) {
    const list = view.getChild('lst_hero');
    list.setRenderer(this, (index: number, item: UiOf<'Battle/BattleTest.view2.lst_hero_item'>) => {
      const row = TemplateReader.getTemplateById(TemplateReader.HERO, this.heroes[index].id);
      item.getChild('n0').text = row?.name ?? '';
    });
    list.on('clickitem', this, this.fill);
    view.getChild('btn_commit').onClick(this, this.keep);
  }

  show(): void {
    this.heroes = Object.values(HeroData.getHero());
    this.view.getChild('lst_hero').numItems = this.heroes.length;
  }

  private get hero(): HeroDataClass | undefined {
    return this.heroes[this.view.getChild('lst_hero').selectedIndex];
  }

  private fill(): void {
    const { hero, view } = this;
    if (!hero) return;
    const ids = [hero.attackId, ...hero.FSkId];
    const levels = [0, ...hero.FSkLv];
    FIELDS.forEach((field, i) => {
      const row = TemplateReader.getTemplateById(TemplateReader.SKILL, ids[i]);
      view.getChild(`txt_name${field}`).text = row ? row.name : WRONG;
      view.getChild(`input_id${field}`).text = String(ids[i] ?? '');
      view.getChild(`input_lv${field}`).text = String(levels[i] ?? '');
    });
  }

  private keep(): void {
    const { hero, view } = this;
    if (!hero) return;
    const [attackId, ...FSkId] = FIELDS.map((field) => Number(view.getChild(`input_id${field}`).text) || 0);
    const [, ...FSkLv] = FIELDS.map((field) => Number(view.getChild(`input_lv${field}`).text) || 0);
    hero.attackId = attackId;
    hero.FSkId = FSkId;
    hero.FSkLv = FSkLv;
    this.fill();
  }
}

/** Edits the action of a skill, such as its timing. The changes last until the game is restarted. */
export class SkillActionView {
  constructor(private readonly view: UiOf<'Battle/BattleTest.view3'>) {
    view.getChild('btn_load1').onClick(this, this.loadSkill);
    view.getChild('btn_load2').onClick(this, this.bindAction);
    view.getChild('btn_save').onClick(this, this.save);
  }

  private get skill() {
    return TemplateReader.getTemplateById(TemplateReader.SKILL, this.view.getChild('input_skillid').text.trim());
  }

  private fillColumns(actionId: number | string): boolean {
    const action = TemplateReader.getTemplateById(TemplateReader.SKACTION, actionId);
    if (action) for (const column of COLUMNS) this.view.getChild(`input_${column}`).text = action[column] ?? '';
    return !!action;
  }

  private loadSkill(): void {
    const { skill } = this;
    if (!skill) return;
    this.view.getChild('input_skActionid').text = String(skill.skAction);
    this.fillColumns(skill.skAction);
  }

  private bindAction(): void {
    if (this.fillColumns(this.view.getChild('input_skActionid').text.trim())) this.save();
  }

  private save(): void {
    const { skill } = this;
    if (!skill) return;
    const skAction = Math.trunc(Number(this.view.getChild('input_skActionid').text)) || 0;
    changeRow(TemplateReader.SKILL, skill.id, { skAction });
    const columns = COLUMNS.map((column) => [column, this.view.getChild(`input_${column}`).text]);
    changeRow(TemplateReader.SKACTION, skAction, Object.fromEntries(columns));
  }
}
