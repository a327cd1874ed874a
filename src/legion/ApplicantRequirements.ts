import { keepPlayerEdits } from '../core/keepPlayerEdits';
import { numberSetting } from '../core/numberSetting';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';

const LEVEL_DIGITS = 3;
const POWER_DIGITS = 9;
const MOST_POWER_SETTING = 1127023;

/** Requirements for applicants: level, power, and whether an officer must approve. */
type Requirements = readonly [number, number, boolean];

/**
 * The requirements that applicants to the legion must meet: their level, their power, and whether an officer must
 * approve them. Officers change them here. Meanwhile another officer may change them too: `update` then keeps what this
 * player has already entered.
 */
export class ApplicantRequirements {
  /** The legion's requirements that were shown last, to find out what another officer has changed. */
  private lastRequirements: Requirements = [0, 0, false];

  constructor(private readonly view: UiOf<'Legion/LegionMember.LegionApplyList'>) {
    const [levelInput, powerInput] = this.limits;
    view.getChild('text_limit_level_title').text = TemplateReader.getLanguageById(Text.LEVEL_FROM);
    view.getChild('text_limit_power_title').text = TemplateReader.getLanguageById(Text.POWER_FROM);
    levelInput.maxLength = LEVEL_DIGITS;
    powerInput.maxLength = POWER_DIGITS;
    for (const input of [levelInput, powerInput]) {
      input.restrict = '0-9';
      input.on('change', this, this.checkLimits);
    }
    view.getChild('btn_approval').onClick(this, this.enableSave);
    view.getChild('btn_limit').onClick(this, this.saveLimits);
  }

  /** Called when the page opens. */
  open(): void {
    this.lastRequirements = this.current;
    this.show(this.lastRequirements);
  }

  /** The legion's current requirements. */
  private get current(): Requirements {
    const { m_nLegionApplyLimitLevel, m_nLegionApplyLimitPower, m_bApplyApproval } = LegionData.inst;
    return [m_nLegionApplyLimitLevel, m_nLegionApplyLimitPower, m_bApplyApproval];
  }

  /** The requirements that the player has entered. */
  private get chosenRequirements(): Requirements {
    const [levelInput, powerInput] = this.limits;
    return [Number(levelInput.text), Number(powerInput.text), this.view.getChild('btn_approval').selected];
  }

  private show([level, power, approval]: Requirements): void {
    const [levelInput, powerInput] = this.limits;
    for (const [input, limit] of [
      [levelInput, level],
      [powerInput, power],
    ] as const)
      if (input.text !== String(limit)) input.replace(String(limit));
    this.view.getChild('btn_approval').selected = approval;
  }

  /** Shows what another officer has changed, except for requirements that this player has already changed himself. */
  update(): void {
    const { lastRequirements: before, current: now } = this;
    const { isLedByLord } = LegionData.inst;
    for (const input of [...this.limits, this.view.getChild('btn_approval')]) input.touchable = !isLedByLord;
    this.lastRequirements = now;
    this.show(keepPlayerEdits(this.chosenRequirements, before, now));
    this.enableSave();
  }

  /** Corrects the entered requirements: whole numbers up to the highest level and power. */
  private checkLimits(): void {
    const [levelInput, powerInput] = this.limits;
    const highestLimit = numberSetting(MOST_POWER_SETTING);
    const wholeNumber = (text: string) => Math.floor(Number(text)) || 0;
    levelInput.text = String(Math.min(wholeNumber(levelInput.text), SysGameConfig.PLAYER_MAX_LV, highestLimit));
    powerInput.text = String(Math.min(wholeNumber(powerInput.text), highestLimit));
    this.enableSave();
  }

  /** Enables the button that saves changed requirements. A computer player who leads the legion decides them himself. */
  private enableSave(): void {
    const hasChanges = this.chosenRequirements.join() !== this.current.join();
    this.view.getChild('btn_limit').enabled = !LegionData.inst.isLedByLord && hasChanges;
  }

  private saveLimits(): void {
    const [levelInput, powerInput] = this.limits;
    if (!levelInput.text || !powerInput.text) return;
    const approval = this.view.getChild('btn_approval').selected;
    LegionLogic.sendLimit({ limitLevel: levelInput.text, limitPower: powerInput.text, approval });
  }

  /** Input fields for the level and the power that applicants need. */
  private get limits() {
    const { view } = this;
    return [
      view.getChild('com_limit_level_input').getChild('title'),
      view.getChild('com_limit_power_input').getChild('title'),
    ] as const;
  }
}
