import { Text } from '../core/texts';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { benefitLines } from './jobBenefits';
import type { LeginJobInfoData } from './LeginJobInfoData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { JobSystem } from './postRules';

const RIGHTS_TEXT = 601582;
const REPUTATION_TEXT = 601583;
const BELOW_YOURS_TEXT = 601386;

/** Pages of the controller `c_lock`. */
enum Seat {
  VACANT,
  TAKEN,
}
/** Pages of the controller `c_state`: the button for a vacant seat. */
enum SeatButton {
  APPOINT,
  TAKE,
}

/** Rights and pay of a post. For a vacant seat, also the button to fill it. */
export class LegionJobInfo extends QF_Window<'Legion/com_privilege'> {
  private seat!: LeginJobInfoData;
  private benefits: string[] = [];

  constructor() {
    super('Legion/com_privilege');
    const { view } = this;
    view.getChild('lis_des').setRenderer(this, (index: number, item: UiOf<'Legion/com_privilege.lis_des_item'>) => {
      item.getChild('title').text = this.benefits[index];
    });
    view.getChild('btn_choose').onClick(this, this.appoint);
    view.getChild('btn_challenge').onClick(this, this.takeSeat);
  }

  override onDisplay(record: LeginJobInfoData): boolean {
    super.onDisplay(record);
    this.seat = record;
    this.update();
    for (const event of [GameEventType.LEGION_UPDATE, GameEventType.LEGION_MEMBER])
      GameEventManager.on(event, this, this.update);
    return true;
  }

  /** Reloads the members: one of them may have taken the seat while the connection was lost. */
  override socketReconnect(): void {
    LegionLogic.sendGetMember();
  }

  /** Shows the post's benefits. A vacant seat also has a button: officers fill it, or members take it themselves. */
  private update(): void {
    const { view } = this;
    const { selectJobTitle: post, fame } = this.seat;
    view.setPage('c_lock', this.isSeatVacant() ? Seat.VACANT : Seat.TAKEN);
    const doOfficersAppoint = LegionData.inst.m_nJobGetType === JobSystem.APPOINTMENT;
    view.setPage('c_state', doOfficersAppoint ? SeatButton.APPOINT : SeatButton.TAKE);
    const job = TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, post);
    const reputation = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, fame);
    if (!job || !reputation) return;
    this.setTitle({ strTitle: TemplateReader.getLanguageById2(RIGHTS_TEXT, job.name) });
    view.getChild('text_limited').text = TemplateReader.getLanguageById2(REPUTATION_TEXT, reputation.fame);
    this.benefits = benefitLines(job, reputation);
    view.getChild('lis_des').numItems = this.benefits.length;
  }

  /** Whether the seat was vacant when the window opened, and no member has taken it since. */
  private isSeatVacant(): boolean {
    const { isChangeJob: wasVacant, selectJobTitle, selectJobType, selectJobSite } = this.seat;
    return wasVacant && !LegionData.holderOf(selectJobTitle, selectJobType, selectJobSite);
  }

  /** Lets an officer choose a member for the vacant seat. Officers can give only posts below their own. */
  private appoint(): void {
    const { selectJobTitle, selectJobType, selectJobSite } = this.seat;
    const { inst } = LegionData;
    // A larger number is a lower post.
    const mayAppoint = inst.factionJudge('changejob') && selectJobTitle > inst.ownJob;
    if (!mayAppoint) {
      prompt(Text.NOT_YOURS_TO_GIVE);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MINISTER_FILTER, {
      changeJob: selectJobTitle,
      // The seat has no holder whom the new one replaces.
      changeUid: 0,
      changeJobType: selectJobType,
      changeJobSite: selectJobSite,
    });
    this.closeInterface();
  }

  /** Takes the vacant seat for the player, unless it is below his own post or he has competed for such a seat lately. */
  private takeSeat(): void {
    const { selectJobTitle, selectJobType, selectJobSite, selectJobNum } = this.seat;
    const { inst } = LegionData;
    // A larger number is a lower post.
    const isBelowOwnPost = selectJobTitle > inst.ownJob;
    if (isBelowOwnPost) {
      prompt(BELOW_YOURS_TEXT);
      this.closeInterface();
      return;
    }
    const secondsToWait = inst.contestWait(selectJobNum);
    if (secondsToWait > 0) {
      // The window stays open: the player may take the seat after the pause.
      prompt(Text.NEXT_CONTEST, ComFunConfig.frameTime(secondsToWait));
      return;
    }
    const noHolder = 0;
    LegionLogic.sendChallengeJob(noHolder, selectJobType, selectJobSite, selectJobTitle);
    this.closeInterface();
  }
}
