import { ResConfig } from '../../../core/ResConfig';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { ComFunConfig } from '../../../core/ComFunConfig';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { CampData } from '../../troops/CampData';
import { refreshProps } from '../../heroes/attributeSums';
import { HeroData } from '../../heroes/HeroData';
import { attributeValue } from '../detail/attributeList';
import { fitTo } from '../detail/fitTo';
import { Look, SlotKind } from '../shared/skillCell';
import { FOR_HERO } from '../shared/support';
import { conditionText, isForAnyHero } from '../shared/troopConditions';
import { showGrade, showTroopSkill, SkillGrade } from '../shared/troopSkills';
import type { CampShareUIDetailInfo } from './playerDetails';

const SKILL_SLOTS = 5;
/**
 * For each refined value of a troop type: child, title, column of the highest value, field of the current value.
 * `getQulity` expects this order.
 */
const APTITUDES = [
  ['com_atk', Text.ATTACK, 'patk', 'patk'],
  ['com_def', Text.DEFENCE, 'pdef', 'pdef'],
  ['com_hp', Text.HEALTH, 'pmaxhp', 'php'],
  ['com_hit', Text.ACCURACY, 'phit', 'phit'],
  ['com_crit', Text.CRITICAL, 'pcrit', 'pcrit'],
] as const;

/**
 * Level, skills and attributes of another player's troop type. Its aptitudes are random values that the player can
 * improve by refinement. Its four supports are upgrades of the troops, each with its own stars. They also help the hero
 * who leads the troops.
 */
export class CampDetailsProp extends Page<'Hero3/com_CampInfoPopup'> {
  constructor() {
    super('Hero3/com_CampInfoPopup');
  }

  /** Shows the troop type `record.resp`. Returns true, because there is always something to show. */
  show(record: CampShareUIDetailInfo): boolean {
    const troop = record.resp!;
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troop.soldierId)!;
    const { view } = this;
    view.getChild('text_name').text = row.name;
    view.getChild('text_name').color = ResConfig.getTxtQulityColor(row.quality + 1);
    view.getChild('lod_job').url = HeroData.HERO_JOB[row.job - 1];
    view.getChild('com_star').setPage('c_star', troop.star);
    ComFunConfig.getzZICON(view.getChild('lod_grade'), row.quality);
    view.getChild('text_lv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(troop.lv);

    // The values that the player can refine, each with its grade and a bar up to its highest value.
    APTITUDES.forEach(([name, title, highestColumn, valueField], index) => {
      const value = troop[valueField];
      const line = view.getChild(name);
      line.getChild('text_propname').text = TemplateReader.getLanguageById(title);
      line.getChild('bar_zizhi').max = row[highestColumn] || 1;
      line.getChild('bar_zizhi').value = value;
      showGrade(line.getChild('text_propty'), CampData.inst.getQulity(value, row, index));
    });

    this.showSkills(troop.skills);
    this.showSupports(row.addition, CampData.inst.getTalentStar(troop.armyStunt));
    this.showAttributes(attributesOf(record));
    return true;
  }

  /** Shows the learned skills. Slots without a skill show the star at which they open. */
  private showSkills(skills: readonly number[]): void {
    const list = this.view.getChild('lst_skill');
    list.itemRenderer = (index: number, slot: UiOf<'Common/skill_slot'>) => {
      slot.offAll(this);
      const skill = skills[index];
      if (!skill) {
        showLockedSlot(slot, CampData.inst.getTipsByIndex(index));
        return;
      }
      showTroopSkill(slot, skill);
      // The first skill of a troop type shows the usual grade even if it is awakened.
      if (index === 0) showGrade(slot.getChild('text_quality'), CampData.inst.getColorByGrade(SkillGrade.USUAL)!);
      slot.onClick(this, () => ComSlot.ShowItemInfo(ComSlot.A_SKILLS, skill, 1));
    };
    list.numItems = SKILL_SLOTS;
  }

  /**
   * Shows the four supports (upgrades) of a troop type, each with its stars and the heroes who suit it. `conditions`
   * describes these heroes: "kind:value:percent,…". `reachedSteps` has the step that each support has reached, by its
   * number from 1.
   */
  private showSupports(conditions: string, reachedSteps: readonly number[]): void {
    const heroConditions = splitList(conditions).map((entry) => entry.split(':'));
    const list = this.view.getChild('lst_addition');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/troop_addition'>) => {
      const condition = heroConditions[index];
      const supportNumber = index + 1;
      item.setPage('c_icon', index);
      item.setPage('c_type', isForAnyHero(condition));
      item.getChild('text_quest').text = conditionText(condition);
      (item.getChild('star') as UiComponent).setPage('c_star', starsOfSupport(reachedSteps[supportNumber]));
    };
    list.numItems = heroConditions.length;
  }

  /** Lists the attributes that are not 0. The page ends below them. */
  private showAttributes(values: Readonly<Record<string, number>>): void {
    const shownAttributes = HeroData.getNewProp().filter(([key]) => values[key]);
    const list = this.view.getChild('lst_prop');
    list.itemRenderer = (index: number, line: UiOf<'Hero3/detail_prop'>) => {
      const [key, language] = shownAttributes[index];
      line.getChild('text_name').text = TemplateReader.getLanguageById(language);
      line.getChild('text_prop').text = attributeValue(key, values[key]);
    };
    list.numItems = shownAttributes.length;
    list.resizeToFit();
    fitTo(this, list);
  }
}

/**
 * Attributes of another player's troop type by their names. Some servers send them by name, others as lists of values
 * whose names are in `PropKey` and `InterPropKey`.
 */
function attributesOf({ resp, PropKey, InterPropKey }: CampShareUIDetailInfo): Record<string, number> {
  const { prop, propS, propvalue, propsvalue } = resp!;
  const troop: { attributes: Record<string, number> } = { attributes: {} };
  const sentByName = { ...(PropKey && prop), ...(InterPropKey && propS) };
  refreshProps(Object.keys(sentByName), Object.values(sentByName), troop);
  refreshProps(PropKey ?? [], propvalue, troop);
  refreshProps(InterPropKey ?? [], propsvalue, troop);
  return troop.attributes;
}

/**
 * Number of stars of a support whose last activated step is `stepId`. A star is complete with the step that strengthens
 * the hero.
 */
function starsOfSupport(stepId: number): number {
  const step = TemplateReader.getTemplateById(TemplateReader.ARMY_ADDITION, stepId);
  if (!step) return 0;
  const isStarComplete = step.type === FOR_HERO;
  return isStarComplete ? step.star + 1 : step.star;
}

/** Shows a slot that opens when the troop type reaches `star`. */
function showLockedSlot(slot: UiOf<'Common/skill_slot'>, star: number): void {
  ComSlot.clear(slot);
  slot.setPage('c_tpye', SlotKind.TROOPS);
  slot.setPage('c_name', false);
  slot.setPage('c_active', Look.empty);
  slot.getChild('text_quality').text = '';
  slot.getChild('txt_mask').text = TemplateReader.getLanguageById2(Text.OPENS_AT_STAR, star);
}
