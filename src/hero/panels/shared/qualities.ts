import { GameDataConfig } from '../../../core/GameDataConfig';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { SkillKind } from '../../heroes/skillOpenings';
import { NO_ICON } from './gains';
import { press } from './press';
import { LevelBadge, SlotKind, Look } from './skillCell';

/** The values that depend on a hero's quality: column of the table, and id of the text with the name. */
const VALUES = [
  ['force', 110243],
  ['inte', 110244],
  ['cmd', 110245],
] as const;

/** Force, intelligence and command of a hero at a quality. The hero table has the values of his first quality. */
function valuesAt(heroId: number, quality: number): number[] {
  const row =
    TemplateReader.getTemplateById(TemplateReader.HERO_QUALITY, `${quality}${heroId}`) ??
    TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  return VALUES.map(([key]) => Number(row?.[key]) || 0);
}

/**
 * Lists force, intelligence and command of a hero at `quality` and at the next one, `nextQuality`. At the highest
 * quality, `nextQuality` is undefined and there is only one column.
 */
export function showQualityValues(list: UiList, heroId: number, quality: number, nextQuality?: number): void {
  const valuesNow = valuesAt(heroId, quality);
  const nextValues = valuesAt(heroId, nextQuality ?? quality);
  list.itemRenderer = (index: number, row: UiOf<'Hero3/gain_row'>) => {
    const [, nameText] = VALUES[index];
    row.setPage('c_icon', NO_ICON);
    row.setPage('c_bg', index % 2);
    row.setPage('c_max', nextQuality === undefined);
    row.getChild('text_name').text = TemplateReader.getLanguageById(nameText);
    row.getChild('text_prop').text = String(valuesNow[index]);
    row.getChild('text_prop_after').text = row.getChild('text_prop_max').text = String(nextValues[index]);
  };
  list.numItems = VALUES.length;
}

/**
 * Lists the combat skills that a hero has at a quality, with their current levels. A tap explains a skill.
 * `isNextQuality` marks them as improved.
 */
export function showQualitySkills(
  list: UiList,
  hero: HeroDataClass,
  skills: readonly number[],
  isNextQuality = false,
): void {
  const { COST_TYPE_SKILL } = GameDataConfig;
  list.itemRenderer = (index: number, row: UiOf<'Hero3/quality_skill'>) => {
    const skill = skills[index];
    const level = hero.FSkLv[index] ?? 0;
    const isLocked = level < 1;
    const slot = row.getChild('comSlot');
    ComSlot.createEx(slot, { type: COST_TYPE_SKILL, itemID: skill, itemValue: level })?.setSkillUp(isNextQuality);
    slot.setPage('c_lv', LevelBadge.SHOWN);
    slot.setPage('c_tpye', SlotKind.COMBAT);
    slot.setPage('c_active', isLocked ? Look.locked : Look.learned);
    slot.getChild('img_lv').visible = !isLocked;
    slot.getChild('text_num').text = String(level);
    slot.getChild('txt_mask').text = isLocked ? HeroData.getSkillMask(index, hero.id, SkillKind.BATTLE) : '';
    press(row, list, (event) => {
      event.stop();
      // "kind:skill:level:locked:place:hero"
      const str = [COST_TYPE_SKILL, skill, level, Number(isLocked), index, hero.id].join(':');
      openPanel(PanelManageIdx.COMMON_HERO_SKILL_TIPS, { str });
    });
  };
  list.numItems = skills.length;
}
