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

export enum SkillStatus {
  OPEN,
  HIGHEST = 2,
  CLOSED,
}

type Card = UiOf<'Legion/skill_card'>;

/** The legion's skills, which strengthen the heroes of all members. */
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

  static updateSkillIconCom(card: Card, skill: LegionSkillData): void {
    const row = skill.m_temSkill;
    card.setPage('status', statusOf(skill));
    card.setPage('c_type', row?.tag ?? 0);
    card.getChild('text_show').text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEGION_LEVEL, row?.factionlv);
    card.getChild('lod_icon').url = ResConfig.getLegionSkillIcon(row?.icon ?? '');
    card.getChild('text_name').text = row?.name ?? '';
    card.getChild('com_star').setPage('c_star', skill.m_nLevel);
    card.getChild('com_star').getChild('title').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + skill.m_nLevel;
    const lock = card.getChild('btn_lock');
    lock.selected = skill.m_nState === 0;
    lock.offAll(card);
    lock.onClick(card, (event?: { stop?(): void }) => {
      event?.stop?.();
      toggleLock(skill);
      // The button keeps its old state until the server has confirmed the change.
      lock.selected = skill.m_nState === 0;
    });
  }
}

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
  const next = rows.find(({ factionlv }) => factionlv > inst.legionLevel)?.factionlv;
  const previews = rows
    .filter(({ id, factionlv }) => factionlv === next && !LegionData.isOpenSkill(id))
    .map(({ id }) => skillOf(id));
  const trueFirst = (test: (skill: LegionSkillData) => boolean) => (a: LegionSkillData, b: LegionSkillData) =>
    Number(test(b)) - Number(test(a));
  const orders = [
    trueFirst(({ m_nID }) => LegionData.isOpenSkill(m_nID)),
    trueFirst(canRise),
    trueFirst(({ m_nState }) => m_nState === 1),
    trueFirst(({ m_temSkill }) => !!m_temSkill?.scope),
    (a: LegionSkillData, b: LegionSkillData) => (a.m_temSkill?.sort ?? 0) - (b.m_temSkill?.sort ?? 0),
    (a: LegionSkillData, b: LegionSkillData) => a.m_nID - b.m_nID,
  ];
  return [...inst.m_aryLegionSkill, ...previews].sort((a, b) => {
    for (const order of orders) if (order(a, b)) return order(a, b);
    return 0;
  });
}

function toggleLock({ m_nID: id, m_nState }: LegionSkillData): void {
  if (!LegionData.inst.factionJudge('lockskill')) prompt(Text.SKILL_LOCKED);
  else if (!LegionData.isAllowLock(id)) prompt(NOT_NOW_TEXT);
  else if (!isRepeatedTap()) LegionLogic.sendSetSkillState({ id, state: m_nState ? 0 : 1 });
}
