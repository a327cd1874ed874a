import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { legionUses, legionUsesLeft, mayUseLegionSkills, ownUsesLeft, usesAtOnce } from './skillUses';
import { useSkill } from './CityWarSkillInfo';

const NAME_AND_USES_TEXT = 601929;
/** Pages of the controller `c_state` in a row of the list. */
enum RowState {
  READY,
  USED_UP,
  FORBIDDEN = 3,
}

type Row = UiOf<'CityWar/skill_row'>;
type Skill = LegionData['m_aryLegionSkill'][number];

/**
 * Window with the skills that the player can use in a war. A skill of his legion has a level, can be used several times in a
 * war, and only some posts in the legion allow that. He can use each of his own skills once. The effect of a skill is a row
 * of the table `CBUFF`.
 *
 * A tap on a skill opens `CityWarSkillInfo`, or uses the skill at once if the player has chosen that there.
 */
export class CityWarSkill extends QF_Window<'CityWar/com_skill'> {
  private m_arySkillLeft: Skill[] = [];
  private m_arySkillRight: TableRows['CBUFF'][] = [];

  constructor() {
    super('CityWar/com_skill');
    this.view.getChild('lst_skill1').setRenderer(this, this.drawLegionSkill);
    this.view.getChild('lst_skill2').setRenderer(this, this.drawOwnSkill);
  }

  static readonly getCityWarSkillSurplusValue_Legion = legionUsesLeft;
  static readonly getCityWarSkillMaxValue_Legion = legionUses;
  static readonly getCityWarSkillSurplusValue_Self = ownUsesLeft;

  /** Lists the skills for city wars: on the left those of the legion, on the right those of each of its members. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // `CBuff` is the effect of a skill in city wars. Other skills of the legion have none.
    this.m_arySkillLeft = LegionData.inst.m_aryLegionSkill.filter(
      ({ m_nID, m_nLevel }) => (TemplateReader.getLegionLevelById(m_nID, m_nLevel)?.CBuff ?? 0) > 0,
    );
    // `FactionSkill` marks the skills that every member of a legion has.
    this.m_arySkillRight = TemplateReader.getTemplateArray(TemplateReader.CBUFF).filter(
      ({ FactionSkill }) => FactionSkill === 1,
    );
    this.update();
    for (const type of [GameEventType.PANEL_HIDE_SUCCESS, GameEventType.CITY_SKILL_UPDATE])
      GameEventManager.on(type, this, this.update);
    return true;
  }

  private update(): void {
    this.view.getChild('lst_skill1').numItems = this.m_arySkillLeft.length;
    this.view.getChild('gro_none').visible = !this.m_arySkillLeft.length;
    this.view.getChild('lst_skill2').numItems = this.m_arySkillRight.length;
  }

  /** Draws a skill of the legion. Only some posts in the legion allow a player to use it. */
  private drawLegionSkill(index: number, row: Row): void {
    const { m_nID: id, m_nLevel: level, m_temSkill } = this.m_arySkillLeft[index];
    const usesLeft = legionUsesLeft(id, level);
    const buff = TemplateReader.getLegionLevelById(id, level)!.CBuff;
    const slot = ComSlot.setComSlot(row.getChild('com_skill'), `${ComSlot.CBuff}:${buff}:${usesLeft}`, true, level);
    // A tap on the icon counts as a tap on the row.
    slot.setOnClick(false);
    showNameAndUses(row, m_temSkill?.name ?? '', usesLeft, legionUses(id, level));
    row.getChild('text_effect').text = TemplateReader.getTemplateById(TemplateReader.CBUFF, buff)?.Desc ?? '';
    const stateIfAllowed = usesLeft ? RowState.READY : RowState.USED_UP;
    row.setPage('c_state', mayUseLegionSkills() ? stateIfAllowed : RowState.FORBIDDEN);
    row.offAll(this).onClick(this, this.chooseLegionSkill, [id, level]);
  }

  private drawOwnSkill(index: number, row: Row): void {
    const { id, name, Desc: effect } = this.m_arySkillRight[index];
    const usesLeft = ownUsesLeft(id);
    ComSlot.setComSlot(row.getChild('com_skill'), `${ComSlot.CBuff}:${id}:${usesLeft}`, true).setOnClick(false);
    showNameAndUses(row, name, usesLeft, 1);
    row.getChild('text_effect').text = effect;
    row.setPage('c_state', usesLeft ? RowState.READY : RowState.USED_UP);
    row.offAll(this).onClick(this, this.choose, [String(id), usesLeft]);
  }

  private chooseLegionSkill(id: number, level: number): void {
    if (mayUseLegionSkills()) this.choose(`${id}:${level}`, legionUsesLeft(id, level));
    else if (!usesAtOnce()) prompt(Text.POST_FORBIDS_SKILLS);
  }

  /**
   * Opens the window in which the player confirms that he uses a skill. If he has chosen to use skills at once, there is
   * no confirmation. `param`: see `CityWarSkillInfoData`.
   */
  private choose(param: string, usesLeft: number): void {
    if (!usesAtOnce()) openPanel(PanelManageIdx.CITY_WAR_SKILL_INFO, { param });
    else if (!usesLeft) prompt(Text.NO_USES_LEFT);
    else useSkill(param);
  }
}

/** Shows a skill's name, and how often it can still be used in this war. */
function showNameAndUses(row: Row, name: string, usesLeft: number, mostUses: number): void {
  const color = usesLeft ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor_special;
  const text = TemplateReader.getLanguageById2(NAME_AND_USES_TEXT, name, color, usesLeft, mostUses);
  row.getChild('text_skill_name').text = text;
}
