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
import { FOR_HERO } from '../shared/support';
import { ANY_HERO, conditionText } from '../shared/troopConditions';
import { showGrade, showTroopSkill } from '../shared/troopSkills';
import type { CampShareUIDetailInfo } from './playerDetails';

const LOCKED = 1;
const SKILL_SLOTS = 5;
/** The first skill of a troop type always shows this grade. Other skills show a better one when they are awakened. */
const FIRST_GRADE = 3;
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

/** Level, skills and attributes of another player's troop type. */
export class CampDetailsProp extends Page<'Hero3/com_CampInfoPopup'> {
  constructor() {
    super('Hero3/com_CampInfoPopup');
  }

  show({ resp, PropKey, InterPropKey }: CampShareUIDetailInfo): void {
    const troop = resp!;
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troop.soldierId)!;
    const { view } = this;
    view.getChild('text_name').text = row.name;
    view.getChild('text_name').color = ResConfig.getTxtQulityColor(row.quality + 1);
    view.getChild('lod_job').url = HeroData.HERO_JOB[row.job - 1];
    view.getChild('com_star').setPage('c_star', troop.star);
    ComFunConfig.getzZICON(view.getChild('lod_grade'), row.quality);
    view.getChild('text_lv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(troop.lv);
    APTITUDES.forEach(([name, title, cap, value], index) => {
      const line = view.getChild(name);
      line.getChild('text_propname').text = TemplateReader.getLanguageById(title);
      line.getChild('bar_zizhi').max = row[cap] || 1;
      line.getChild('bar_zizhi').value = troop[value];
      showGrade(line.getChild('text_propty'), CampData.inst.getQulity(troop[value], row, index));
    });
    this.showSkills(troop.skills);
    this.showAdditions(row.addition, CampData.inst.getTalentStar(troop.armyStunt));
    // Some servers send attributes by name, others as separate lists of names and values.
    const shown: { attributes: Record<string, number> } = { attributes: {} };
    const named = { ...(PropKey && troop.prop), ...(InterPropKey && troop.propS) };
    refreshProps(Object.keys(named), Object.values(named), shown);
    refreshProps(PropKey ?? [], troop.propvalue, shown);
    refreshProps(InterPropKey ?? [], troop.propsvalue, shown);
    const values = shown.attributes;
    const shownAttributes = HeroData.getNewProp().filter(([key]) => values[key]);
    const list = view.getChild('lst_prop');
    list.itemRenderer = (index: number, line: UiOf<'Hero3/detail_prop'>) => {
      const [key, language] = shownAttributes[index];
      line.getChild('text_name').text = TemplateReader.getLanguageById(language);
      line.getChild('text_prop').text = attributeValue(key, values[key]);
    };
    list.numItems = shownAttributes.length;
    list.resizeToFit();
    fitTo(this, list);
  }

  private showSkills(skills: readonly number[]): void {
    const list = this.view.getChild('lst_skill');
    list.itemRenderer = (index: number, slot: UiOf<'Common/skill_slot'>) => {
      slot.offAll(this);
      if (skills[index]) {
        const entry = showTroopSkill(slot, skills[index]);
        if (!index) showGrade(slot.getChild('text_quality'), CampData.inst.getColorByGrade(FIRST_GRADE)!);
        slot.onClick(this, () => ComSlot.ShowItemInfo(...(entry.split(':').map(Number) as [number, number, number])));
      } else {
        ComSlot.clear(slot);
        slot.setPage('c_tpye', 3);
        slot.setPage('c_name', 0);
        slot.setPage('c_active', LOCKED);
        slot.getChild('text_quality').text = '';
        slot.getChild('txt_mask').text = TemplateReader.getLanguageById2(
          Text.OPENS_AT_STAR,
          CampData.inst.getTipsByIndex(index),
        );
      }
    };
    list.numItems = SKILL_SLOTS;
  }

  private showAdditions(text: string, sites: readonly number[]): void {
    const additions = splitList(text).map((entry) => entry.split(':'));
    const list = this.view.getChild('lst_addition');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/troop_addition'>) => {
      const site = TemplateReader.getTemplateById(TemplateReader.ARMY_ADDITION, sites[index + 1]);
      item.setPage('c_icon', index);
      item.setPage('c_type', additions[index][0] === ANY_HERO);
      item.getChild('text_quest').text = conditionText(additions[index]);
      (item.getChild('star') as UiComponent).setPage('c_star', site ? site.star + Number(site.type === FOR_HERO) : 0);
    };
    list.numItems = additions.length;
  }
}
