import { GameDataConfig } from '../../../core/GameDataConfig';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import type { PointerInfo } from '../../../engine/Input';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

const VALUES = [
  ['force', 110243],
  ['inte', 110244],
  ['cmd', 110245],
] as const;
const LOCKED = 2;

/** Force, intelligence and command of a hero at a quality. The hero table has the values of his first quality. */
function valuesAt(heroId: number, quality: number): number[] {
  const row =
    TemplateReader.getTemplateById(TemplateReader.HERO_QUALITY, `${quality}${heroId}`) ??
    TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  return VALUES.map(([key]) => Number(row?.[key]) || 0);
}

/**
 * Lists force, intelligence and command of a hero at `quality` and at `next`. Without `next`, there is only one column.
 */
export function showQualityValues(list: UiList, heroId: number, quality: number, next?: number): void {
  const now = valuesAt(heroId, quality);
  const after = valuesAt(heroId, next ?? quality);
  list.itemRenderer = (index: number, row: UiOf<'Hero3/gain_row'>) => {
    row.setPage('c_icon', 0);
    row.setPage('c_bg', index % 2);
    row.setPage('c_max', next === undefined);
    row.getChild('text_name').text = TemplateReader.getLanguageById(VALUES[index][1]);
    row.getChild('text_prop').text = String(now[index]);
    row.getChild('text_prop_after').text = row.getChild('text_prop_max').text = String(after[index]);
  };
  list.numItems = VALUES.length;
}

/** Lists the combat skills of a hero at their current levels. A tap explains a skill. */
export function showQualitySkills(
  list: UiList,
  hero: HeroDataClass,
  skills: readonly number[],
  isComing = false,
): void {
  list.itemRenderer = (index: number, row: UiOf<'Hero3/quality_skill'>) => {
    const skill = skills[index];
    const level = hero.FSkLv[index] ?? 0;
    const slot = row.getChild('comSlot');
    ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_SKILL, itemID: skill, itemValue: level })?.setSkillUp(
      isComing,
    );
    slot.setPage('c_lv', 0);
    slot.setPage('c_tpye', 0);
    slot.setPage('c_active', level < 1 ? LOCKED : 0);
    slot.getChild('img_lv').visible = level > 0;
    slot.getChild('text_num').text = String(level);
    slot.getChild('txt_mask').text = level < 1 ? HeroData.getSkillMask(index, hero.id, 0) : '';
    row.offAll(list);
    row.onClick(list, (event: PointerInfo) => {
      event.stop();
      openPanel(PanelManageIdx.COMMON_HERO_SKILL_TIPS, {
        str: [GameDataConfig.COST_TYPE_SKILL, skill, level, level < 1 ? 1 : 0, index, hero.id].join(':'),
      });
    });
  };
  list.numItems = skills.length;
}
