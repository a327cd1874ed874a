import { TemplateReader } from '../core/TemplateReader';

interface Skill {
  skillId: number;
  skillLv: number;
  skillState: number;
  skillExp: number;
}

/** A skill that the whole legion raises. */
export class LegionSkillData {
  m_nID: number;
  m_nLevel: number;
  /** 0 while nobody may give to it. */
  m_nState: number;
  m_nExp: number;
  /** Newest first. */
  m_aryLog: string[] = [];
  readonly m_temSkill;

  constructor(info: Skill) {
    this.m_nID = info.skillId;
    this.m_nLevel = info.skillLv;
    this.m_nState = info.skillState;
    this.m_nExp = info.skillExp;
    this.m_temSkill = TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL, info.skillId);
  }

  update(info: Skill & { logs: readonly string[] }): void {
    this.m_nLevel = info.skillLv;
    this.m_nState = info.skillState;
    this.m_nExp = info.skillExp;
    for (const line of info.logs) this.m_aryLog.unshift(line);
  }
}
