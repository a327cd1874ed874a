import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { LegionLogic } from '../../legion/LegionLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { isFoughtFor, legionUsesLeft, mayUseLegionSkills, ownUsesLeft, setUsesAtOnce } from './skillUses';
import type { CityWarSkillInfoData } from './warRecords';

const ONLY_IN_BATTLE_TEXT = 601911;
const USE_TEXT: TextId = 110223;
const USED_TEXT: TextId = 110225;
const USED_UP_TEXT: TextId = 110226;
/** Whether a skill can be used. The values are pages of `c_type` in the window of a single skill. */
enum Use {
  POSSIBLE,
  FORBIDDEN,
  USED_UP,
  USED_UP_BY_LEGION,
}
/** Title of the button that uses a skill. */
const BUTTON_TEXTS: Record<Use, TextId> = {
  [Use.POSSIBLE]: USE_TEXT,
  [Use.FORBIDDEN]: Text.NO_PERMISSION,
  [Use.USED_UP]: USED_TEXT,
  [Use.USED_UP_BY_LEGION]: USED_UP_TEXT,
};

/**
 * Window that describes a single skill for a city war, with a button to use it. With the checkbox, the player chooses to use
 * skills in this war without this window.
 */
export class CityWarSkillInfo extends QF_Window<'CityWar/com_skill_second'> {
  private param = '';

  constructor() {
    super('CityWar/com_skill_second');
    this.view.getChild('btn_use').onClick(this, () => useSkill(this.param));
    const check = this.view.getChild('butn_check');
    check.onClick(this, () => setUsesAtOnce(check.selected));
  }

  override onDisplay(record: CityWarSkillInfoData): boolean {
    super.onDisplay(record);
    this.param = record.param;
    this.view.getChild('butn_check').selected = false;
    if (!this.update()) return false;
    GameEventManager.on(GameEventType.CITY_SKILL_UPDATE, this, this.update);
    return true;
  }

  /** Shows the skill in the window. Returns false if the skill does not exist. */
  private update(): boolean {
    // "skill:level" for a skill of the legion, "skill" for one of the player's own.
    const [id, level = 0] = this.param.split(':').map(Number);
    const isLegionSkill = level > 0;
    const buff = effectOf(id, level);
    if (!buff) return false;
    const usesLeft = isLegionSkill ? legionUsesLeft(id, level) : ownUsesLeft(id);
    const { view } = this;
    this.setTitle({ strTitle: buff.name });
    view.getChild('text_skills').text = buff.Desc;
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.USES_LEFT, usesLeft);
    const icon = ComSlot.setComSlot(view.getChild('btn_skill'), `${ComSlot.CBuff}:${buff.id}:${usesLeft}`, true, level);
    icon.setOnClick(false);
    const use = possibleUse(isLegionSkill, usesLeft);
    view.setPage('c_type', use);
    const button = view.getChild('btn_use');
    button.title = TemplateReader.getLanguageById2(BUTTON_TEXTS[use], usesLeft);
    button.enabled = use === Use.POSSIBLE;
    return true;
  }
}

/**
 * Row of the table `CBUFF` with the effect of a skill. Each level of a legion's skill has its own effect. A player's own
 * skill has no levels (0), and its id is also the id of its effect.
 */
function effectOf(skill: number, level: number) {
  const effectId = level > 0 ? TemplateReader.getLegionLevelById(skill, level)?.CBuff : skill;
  return TemplateReader.getTemplateById(TemplateReader.CBUFF, effectId);
}

function possibleUse(isLegionSkill: boolean, usesLeft: number): Use {
  if (isLegionSkill && !mayUseLegionSkills()) return Use.FORBIDDEN;
  if (usesLeft) return Use.POSSIBLE;
  return isLegionSkill ? Use.USED_UP_BY_LEGION : Use.USED_UP;
}

/**
 * Uses a skill and closes both skill windows. Skills can be used only during the battle for the city. `param`:
 * "skill:level" for a skill of the legion, "skill" for one of the player's own.
 */
export function useSkill(param: string): void {
  if (!isFoughtFor()) {
    prompt(ONLY_IN_BATTLE_TEXT);
    return;
  }
  const [id, level] = param.split(':');
  const isLegionSkill = level !== undefined;
  LegionLogic.sendFactionUseDayBuff(Number(id), isLegionSkill);
  for (const panel of [PanelManageIdx.CITY_WAR_SKILL_INFO, PanelManageIdx.CITY_WAR_SKILL])
    ManageBasis.PanelManage.hidePanel(panel);
}
