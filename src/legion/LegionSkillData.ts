import { TemplateReader } from '../core/TemplateReader';

interface Skill {
  skillId: number;
  skillLv: number;
  skillState: number;
  skillExp: number;
}

/** A legion skill that all members raise by donations. */
export class LegionSkillData {
  m_nID: number;
  m_nLevel: number;
  /** 0 while the skill is locked against donations. */
  m_nState: number;
  m_nExp: number;
  /** Log of the donations, the latest first. */
  m_aryLog: string[] = [];
  readonly m_temSkill;

  constructor(info: Skill) {
    this.m_nID = info.skillId;
    this.m_nLevel = info.skillLv;
    this.m_nState = info.skillState;
    this.m_nExp = info.skillExp;
    this.m_temSkill = TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL, info.skillId);
  }

  /** Takes over the new state of the skill. `logs` contains only new donations, the latest last. */
  update(info: Skill & { logs: readonly string[] }): void {
    this.m_nLevel = info.skillLv;
    this.m_nState = info.skillState;
    this.m_nExp = info.skillExp;
    for (const line of info.logs) this.m_aryLog.unshift(line);
  }
}
