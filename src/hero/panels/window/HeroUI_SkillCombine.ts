import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { splitList } from '../../../core/splitList';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { SkillKind } from '../../heroes/skillOpenings';
import { SkillList } from '../../heroes/rules';
import { SkillOf } from '../detail/skillRecords';
import { awakeningStage } from '../shared/awakening';
import { fateOf } from '../shared/fates';
import { press } from '../shared/press';
import { lenderOf, Look, showSkill, showSkillOf, LevelBadge } from '../shared/skillCell';
import { drawTroopSkills } from './troopSkillBlock';
import type { MissingHero } from './unitList';

type Hero = HeroDataClass | MissingHero;
type Row<N extends 'lst_skill2' | 'lst_skill3'> = UiOf<`Hero3/com_skillShow.${N}_item`>;

/** Value of `kind` for a troop type. */
const TROOPS = 1;
/** Argument of `showAwakening`. */
const NO_SKILL = -1;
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

/**
 * The block with the skills of the shown hero or troop type. The window calls `setData` after each change. This class
 * draws the skills of heroes; `troopSkillBlock.ts` draws those of troops, in the part `Com_Property`.
 */
export class HeroUI_SkillCombine extends Page<'Hero3/com_skillShow'> {
  private hero: Hero | undefined;
  private skills: number[] = [];

  constructor() {
    super('Hero3/com_skillShow');
    this.view.getChild('lst_skill').setRenderer(this, this.drawSkill);
  }

  /** `kind` is 0 for a hero and 1 for a troop type. */
  setData(unit: Hero | ArmyClassData, kind = 0): void {
    const troopBlock = this.view.getChild('Com_Property');
    troopBlock.getChild('btn_infohelp').visible = false;
    this.showAwakening(NO_SKILL);
    if (kind !== TROOPS) {
      this.showHero(unit as Hero);
      return;
    }
    this.view.setPage('c_status', Status.TROOPS);
    drawTroopSkills(troopBlock, unit as ArmyClassData);
  }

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
   * Shows the stage at which the skill at `index` awakens, for a hero whom the player does not own. `NO_SKILL` hides
   * the text.
   */
  private showAwakening(index: number): void {
    const stageText = this.view.getChild('text_tips');
    const previewButton = this.view.getChild('btn_tips');
    stageText.visible = previewButton.visible = index !== NO_SKILL;
    if (index === NO_SKILL) return;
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
