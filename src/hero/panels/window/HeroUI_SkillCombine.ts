import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { TechLogic } from '../../../home/TechLogic';
import { CharData } from '../../../player/CharData';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { awakeningStage } from '../shared/awakening';
import { fateOf } from '../shared/fates';
import { press } from '../shared/press';
import { lenderOf, Look, showSkill, showSkillOf } from '../shared/skillCell';
import { factorOf } from '../shared/support';
import { conditions, showCondition, showHeroToCome } from '../shared/troopConditions';
import { isAwakenedSkill, showGrade } from '../shared/troopSkills';
import type { MissingHero } from './unitList';

type Hero = HeroDataClass | MissingHero;
type Row<N extends 'lst_skill2' | 'lst_skill3' | 'Com_Property.lst_item'> = UiOf<`Hero3/com_skillShow.${N}_item`>;
type TroopSkill = UiOf<'Hero3/troop_skill'>;

const TROOPS = 1;
/**
 * Page numbers of the UI controller "c_status": an owned hero, a troop type, or a hero whom the player does not own.
 */
const Status = { owned: 0, troops: TROOPS, missing: 2 };
/**
 * Page numbers of the UI controller "activeType": a troop type is activated by items, by items and a technology, is
 * already active, or is activated by a technology.
 */
const Activation = { items: 0, both: 1, active: 2, technology: 3 };
const OWNED = 1;
const TECHNOLOGY = 6;
const TROOP_SKILLS = 4;
const GRADE = { usual: 3, best: 5 };
const NOT_LEARNED_TEXT = 212027;
const ACADEMY_LEVEL_TEXT = 209027;

/** The skills of the shown hero or troop type. For a troop type also its support, or what activates it. */
export class HeroUI_SkillCombine extends Page<'Hero3/com_skillShow'> {
  private hero: Hero | undefined;
  private skills: number[] = [];

  constructor() {
    super('Hero3/com_skillShow');
    this.view.getChild('lst_skill').setRenderer(this, this.drawSkill);
  }

  /** `kind` is 0 for a hero and 1 for a troop type. */
  setData(unit: Hero | ArmyClassData, kind = 0): void {
    this.view.getChild('Com_Property').getChild('btn_infohelp').visible = false;
    this.showAwakening(-1);
    if (kind === TROOPS) this.showTroops(unit as ArmyClassData);
    else this.showHero(unit as Hero);
  }

  // Skills of a hero

  private showHero(hero: Hero): void {
    const { view } = this;
    const owned = !!HeroData.getHeroAttributes(hero.id);
    this.hero = hero;
    this.skills = HeroData.getHeroAllSkill(hero.id, hero.potential)[1];
    const fates = splitList(hero.heroYuan).filter((id) => lastSkill(id) > 0 || id.length === COMMON_FATE);
    const hasFateSkills = fates.some((id) => lastSkill(id) > 0);
    const { inst } = FunctionManage;
    const fatesOpen = inst.IsOpen(FunctionManageIdx.HERO_ENTANGLEMENT);
    view.setPage('c_status', owned ? Status.owned : Status.missing);
    view.setPage(
      'c_uselv',
      inst.IsOpen(FunctionManageIdx.HERO_TALENT) ? (hasFateSkills ? 2 : 3) : fatesOpen && hasFateSkills ? 1 : 0,
    );
    view.getChild('lst_skill').numItems = this.skills.length;
    if (owned) return;
    this.showAwakening(0);
    const list = view.getChild('lst_skill2');
    list.itemRenderer = (index: number, row: Row<'lst_skill2'>) => {
      row.setPage('c_active', 1);
      showSkill(
        row.getChild('comSlot'),
        lastSkill(fates[index]) || FATE_SKILLS + (Number(fates[index]) % 10),
        0,
        Look.notOwned,
      );
      press(row, this, () =>
        openPanel(PanelManageIdx.HERO_FATE_DETAIL, { fateID: Number(fates[index]), heroId: hero.id }),
      );
    };
    list.numItems = fates.length;
    const talent = HeroData.getTalent(hero.talentSkill).at(-1);
    const talents = view.getChild('lst_skill3');
    talents.itemRenderer = (_: number, row: Row<'lst_skill3'>) => {
      showSkill(row.getChild('comSlot'), talent!, 0, Look.notOwned);
      press(row, this, () => openPanel(PanelManageIdx.HERO_TALENT_SKILL_PRE, { heroID: hero.id }));
    };
    talents.numItems = talent ? 1 : 0;
  }

