import { keepRows } from '../core/keepRows';
import type { UiOf } from '../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import type { LegionApplyData } from './legionRecords';
import { applicantOrder, type Direction, reversed, markSortKey, DESCENDING } from './memberOrder';
import { ApplicantRequirements } from './ApplicantRequirements';

/** Answers to an applicant. */
const REFUSE = 0;
const ADMIT = 1;
/** Columns by which the list can be sorted: level and power. */
const APPLICANT_KEYS = ['lv', 'pt'] as const;

/** List of the players who have applied to the legion, and whom officers admit or refuse here. */
export class LegionApplicants {
  private applicantKeys: Partial<Record<'lv' | 'pt', Direction>> = { lv: DESCENDING };
  private applicants: LegionApplyData[] = [];
  private readonly requirements: ApplicantRequirements;

  constructor(private readonly view: UiOf<'Legion/LegionMember.LegionApplyList'>) {
    this.requirements = new ApplicantRequirements(view);
    const applicants = view.getChild('lst_content');
    applicants.setVirtual();
    applicants.setRenderer(this, this.drawApplicant);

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
    this.requirements.open();
  }

  update(): void {
    this.updateApplicants();
    this.requirements.update();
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
}
