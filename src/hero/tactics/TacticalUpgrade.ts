import { skillName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { QF_Window } from '../../ui/framework/QF_Window';
import { TacticalData, type TacticalInfo } from './TacticalData';
import type { TacticalUpgradeParam } from './TacticalParams';
import { showSkill, skillText } from './tacticParts';
import { stepKey } from './tacticRules';
import { findStep, methodRow } from './tacticRows';

/** Compares a tactic before and after it has reached a new level. */
export class TacticalUpgrade extends QF_Window<'Bag/com_upgrade'> {
  constructor() {
    super('Bag/com_upgrade', { mode: 'full' });
  }

  /** Compares the tactic before and after its upgrade. A tap closes the window, but only after its opening animation. */
  override onDisplay(record: TacticalUpgradeParam): boolean {
    const now = record._tData;
    if (!now) return false;
    super.onDisplay(record);
    this.setMaskClick(false);
    const { view } = this;
    const before = TacticalData.inst.oldTacticalData ?? now;
    // Removes the listener that closed the window the last time.
    view.offAll(this);
    const skillLevelBefore = this.show('1', before);
    const skillLevel = this.show('2', now);
    view.setPage('c_skill', skillLevel !== skillLevelBefore);
    view.getChild('ani_flash').playOnce();
    view.getTransition('ani_upgrade').play(Callback.of(this, () => view.onClick(this, this.closeInterfaceAndRestore)));
    return true;
  }

  /** Fills one side of the comparison with a tactic: its level, bonus and skill. Returns the level of the skill. */
  private show(side: '1' | '2', record: TacticalInfo): number {
    const { view } = this;
    const row = methodRow(record.tid);
    const step = findStep(stepKey(record));
    view.getChild(`lod_icon${side}`).url = ResConfig.getTacticalIcon(row?.icon ?? '');
    view.getChild(`text_lv${side}`).text = TemplateReader.getLanguageById2(Text.NAME_AND_LEVEL, row?.name, record.lv);
    const bonusPercent = Math.round((step?.addition ?? 0) / 100);
    view.getChild(`text_ltx${side}`).text = TemplateReader.getLanguageById2(Text.SLOT_EFFECT, bonusPercent);
    const skill = Number(row?.skill);
    const skillLevel = Number(step?.skilllv);
    showSkill(view.getChild(`com_skill${side}`), skill, skillLevel);
    view.getChild(`text_skillname${side}`).text = skillName(skill);
    view.getChild(`text_skill${side}`).text = skillText(skill, skillLevel);
    return skillLevel;
  }
}