  private levelOf(index: number): number {
    return this.hero && 'FSkLv' in this.hero ? this.hero.FSkLv[index] : 0;
  }

  private drawSkill(index: number, cell: UiOf<'Hero3/skill_cell'>): void {
    const hero = this.hero!;
    const skill = this.skills[index];
    const level = this.levelOf(index);
    const owned = 'uid' in hero && hero.uid > 0;
    const locked = !owned || level < 1;
    showSkillOf(
      cell,
      lenderOf(hero.id, skill),
      skill,
      level,
      !owned ? Look.notOwned : locked ? Look.locked : Look.learned,
    );
    const slot = cell.getChild('comSlot');
    slot.setPage('c_tips', level >= HeroData.HeroSkillLv);
    slot.setPage('c_name', 1);
    slot.setPage('c_lv', 1);
    slot.getChild('txt_mask').text = owned && locked ? HeroData.getSkillMask(index, hero.id, 0) : '';
    press(cell, this, () => {
      if (!owned) this.showAwakening(index);
      const str = [ComSlot.SKILL, skill, owned ? level : 1, locked ? 1 : 0, index, hero.id].join(':');
      openPanel(PanelManageIdx.COMMON_HERO_SKILL_TIPS, { str, type: owned ? 0 : 1 });
    });
  }

  /**
   * Shows the stage at which the skill at `index` awakens, for a hero whom the player does not own. -1 hides the text.
   */
  private showAwakening(index: number): void {
    const { view } = this;
    const text = view.getChild('text_tips');
    const button = view.getChild('btn_tips');
    text.visible = button.visible = index >= 0;
    if (index < 0) return;
    text.text = awakeningStage(index);
    press(button, this, () =>
      openPanel(PanelManageIdx.HERO_UP_SKILL, {
        idx: index,
        skillID: this.skills[index],
        skillLv: 1,
        heroID: this.hero!.id,
      }),
    );
  }

  // Skills and activation of a troop type

  private showTroops(troop: ArmyClassData): void {
    const part = this.view.getChild('Com_Property');
    this.view.setPage('c_status', Status.troops);
    const active = troop.islock === OWNED;
    showLearnedSkill(part.getChild('skill0'), active ? troop.skills[0] : Number(troop.armyData.sk), GRADE.usual);
    const skills = part.getChild('lst_skill');
    skills.itemRenderer = (index: number, row: TroopSkill) => {
      const skill = active ? troop.skills[index + 1] : 0;
      if (skill) showLearnedSkill(row, skill, isAwakenedSkill(skill) ? GRADE.best : GRADE.usual);
      else showEmptySlot(row, index);
    };
    skills.numItems = TROOP_SKILLS;
    press(part.getChild('btn_skill_show'), this, () =>
      openPanel(PanelManageIdx.COMMON_CAMP_REFRESHSKILL, { ID: troop.id }),
    );
    if (active) this.showSupport(troop);
    else this.showActivation(troop);
    showHeroToCome(part.getChild('btn_infohelp'), conditions(troop));
  }

