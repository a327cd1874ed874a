import { isRepeatedTap } from '../core/isRepeatedTap';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { LegionSkillData } from './LegionSkillData';

// A skill of the legion as the list and its own window show it: its level, whether it can rise, and its lock against
// donations.

const NOT_NOW_TEXT = 601237;

/** Pages of the controller `status`. */
export enum SkillStatus {
  OPEN,
  /** The skill has reached its highest level. */
  HIGHEST = 2,
  /** The legion's level has not unlocked the skill yet. */
  CLOSED,
}

export type SkillCard = UiOf<'Legion/skill_card'>;

/** Draws a skill with its level and its lock. */
export function updateSkillIconCom(card: SkillCard, skill: LegionSkillData): void {
  const row = skill.m_temSkill;
  card.setPage('status', statusOf(skill));
  card.setPage('c_type', row?.tag ?? 0);
  card.getChild('text_show').text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEGION_LEVEL, row?.factionlv);
  card.getChild('lod_icon').url = ResConfig.getLegionSkillIcon(row?.icon ?? '');
  card.getChild('text_name').text = row?.name ?? '';
  const level = card.getChild('com_star');
  level.setPage('c_star', skill.m_nLevel);
  level.getChild('title').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + skill.m_nLevel;

  // The button that locks the skill against donations.
  const lock = card.getChild('btn_lock');
  const isLocked = () => skill.m_nState === 0;
  lock.selected = isLocked();
  lock.offAll(card);
  lock.onClick(card, (event?: { stop?(): void }) => {
    // A click on the card would open the skill.
    event?.stop?.();
    toggleLock(skill);
    // The button keeps its old state until the server has confirmed the change.
    lock.selected = isLocked();
  });
}

/** Whether the skill has a next level. */
export const canRise = ({ m_nID, m_nLevel }: LegionSkillData) =>
  !!TemplateReader.getLegionLevelById(m_nID, m_nLevel + 1);

export function statusOf(skill: LegionSkillData): SkillStatus {
  if (!LegionData.isOpenSkill(skill.m_nID)) return SkillStatus.CLOSED;
  return canRise(skill) ? SkillStatus.OPEN : SkillStatus.HIGHEST;
}

/** The skill as the legion has it, or in its initial state. */
export const skillOf = (id: number): LegionSkillData =>
  LegionData.inst.getSkillData(id) ?? new LegionSkillData({ skillId: id, skillLv: 1, skillState: 0, skillExp: 0 });

/** Locks a skill against donations or unlocks it, if the player's post allows it. */
function toggleLock({ m_nID: id, m_nState }: LegionSkillData): void {
  const isLocked = !m_nState;
  if (!LegionData.inst.factionJudge('lockskill')) prompt(Text.SKILL_LOCKED);
  else if (!LegionData.isAllowLock(id)) prompt(NOT_NOW_TEXT);
  else if (!isRepeatedTap()) LegionLogic.sendSetSkillState({ id, state: isLocked ? 1 : 0 });
}
