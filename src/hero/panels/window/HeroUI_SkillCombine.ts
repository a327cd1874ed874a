import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { splitList } from '../../../core/splitList';
import { TemplateReader, type RowOf } from '../../../core/TemplateReader';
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
import { SkillKind } from '../../heroes/skillOpenings';
import { SkillList } from '../../heroes/rules';
import { SkillOf } from '../detail/skillRecords';
import { awakeningStage } from '../shared/awakening';
import { fateOf } from '../shared/fates';
import { press } from '../shared/press';
import { lenderOf, Look, showSkill, showSkillOf, LevelBadge, SlotKind } from '../shared/skillCell';
import { explainSupport } from '../shared/support';
import { conditions, showCondition, showHeroToCome } from '../shared/troopConditions';
import { isAwakenedSkill, showGrade, SkillGrade } from '../shared/troopSkills';
import type { MissingHero } from './unitList';

type Hero = HeroDataClass | MissingHero;
type Row<N extends 'lst_skill2' | 'lst_skill3' | 'Com_Property.lst_item'> = UiOf<`Hero3/com_skillShow.${N}_item`>;
type TroopSkill = UiOf<'Hero3/troop_skill'>;

const TROOPS = 1;
/** Value of `islock` for troop types that the player owns. */
const OWNED = 1;
/** Value of `itemType` for an activation cost that is a level of a technology. */
const TECHNOLOGY = 6;
const TROOP_SKILLS = 4;
const MATCH_WITHOUT_HERO = 100;

/** Pages of the controller "c_status". */
enum Status {
  OWNED_HERO,
  TROOPS,
  MISSING_HERO,
}

/** Pages of the controller "c_uselv": which blocks a hero whom the player does not own has below his skills. */
enum ExtraBlocks {
  NONE,
  FATES,
  FATES_AND_TALENT,
  TALENT,
}

/** Pages of the controller "activeType": what activates a troop type. */
enum Activation {
  ITEMS,
  ITEMS_AND_TECHNOLOGY,
  ALREADY_ACTIVE,
  TECHNOLOGY,
}

