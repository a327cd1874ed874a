import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { isRepeatedTap } from '../core/isRepeatedTap';
import { keepRows } from '../core/keepRows';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { Page } from '../ui/framework/Page';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { LegionSkillData } from './LegionSkillData';

const NOT_NOW_TEXT = 601237;

/** Pages of the controller `status`. */
export enum SkillStatus {
  OPEN,
  /** The skill has reached its highest level. */
  HIGHEST = 2,
  /** The legion's level has not unlocked the skill yet. */
  CLOSED,
}

type Card = UiOf<'Legion/skill_card'>;

/**
 * The legion's skills, which strengthen the heroes of all members. Members donate to a skill, which raises its level.
 * Skills open with the legion's level; the list also shows those that open next. Officers can lock a skill against
 * donations.
 *
 * A tap on a skill opens `LegionSkillLevelup`, where members donate. That window draws its skill with
 * `updateSkillIconCom` too.
 */
export class LegionSkill extends Page<'Legion/LegionSkill'> {
  private skills: LegionSkillData[] = [];

  constructor() {
    super('Legion/LegionSkill');
    const list = this.view.getChild('list_content');
    list.setRenderer(this, this.draw);
    list.on('clickitem', this, (item: { data: number }) =>
      openPanel(PanelManageIdx.LEGION_SKILL_LEVELUP, { skillID: item.data }),
    );
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.skills = [];
    this.update();
    GameEventManager.on(GameEventType.LEGION_SKILL_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, this.update);
    return true;
  }

  update(): void {
    this.skills = keepRows(this.skills, listedSkills(), ({ m_nID }) => m_nID);
    this.view.getChild('list_content').numItems = this.skills.length;
  }

  private draw(index: number, item: Card): void {
    const skill = this.skills[index];
    item.data = skill.m_nID;
    item.name = `skill_${skill.m_nID}`;
    LegionSkill.updateSkillIconCom(item, skill);
    item.setPage('c_dot', LegionData.isSkillShowRedDot(skill.m_nID));
  }

  /** Draws a skill with its level and its lock. */
  static updateSkillIconCom(card: Card, skill: LegionSkillData): void {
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
}

/** Whether the skill has a next level. */
const canRise = ({ m_nID, m_nLevel }: LegionSkillData) => !!TemplateReader.getLegionLevelById(m_nID, m_nLevel + 1);

export function statusOf(skill: LegionSkillData): SkillStatus {
  if (!LegionData.isOpenSkill(skill.m_nID)) return SkillStatus.CLOSED;
  return canRise(skill) ? SkillStatus.OPEN : SkillStatus.HIGHEST;
}

/** The skill as the legion has it, or in its initial state. */
export const skillOf = (id: number): LegionSkillData =>
  LegionData.inst.getSkillData(id) ?? new LegionSkillData({ skillId: id, skillLv: 1, skillState: 0, skillExp: 0 });

/** The legion's skills, followed by those that will be unlocked at the next level with new skills. */
function listedSkills(): LegionSkillData[] {
  const { inst } = LegionData;
  const rows = TemplateReader.getTemplateArray(TemplateReader.FACTION_SKILL);
  const levelOfNextSkills = rows.find(({ factionlv }) => factionlv > inst.legionLevel)?.factionlv;
  const nextSkills = rows
    .filter(({ id, factionlv }) => factionlv === levelOfNextSkills && !LegionData.isOpenSkill(id))
    .map(({ id }) => skillOf(id));
  return [...inst.m_aryLegionSkill, ...nextSkills].sort(bySkill);
}

/** Compares two skills for the list. The first of these rules in which they differ decides. */
function bySkill(a: LegionSkillData, b: LegionSkillData): number {
  const isOwned = ({ m_nID }: LegionSkillData) => LegionData.isOpenSkill(m_nID);
  // Officers can lock a skill against donations.
  const isOpenToDonations = ({ m_nState }: LegionSkillData) => m_nState === 1;
  const isOnlyForSeasons = ({ m_temSkill }: LegionSkillData) => !!m_temSkill?.scope;
  const trueFirst = (test: (skill: LegionSkillData) => boolean) => Number(test(b)) - Number(test(a));
  return (
    trueFirst(isOwned) ||
    trueFirst(canRise) ||
    trueFirst(isOpenToDonations) ||
    trueFirst(isOnlyForSeasons) ||
    (a.m_temSkill?.sort ?? 0) - (b.m_temSkill?.sort ?? 0) ||
    a.m_nID - b.m_nID
  );
}

/** Locks a skill against donations or unlocks it, if the player's post allows it. */
function toggleLock({ m_nID: id, m_nState }: LegionSkillData): void {
  const isLocked = !m_nState;
  if (!LegionData.inst.factionJudge('lockskill')) prompt(Text.SKILL_LOCKED);
  else if (!LegionData.isAllowLock(id)) prompt(NOT_NOW_TEXT);
  else if (!isRepeatedTap()) LegionLogic.sendSetSkillState({ id, state: isLocked ? 1 : 0 });
}
