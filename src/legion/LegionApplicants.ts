import { keepPlayerEdits } from '../core/keepPlayerEdits';
import { keepRows } from '../core/keepRows';
import { numberSetting } from '../core/numberSetting';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import type { LegionApplyData } from './legionRecords';
import { applicantOrder, type Direction, reversed, markSortKey, DESCENDING } from './memberOrder';

/** Answers to an applicant. */
const REFUSE = 0;
const ADMIT = 1;
/** Columns by which the list can be sorted: level and power. */
const APPLICANT_KEYS = ['lv', 'pt'] as const;
const LEVEL_DIGITS = 3;
const POWER_DIGITS = 9;
const MOST_POWER_SETTING = 1127023;

/** Requirements for applicants: level, power, and whether an officer must approve. */
type Requirements = readonly [number, number, boolean];

/**
 * List of the players who have applied to the legion, and the requirements that applicants must meet: their level,
 * their power, and whether an officer must approve them. Officers admit or refuse players and change the requirements
 * here. Meanwhile another officer may change them too: `updateRequirements` then keeps what this player has already
 * entered.
 */
export class LegionApplicants {
  private applicantKeys: Partial<Record<'lv' | 'pt', Direction>> = { lv: DESCENDING };
  private applicants: LegionApplyData[] = [];
  /** The legion's requirements that were shown last, to find out what another officer has changed. */
  private lastRequirements: Requirements = [0, 0, false];

  constructor(private readonly view: UiOf<'Legion/LegionMember.LegionApplyList'>) {
    const [levelInput, powerInput] = this.limits;
    const applicants = view.getChild('lst_content');
    applicants.setVirtual();
    applicants.setRenderer(this, this.drawApplicant);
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

    // The column titles sort the list. A second tap on the same title reverses the order.
    for (const key of APPLICANT_KEYS)
      view.getChild(`btn_sort_${key}`).onSwitch(this, () => {
        this.setApplicantOrder(key, reversed(this.applicantKeys[key]));
        this.sortApplicants();
      });
    this.setApplicantOrder('lv', DESCENDING);
  }

  /** Called when the page opens. */
  open(): void {
    this.sortApplicants();
    this.lastRequirements = this.requirements;
    this.showRequirements(this.lastRequirements);
  }

  update(): void {
    this.updateApplicants();
    this.updateRequirements();
  }

  private setApplicantOrder(key: 'lv' | 'pt', direction: Direction): void {
    this.applicantKeys = { [key]: direction };
    for (const title of APPLICANT_KEYS) markSortKey(this.view.getChild(`btn_sort_${title}`), this.applicantKeys[title]);
  }

  /** Lists the applicants in order. Their rows may move now, because the player has just opened or sorted the list. */
  sortApplicants(): void {
    this.applicants = [];
    this.updateApplicants();
  }

  /** Adds new applicants at the end. The others keep their rows, so that the player does not tap the wrong one. */
  private updateApplicants(): void {
    const sorted = LegionData.inst.m_aryLegionApplyList.sort(applicantOrder(this.applicantKeys));
    this.applicants = keepRows(this.applicants, sorted, ({ m_nUID }) => m_nUID);
    this.view.getChild('lst_content').numItems = this.applicants.length;
  }

  /** Draws an applicant with the buttons to refuse and to admit him. */
  private drawApplicant(index: number, item: UiOf<'Legion/applicant_row'>): void {
    const applicant = this.applicants[index];
    const { m_nUID: playerUID, m_strHead, m_strName, m_nLv, m_nPower } = applicant;
    item.name = `applicant_${playerUID}`;
    item.setPage('row', index % 2);
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_userhead'), m_strHead);
    item.getChild('text_name').text = m_strName;
    item.getChild('text_level').text = String(m_nLv);
    item.getChild('text_power').text = String(m_nPower);
    // The applicant may already have been answered, or have joined another legion.
    const isWaiting = LegionData.inst.m_aryLegionApplyList.includes(applicant);
    for (const [name, result] of [
      ['btn_ignore', REFUSE],
      ['btn_ok', ADMIT],
    ] as const) {
      const button = item.getChild(name);
      button.enabled = isWaiting;
      button.offAll(this);
      button.onClick(this, () => LegionLogic.sendApplyResult({ result, playerUID }));
    }
  }

  /** The legion's current requirements. */
  private get requirements(): Requirements {
    const { m_nLegionApplyLimitLevel, m_nLegionApplyLimitPower, m_bApplyApproval } = LegionData.inst;
    return [m_nLegionApplyLimitLevel, m_nLegionApplyLimitPower, m_bApplyApproval];
  }

  /** The requirements that the player has entered. */
  private get chosenRequirements(): Requirements {
    const [levelInput, powerInput] = this.limits;
    return [Number(levelInput.text), Number(powerInput.text), this.view.getChild('btn_approval').selected];
  }

  private showRequirements([level, power, approval]: Requirements): void {
    const [levelInput, powerInput] = this.limits;
    for (const [input, limit] of [
      [levelInput, level],
      [powerInput, power],
    ] as const)
      if (input.text !== String(limit)) input.replace(String(limit));
    this.view.getChild('btn_approval').selected = approval;
  }

  /** Shows what another officer has changed, except for requirements that this player has already changed himself. */
  private updateRequirements(): void {
    const { lastRequirements: before, requirements: now } = this;
    const { isLedByLord } = LegionData.inst;
    for (const input of [...this.limits, this.view.getChild('btn_approval')]) input.touchable = !isLedByLord;
    this.lastRequirements = now;
    this.showRequirements(keepPlayerEdits(this.chosenRequirements, before, now));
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
    const hasChanges = this.chosenRequirements.join() !== this.requirements.join();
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