/** Pages of the controller "c_open". */
enum Support {
  HIDDEN,
  OPEN,
  NEEDS_STAR,
}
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

  /**
   * Shows the combat skills. For a hero whom the player does not own, also shows what his bonds and talents would give.
   */
  private showHero(hero: Hero): void {
    const { view } = this;
    const isOwned = !!HeroData.getHeroAttributes(hero.id);
    this.hero = hero;
    this.skills = HeroData.getHeroAllSkill(hero.id, hero.potential)[SkillList.BATTLE];
    const fates = splitList(hero.heroYuan).filter((fate) => fateSkill(fate) > 0);
    view.setPage('c_status', isOwned ? Status.OWNED_HERO : Status.MISSING_HERO);
    // Shows the blocks for bonds and talents only if the player has unlocked these.
    view.setPage('c_uselv', extraBlocks(fates));
    view.getChild('lst_skill').numItems = this.skills.length;
    if (isOwned) return;
    this.showAwakening(0);
    this.showFates(hero, fates);
    this.showTalent(hero);
  }

  /** Shows the skill that each bond gives at its highest level. */
  private showFates(hero: Hero, fates: readonly string[]): void {
    const list = this.view.getChild('lst_skill2');
    list.itemRenderer = (index: number, row: Row<'lst_skill2'>) => {
      const fateID = Number(fates[index]);
      row.setPage('c_active', true);
      showSkill(row.getChild('comSlot'), fateSkill(fates[index]), 0, Look.notOwned);
      press(row, this, () => openPanel(PanelManageIdx.HERO_FATE_DETAIL, { fateID, heroId: hero.id }));
    };
    list.numItems = fates.length;
  }

  /** Shows the skill that the hero gets with his last talent. */
  private showTalent(hero: Hero): void {
    const talentSkill = HeroData.getTalent(hero.talentSkill).at(-1);
    const list = this.view.getChild('lst_skill3');
    list.itemRenderer = (_: number, row: Row<'lst_skill3'>) => {
      showSkill(row.getChild('comSlot'), talentSkill!, 0, Look.notOwned);
      press(row, this, () => openPanel(PanelManageIdx.HERO_TALENT_SKILL_PRE, { heroID: hero.id }));
    };
    list.numItems = talentSkill ? 1 : 0;
  }

  private levelOf(index: number): number {
    return this.hero && 'FSkLv' in this.hero ? this.hero.FSkLv[index] : 0;
  }

  /** Draws a combat skill. A tap explains it. */
  private drawSkill(index: number, cell: UiOf<'Hero3/skill_cell'>): void {
    const hero = this.hero!;
    const skill = this.skills[index];
    const level = this.levelOf(index);
    const isOwned = 'uid' in hero && hero.uid > 0;
    const look = lookOf(isOwned, level);
    // If the hero has got the skill by exchange, shows the portrait of its owner.
    showSkillOf(cell, lenderOf(hero.id, skill), skill, level, look);
    const slot = cell.getChild('comSlot');
    const isHighestLevel = level >= HeroData.HeroSkillLv;
    slot.setPage('c_tips', isHighestLevel);
    slot.setPage('c_name', true);
    slot.setPage('c_lv', LevelBadge.HIDDEN);
    slot.getChild('txt_mask').text =
      look === Look.locked ? HeroData.getSkillMask(index, hero.id, SkillKind.BATTLE) : '';
    press(cell, this, () => {
      if (!isOwned) this.showAwakening(index);
      explainSkill(hero, { skill, index, level, look });
    });
  }

  /**
   * Shows the stage at which the skill at `index` awakens, for a hero whom the player does not own. -1 hides the text.
   */
  private showAwakening(index: number): void {
    const stageText = this.view.getChild('text_tips');
    const previewButton = this.view.getChild('btn_tips');
    stageText.visible = previewButton.visible = index >= 0;
    if (index < 0) return;
    stageText.text = awakeningStage(index);
    press(previewButton, this, () =>
      openPanel(PanelManageIdx.HERO_UP_SKILL, {
        idx: index,
        skillID: this.skills[index],
        skillLv: 1,
        heroID: this.hero!.id,
      }),
    );
  }

  // Skills and activation of a troop type

  /** Shows the normal attack and the skills of a troop type, and below them its support or what activates it. */
  private showTroops(troop: ArmyClassData): void {
    const part = this.view.getChild('Com_Property');
    this.view.setPage('c_status', Status.TROOPS);
    const isOwned = troop.islock === OWNED;
    this.showTroopSkills(troop, isOwned);
    press(part.getChild('btn_skill_show'), this, () =>
      openPanel(PanelManageIdx.COMMON_CAMP_REFRESHSKILL, { ID: troop.id }),
    );
    if (isOwned) this.showSupport(troop);
    else this.showActivation(troop);
    // Names a hero who would suit these troops but is not available in the game yet.
    showHeroToCome(part.getChild('btn_infohelp'), conditions(troop));
  }

  /** Shows the normal attack and, for troops that the player owns, the skills that they have learned. */
  private showTroopSkills(troop: ArmyClassData, isOwned: boolean): void {
    const part = this.view.getChild('Com_Property');
    const normalAttack = isOwned ? troop.skills[0] : Number(troop.armyData.sk);
    showLearnedSkill(part.getChild('skill0'), normalAttack, SkillGrade.USUAL);
    const skills = part.getChild('lst_skill');
    skills.itemRenderer = (index: number, row: TroopSkill) => {
      const skill = isOwned ? troop.skills[index + 1] : 0;
      if (skill) showLearnedSkill(row, skill, isAwakenedSkill(skill) ? SkillGrade.AWAKENED : SkillGrade.USUAL);
      else showEmptySlot(row, index);
    };
    skills.numItems = TROOP_SKILLS;
  }

  /** Lists the supports (upgrades) of an owned troop type, each with its stars and the condition for the leading hero. */
  private showSupport(troop: ArmyClassData): void {
    const part = this.view.getChild('Com_Property');
    const supportState = supportOf(troop);
    part.setPage('activeType', Activation.ALREADY_ACTIVE);
    part.setPage('c_open', supportState);
    part.getChild('text_title5').text = TemplateReader.getLanguageById(Text.SKILL_OPENS_AT_STAR, CampData.JCStar);
    const list = part.getChild('lis_addition');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/troop_addition'>) => {
      const supportNumber = index + 1;
      const lastActivatedStep = troop.talentSite[supportNumber];
      const supportStars = CampData.inst.getRealStar(lastActivatedStep);
      showCondition(row, troop, index, supportStars);
      press(row, this, () => {
        const leader = troop.ithero ? TemplateReader.getTemplateById(TemplateReader.HERO, troop.ithero) : undefined;
        // How well the hero who leads the troops suits them, in percent.
        const heroMatch = leader ? CampData.inst.getPipei(troop.armyData, leader) : MATCH_WITHOUT_HERO;
        explainSupport(troop, supportNumber, { star: supportStars, heroMatch });
      });
    };
    list.numItems = supportState === Support.HIDDEN ? 0 : conditions(troop).length;
  }

  /** Shows what activates a troop type that the player does not own: items, a technology, or either of them. */
  private showActivation(troop: ArmyClassData): void {
    const part = this.view.getChild('Com_Property');
    const costs = CampData.inst.beActived(troop.armyData);
    const items = costs.filter(({ itemType }) => itemType === ComSlot.ITEM);
    // A technology is always the first of the costs.
    const [firstCost] = costs;
    const technologyStep =
      firstCost?.itemType === TECHNOLOGY
        ? TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, firstCost.itemId)
        : undefined;
    if (technologyStep) {
      part.setPage('activeType', items.length ? Activation.ITEMS_AND_TECHNOLOGY : Activation.TECHNOLOGY);
      this.showTechnology(technologyStep);
    } else part.setPage('activeType', Activation.ITEMS);

    // Each item has the owned and the needed number. A tap shows where to get more.
    const list = part.getChild('lst_item');
    list.itemRenderer = (index: number, row: Row<'Com_Property.lst_item'>) => {
      const { itemId, itemNum } = items[index];
      ComSlot.createEx(row.getChild('com_slot'), { itemID: itemId });
      row.getChild('text_num').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.getResValue(itemId), itemNum);
      press(row, this, () => openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: itemId }));
    };
    list.numItems = items.length;
  }

  /** Shows the technology that activates the troops, and the academy level that it needs. */
  private showTechnology(step: RowOf<typeof TemplateReader.TECH_PROGRESS>): void {
    const part = this.view.getChild('Com_Property');
    const { parent: technologyId } = step;
    const technology = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, technologyId);
    const treeRoot = TechLogic.getRoodID(technologyId);
    part.getChild('lod_icon').url = technology ? ResConfig.getTechTreeIconUrl(technology.id) : '';
    // "kind:building:level". A step without a condition has that of its technology tree.
    const condition = step.unlock || TemplateReader.getTemplateById(TemplateReader.TECH_TREE, treeRoot)?.prebuilding;
    part.getChild('text_techtitle2').text = condition
      ? TemplateReader.getLanguageById(ACADEMY_LEVEL_TEXT, condition.split(':')[2])
      : '';
    press(part.getChild('btn_tech'), this, () =>
      openPanel(PanelManageIdx.TECH_DLG, { techID: treeRoot, uplevelTechID: technologyId }),
    );
  }
}

