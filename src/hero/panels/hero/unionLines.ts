import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { type TextId } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiProgressBar } from '../../../engine/ui/UiProgressBar';
import { unionRow } from '../../heroes/heroUnions';
import type { HeroUnionTrack } from '../../heroes/HeroDataClass';
import { press } from '../shared/press';
import { showSkill } from '../shared/skillCell';
import { skillRow } from '../shared/talents';
import { LAST_STEP, unionName } from '../shared/unions';

// Draws the union lines of a hero: upgrades with ten steps a level, of which some levels bring a skill.

const CHANCE_TEXT = 208016;
const EFFECT_TEXT = 208015;
const NO_SKILL_NAME = '–';
/** Pixels between the edge of a progress bar and its fill. */
const BAR_BORDER = 3;

/** Shows one of the four lines; they all have the same parts. */
export type LinePlace = UiOf<'Hero3/com_union.com_union1'>;
type FillBar = UiProgressBar<'Hero3/union_fill'>;

/**
 * Shows the level of a union line (an upgrade of the hero), the completed steps of the next level, and how its skill
 * works in battle.
 */
export function drawLine(line: HeroUnionTrack, place: LinePlace, isActive: boolean): void {
  const { type, lv: level, num: completedSteps } = line;
  const { chance, effect } = skillOdds(line);
  place.getChild('title').text = unionName(type);
  place.getChild('com_star').setPage('c_star', level);
  place.getChild('text_prop1').text = chance;
  place.getChild('text_prop2').text = effect;
  place.setPage('c_chosse', isActive);
  fillFromBottom(place.findChild(`bar_union${type}`) as FillBar, completedSteps);
}

/** Shows how many steps of a union line are complete. The bar fills from the bottom to the top. */
function fillFromBottom(bar: FillBar, completedSteps: number): void {
  bar.max = LAST_STEP;
  bar.value = completedSteps;
  const fill = bar.getChild('bar_v');
  fill.y = bar.height - fill.height - BAR_BORDER;
}

/** Texts with the chance and the effect that the skill of a union line has in battle; empty if there is no skill yet. */
function skillOdds(line: HeroUnionTrack): { chance: string; effect: string } {
  const skill = skillRow(unionRow(line)?.skill);
  if (!skill) return { chance: '', effect: '' };
  // "0,effect,0,0"
  const [, effect] = splitPlaces(skill.actParam);
  return { chance: percentText(CHANCE_TEXT, skill.judgeParam), effect: percentText(EFFECT_TEXT, effect) };
}

/** Text with a share as a percentage with one decimal. The tables have shares in ten-thousandths. */
function percentText(text: TextId, share: unknown): string {
  return TemplateReader.getLanguageById(text, Math.round(Number(share) / 10) / 10);
}

/** Shows the skill that a union line (an upgrade of the hero) has reached. A tap lists all skills of the line. */
export function drawSkill(line: HeroUnionTrack, row: UiOf<'Hero3/com_union.lst_skill_item'>, isActive: boolean): void {
  const skill = Number(unionRow(line)?.skill);
  const slot = row.getChild('com_skill');
  if (skill) showSkill(slot, skill, 0);
  slot.visible = !!skill;
  row.getChild('text_skill_name').text = skillRow(skill)?.name ?? NO_SKILL_NAME;
  row.getChild('com_star').setPage('c_star', line.lv);
  row.setPage('c_state', isActive);
  press(row, drawSkill, () => openPanel(PanelManageIdx.HERO_UNION_SKILL, { heroUnion: line }));
}