  private showSupport(troop: ArmyClassData): void {
    const part = this.view.getChild('Com_Property');
    const reached = troop.star >= CampData.JCStar;
    const open = FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP_SUP);
    part.setPage('activeType', Activation.active);
    part.setPage('c_open', !open ? 0 : reached ? 1 : 2);
    part.getChild('text_title5').text = TemplateReader.getLanguageById(Text.SKILL_OPENS_AT_STAR, CampData.JCStar);
    const additions = conditions(troop);
    const leader = troop.ithero ? TemplateReader.getTemplateById(TemplateReader.HERO, troop.ithero) : undefined;
    const list = part.getChild('lis_addition');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/troop_addition'>) => {
      const star = CampData.inst.getRealStar(troop.talentSite[index + 1]);
      showCondition(row, troop, index, star);
      press(row, this, () =>
        openPanel(PanelManageIdx.CAMP_SUP_TIPS, {
          talentRoot: index + 1,
          armyData: troop,
          star,
          addPerQua: factorOf(troop),
          pipeiNum: leader ? CampData.inst.getPipei(troop.armyData, leader) : 100,
        }),
      );
    };
    list.numItems = open ? additions.length : 0;
  }

  private showActivation(troop: ArmyClassData): void {
    const part = this.view.getChild('Com_Property');
    const costs = CampData.inst.beActived(troop.armyData);
    const items = costs.filter(({ itemType }) => itemType === ComSlot.ITEM);
    const step =
      costs[0]?.itemType === TECHNOLOGY
        ? TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, costs[0].itemId)
        : undefined;
    part.setPage('activeType', !step ? Activation.items : items.length ? Activation.both : Activation.technology);
    if (step) {
      const technology = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, step.parent);
      const root = TechLogic.getRoodID(step.parent);
      // Show the condition of the technology step. If the step has none, show the condition of the root of its
      // technology tree.
      const needs = step.unlock || TemplateReader.getTemplateById(TemplateReader.TECH_TREE, root)?.prebuilding;
      part.getChild('lod_icon').url = technology ? ResConfig.getTechTreeIconUrl(technology.id) : '';
      part.getChild('text_techtitle2').text = needs
        ? TemplateReader.getLanguageById(ACADEMY_LEVEL_TEXT, needs.split(':')[2])
        : '';
      press(part.getChild('btn_tech'), this, () =>
        openPanel(PanelManageIdx.TECH_DLG, { techID: root, uplevelTechID: step.parent }),
      );
    }
    const list = part.getChild('lst_item');
    list.itemRenderer = (index: number, row: Row<'Com_Property.lst_item'>) => {
      const { itemId, itemNum } = items[index];
      ComSlot.createEx(row.getChild('com_slot'), { itemID: itemId });
      row.getChild('text_num').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.getResValue(itemId), itemNum);
      press(row, this, () => openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: itemId }));
    };
    list.numItems = items.length;
  }
}

/**
 * Number of digits in the ids of bonds that have a skill although their table row lacks it. The id of this skill is
 * `FATE_SKILLS` plus the last digit of the bond's id.
 */
const COMMON_FATE = 5;
const FATE_SKILLS = 100;

function lastSkill(fate: string): number {
  return fateOf(fate)?.skills.at(-1) ?? 0;
}

function showLearnedSkill(row: TroopSkill, skill: number, grade: number): void {
  const slot = row.getChild('comSlot');
  const str = `${ComSlot.A_SKILLS}:${skill}:1`;
  ComSlot.setComSlot(slot, str, false).setOnClick(false);
  setSlotPages(slot, true);
  showGrade(slot.getChild('text_quality'), CampData.inst.getColorByGrade(grade)!);
  row.touchable = true;
  press(row, row, () => openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str }));
}

function showEmptySlot(row: TroopSkill, index: number): void {
  const slot = row.getChild('comSlot');
  ComSlot.clear(slot);
  setSlotPages(slot, false);
  slot.getChild('txt_mask').text = index
    ? TemplateReader.getLanguageById(Text.OPENS_AT_STAR, CampData.inst.getTipsByIndex(index + 1))
    : TemplateReader.getLanguageById(NOT_LEARNED_TEXT);
  row.touchable = false;
}

function setSlotPages(slot: ReturnType<TroopSkill['getChild']>, held: boolean): void {
  slot.setPage('c_tpye', 3);
  slot.setPage('c_skilltips', 0);
  slot.setPage('c_name', held);
  slot.setPage('c_active', held ? 0 : 1);
  slot.getChild('ani_newskill').visible = false;
}