function lookOf(isOwned: boolean, level: number): Look {
  if (!isOwned) return Look.notOwned;
  return level < 1 ? Look.locked : Look.learned;
}

/** Opens the window that describes a hero's skill: at its present level or, if the player lacks the hero, at level 1. */
function explainSkill(
  hero: Hero,
  { skill, index, level, look }: { skill: number; index: number; level: number; look: Look },
): void {
  const isOwned = look !== Look.notOwned;
  const isLocked = look !== Look.learned;
  // "kind:skill:level:locked:place:hero"
  const str = [ComSlot.SKILL, skill, isOwned ? level : 1, Number(isLocked), index, hero.id].join(':');
  const type = isOwned ? SkillOf.OWNED_HERO : SkillOf.OFFERED_HERO;
  openPanel(PanelManageIdx.COMMON_HERO_SKILL_TIPS, { str, type });
}

/** Whether the troops can have support: the player's level must unlock it, then a star of the troops. */
function supportOf(troop: ArmyClassData): Support {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP_SUP)) return Support.HIDDEN;
  return troop.star >= CampData.JCStar ? Support.OPEN : Support.NEEDS_STAR;
}

/** The blocks for bonds and talents appear when the player has unlocked these. Bonds also need a skill to show. */
function extraBlocks(fates: readonly string[]): ExtraBlocks {
  const hasFateSkills = fates.some((id) => lastSkill(id) > 0);
  if (FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_TALENT))
    return hasFateSkills ? ExtraBlocks.FATES_AND_TALENT : ExtraBlocks.TALENT;
  const areFatesOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_ENTANGLEMENT);
  return areFatesOpen && hasFateSkills ? ExtraBlocks.FATES : ExtraBlocks.NONE;
}

