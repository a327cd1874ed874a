import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import type { HeroDataClass } from '../hero/heroes/HeroDataClass';
import { changeRow } from './changeRow';

const WRONG_ID_TEXT = '错误id';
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
    list.on('clickitem', this, this.showSkills);
    view.getChild('btn_commit').onClick(this, this.saveSkills);
  }

  show(): void {
    this.heroes = Object.values(HeroData.getHero());
    this.view.getChild('lst_hero').numItems = this.heroes.length;
  }

  private get hero(): HeroDataClass | undefined {
    return this.heroes[this.view.getChild('lst_hero').selectedIndex];
  }

  /** Shows the normal attack and the four skills of the selected hero. The attack has no level. */
  private showSkills(): void {
    const { hero, view } = this;
    if (!hero) return;
    const ids = [hero.attackId, ...hero.FSkId];
    const levels = [0, ...hero.FSkLv];
    FIELDS.forEach((field, i) => {
      const row = TemplateReader.getTemplateById(TemplateReader.SKILL, ids[i]);
      view.getChild(`txt_name${field}`).text = row ? row.name : WRONG_ID_TEXT;
      view.getChild(`input_id${field}`).text = String(ids[i] ?? '');
      view.getChild(`input_lv${field}`).text = String(levels[i] ?? '');
    });
  }

  /** Gives the selected hero the typed attack, skills and levels. */
  private saveSkills(): void {
    const { hero, view } = this;
    if (!hero) return;
    const [attackId, ...skillIds] = FIELDS.map((field) => Number(view.getChild(`input_id${field}`).text) || 0);
    const [, ...skillLevels] = FIELDS.map((field) => Number(view.getChild(`input_lv${field}`).text) || 0);
    hero.attackId = attackId;
    hero.FSkId = skillIds;
    hero.FSkLv = skillLevels;
    // Shows the names of the new skills.
    this.showSkills();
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

  /** Shows the columns of an action. Returns false if there is no action with this id. */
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

  /** Gives the skill the action whose id is typed in. */
  private bindAction(): void {
    if (this.fillColumns(this.view.getChild('input_skActionid').text.trim())) this.save();
  }

  /** Changes the skill's action in the tables, until the game is restarted. */
  private save(): void {
    const { skill } = this;
    if (!skill) return;
    const skAction = Math.trunc(Number(this.view.getChild('input_skActionid').text)) || 0;
    changeRow(TemplateReader.SKILL, skill.id, { skAction });
    const columns = COLUMNS.map((column) => [column, this.view.getChild(`input_${column}`).text]);
    changeRow(TemplateReader.SKACTION, skAction, Object.fromEntries(columns));
  }
}
