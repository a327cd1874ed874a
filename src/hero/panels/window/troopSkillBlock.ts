import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader, type RowOf } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { TechLogic } from '../../../home/tech/TechLogic';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { press } from '../shared/press';
import { Look, SlotKind } from '../shared/skillCell';
import { explainSupport } from '../shared/support';
import { conditions, showCondition, showHeroToCome } from '../shared/troopConditions';
import { isAwakenedSkill, showGrade, SkillGrade } from '../shared/troopSkills';

// The skills of a troop type in the window of heroes and troops (`HeroUI_SkillCombine`). Below them stands the support
// of the troops or, if the player does not own them, what activates them.

type Block = UiOf<'Hero3/com_skillShow.Com_Property'>;
type SkillRow = UiOf<'Hero3/troop_skill'>;

const NOT_LEARNED_TEXT = 212027;
const ACADEMY_LEVEL_TEXT = 209027;
/** Value of `islock` for troop types that the player owns. */
const OWNED = 1;
/** Value of `itemType` for an activation cost that is a level of a technology. */
const TECHNOLOGY = 6;
/** Number of skills beside the normal attack. */
const TROOP_SKILLS = 4;
const MATCH_WITHOUT_HERO = 100;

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

/** Draws the normal attack and the skills of a troop type, and below them its support or what activates it. */
export function drawTroopSkills(block: Block, troop: ArmyClassData): void {
  const isOwned = troop.islock === OWNED;
  const normalAttack = isOwned ? troop.skills[0] : Number(troop.armyData.sk);
  showLearnedSkill(block.getChild('skill0'), normalAttack, SkillGrade.USUAL);
  const skills = block.getChild('lst_skill');
  skills.itemRenderer = (index: number, row: SkillRow) => {
    // Only troops that the player owns have learned skills.
    const skill = isOwned ? troop.skills[index + 1] : 0;
    if (skill) showLearnedSkill(row, skill, isAwakenedSkill(skill) ? SkillGrade.AWAKENED : SkillGrade.USUAL);
    else showEmptySlot(row, index);
  };
  skills.numItems = TROOP_SKILLS;
  press(block.getChild('btn_skill_show'), block, () =>
    openPanel(PanelManageIdx.COMMON_CAMP_REFRESHSKILL, { ID: troop.id }),
  );

  if (isOwned) showSupport(block, troop);
  else showActivation(block, troop);
  // Names a hero who would suit these troops but is not available in the game yet.
  showHeroToCome(block.getChild('btn_infohelp'), conditions(troop));
}

/** Shows a skill that the troops have. A tap explains it. */
function showLearnedSkill(row: SkillRow, skill: number, grade: SkillGrade): void {
  const slot = row.getChild('comSlot');
  const str = `${ComSlot.A_SKILLS}:${skill}:1`;
  ComSlot.setComSlot(slot, str, false).setOnClick(false);
  setSlotPages(slot, { hasSkill: true });
  showGrade(slot.getChild('text_quality'), CampData.inst.getColorByGrade(grade)!);
  row.touchable = true;
  press(row, row, () => openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str }));
}

/** Shows the star that opens a slot. The first slot is open from the beginning, but can be empty. */
function showEmptySlot(row: SkillRow, index: number): void {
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

function setSlotPages(slot: ReturnType<SkillRow['getChild']>, { hasSkill }: { hasSkill: boolean }): void {
  slot.setPage('c_tpye', SlotKind.TROOPS);
  slot.setPage('c_skilltips', false);
  slot.setPage('c_name', hasSkill);
  slot.setPage('c_active', hasSkill ? Look.learned : Look.empty);
  slot.getChild('ani_newskill').visible = false;
}

// Support of the troops that the player owns

/** Lists the supports (upgrades) of a troop type, each with its stars and the condition for the leading hero. */
function showSupport(block: Block, troop: ArmyClassData): void {
  const supportState = supportOf(troop);
  block.setPage('activeType', Activation.ALREADY_ACTIVE);
  block.setPage('c_open', supportState);
  block.getChild('text_title5').text = TemplateReader.getLanguageById(Text.SKILL_OPENS_AT_STAR, CampData.JCStar);
  const list = block.getChild('lis_addition');
  list.itemRenderer = (index: number, row: UiOf<'Hero3/troop_addition'>) => {
    const supportNumber = index + 1;
    const lastActivatedStep = troop.talentSite[supportNumber];
    const supportStars = CampData.inst.getRealStar(lastActivatedStep);
    showCondition(row, troop, index, supportStars);
    press(row, block, () => {
      const leader = troop.ithero ? TemplateReader.getTemplateById(TemplateReader.HERO, troop.ithero) : undefined;
      // How well the hero who leads the troops suits them, in percent.
      const heroMatch = leader ? CampData.inst.getPipei(troop.armyData, leader) : MATCH_WITHOUT_HERO;
      explainSupport(troop, supportNumber, { star: supportStars, heroMatch });
    });
  };
  list.numItems = supportState === Support.HIDDEN ? 0 : conditions(troop).length;
}

/** Whether the troops can have support: the player's level must unlock it, then a star of the troops. */
function supportOf(troop: ArmyClassData): Support {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP_SUP)) return Support.HIDDEN;
  return troop.star >= CampData.JCStar ? Support.OPEN : Support.NEEDS_STAR;
}

// Activation of troops that the player does not own

/** Shows what activates a troop type: items, a technology, or either of them. */
function showActivation(block: Block, troop: ArmyClassData): void {
  const costs = CampData.inst.beActived(troop.armyData);
  const items = costs.filter(({ itemType }) => itemType === ComSlot.ITEM);
  // A technology is always the first of the costs.
  const [firstCost] = costs;
  const technologyStep =
    firstCost?.itemType === TECHNOLOGY
      ? TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, firstCost.itemId)
      : undefined;
  if (technologyStep) {
    block.setPage('activeType', items.length ? Activation.ITEMS_AND_TECHNOLOGY : Activation.TECHNOLOGY);
    showTechnology(block, technologyStep);
  } else block.setPage('activeType', Activation.ITEMS);

  // Each item has the owned and the needed number. A tap shows where to get more.
  const list = block.getChild('lst_item');
  list.itemRenderer = (index: number, row: UiOf<'Hero3/com_skillShow.Com_Property.lst_item_item'>) => {
    const { itemId, itemNum } = items[index];
    ComSlot.createEx(row.getChild('com_slot'), { itemID: itemId });
    row.getChild('text_num').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.getResValue(itemId), itemNum);
    press(row, block, () => openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: itemId }));
  };
  list.numItems = items.length;
}

/** Shows the technology that activates the troops, and the academy level that it needs. */
function showTechnology(block: Block, step: RowOf<typeof TemplateReader.TECH_PROGRESS>): void {
  const { parent: technologyId } = step;
  const technology = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, technologyId);
  const treeRoot = TechLogic.getRoodID(technologyId);
  block.getChild('lod_icon').url = technology ? ResConfig.getTechTreeIconUrl(technology.id) : '';
  // "kind:building:level". A step without a condition has that of its technology tree.
  const condition = step.unlock || TemplateReader.getTemplateById(TemplateReader.TECH_TREE, treeRoot)?.prebuilding;
  block.getChild('text_techtitle2').text = condition
    ? TemplateReader.getLanguageById(ACADEMY_LEVEL_TEXT, condition.split(':')[2])
    : '';
  press(block.getChild('btn_tech'), block, () =>
    openPanel(PanelManageIdx.TECH_DLG, { techID: treeRoot, uplevelTechID: technologyId }),
  );
}
