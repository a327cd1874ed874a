import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { keepRows } from '../core/keepRows';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Page } from '../ui/framework/Page';
import { LegionData } from './LegionData';
import { LegionSkillData } from './LegionSkillData';
import { type SkillCard, canRise, skillOf, updateSkillIconCom } from './skillCard';

/**
 * The legion's skills, which strengthen the heroes of all members. Members donate to a skill, which raises its level.
 * Skills open with the legion's level; the list also shows those that open next. Officers can lock a skill against
 * donations.
 *
 * A tap on a skill opens `LegionSkillLevelup`, where members donate.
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

  private draw(index: number, item: SkillCard): void {
    const skill = this.skills[index];
    item.data = skill.m_nID;
    item.name = `skill_${skill.m_nID}`;
    updateSkillIconCom(item, skill);
    item.setPage('c_dot', LegionData.isSkillShowRedDot(skill.m_nID));
  }
}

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