/** Number of digits in the ids of common bonds. */
const COMMON_FATE_DIGITS = 5;
const COMMON_FATE_SKILLS = 100;

/**
 * Id of the skill that a bond gives at its highest level; 0 for none. The table rows of common bonds lack this skill:
 * its id is `COMMON_FATE_SKILLS` plus the last digit of the bond's id.
 */
function fateSkill(fate: string): number {
  const isCommon = fate.length === COMMON_FATE_DIGITS;
  return lastSkill(fate) || (isCommon ? COMMON_FATE_SKILLS + (Number(fate) % 10) : 0);
}

/** The last skill in a bond's table row; 0 for none. */
function lastSkill(fate: string): number {
  return fateOf(fate)?.skills.at(-1) ?? 0;
}

/** Shows a skill that the troops have. A tap explains it. */
function showLearnedSkill(row: TroopSkill, skill: number, grade: SkillGrade): void {
  const slot = row.getChild('comSlot');
  const str = `${ComSlot.A_SKILLS}:${skill}:1`;
  ComSlot.setComSlot(slot, str, false).setOnClick(false);
  setSlotPages(slot, { hasSkill: true });
  showGrade(slot.getChild('text_quality'), CampData.inst.getColorByGrade(grade)!);
  row.touchable = true;
  press(row, row, () => openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str }));
}

/** Shows the star that opens a slot. The first slot is open from the beginning, but can be empty. */
function showEmptySlot(row: TroopSkill, index: number): void {
  const slot = row.getChild('comSlot');
  const slotNumber = index + 1;
  ComSlot.clear(slot);
  setSlotPages(slot, { hasSkill: false });
  slot.getChild('txt_mask').text =
    slotNumber === 1
      ? TemplateReader.getLanguageById(NOT_LEARNED_TEXT)
      : TemplateReader.getLanguageById(Text.OPENS_AT_STAR, CampData.inst.getTipsByIndex(slotNumber));
  row.touchable = false;
}

function setSlotPages(slot: ReturnType<TroopSkill['getChild']>, { hasSkill }: { hasSkill: boolean }): void {
  slot.setPage('c_tpye', SlotKind.TROOPS);
  slot.setPage('c_skilltips', false);
  slot.setPage('c_name', hasSkill);
  slot.setPage('c_active', hasSkill ? Look.learned : Look.empty);
  slot.getChild('ani_newskill').visible = false;
}
