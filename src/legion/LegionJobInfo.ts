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

const RIGHTS_TEXT = 601582;
const REPUTATION_TEXT = 601583;
const BELOW_YOURS_TEXT = 601386;

/** Rights and pay of a post. For a vacant seat, also the button to fill it. */
export class LegionJobInfo extends QF_Window<'Legion/com_privilege'> {
  private seat!: LeginJobInfoData;
  private lines: string[] = [];

  constructor() {
    super('Legion/com_privilege');
    const { view } = this;
    view.getChild('lis_des').setRenderer(this, (index: number, item: UiOf<'Legion/com_privilege.lis_des_item'>) => {
      item.getChild('title').text = this.lines[index];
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

  /** The seat may have been taken while the connection was lost. */
  override socketReconnect(): void {
    LegionLogic.sendGetMember();
  }

  private update(): void {
    const { view } = this;
    const { selectJobTitle, fame, isChangeJob, selectJobType, selectJobSite } = this.seat;
    const job = TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, selectJobTitle);
    const reputation = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, fame);
    const isFree = isChangeJob && !LegionData.holderOf(selectJobTitle, selectJobType, selectJobSite);
    view.setPage('c_lock', !isFree);
    view.setPage('c_state', LegionData.inst.m_nJobGetType === LegionData.LEGION_ZHIDU_JUNZHU ? 0 : 1);
    if (!job || !reputation) return;
    this.setTitle({ strTitle: TemplateReader.getLanguageById2(RIGHTS_TEXT, job.name) });
    view.getChild('text_limited').text = TemplateReader.getLanguageById2(REPUTATION_TEXT, reputation.fame);
    this.lines = benefitLines(job, reputation);
    view.getChild('lis_des').numItems = this.lines.length;
  }

  private appoint(): void {
    const { selectJobTitle, selectJobType, selectJobSite } = this.seat;
    const { inst } = LegionData;
    const gives = inst.factionJudge('changejob') && selectJobTitle > inst.ownJob;
    if (!gives) {
      prompt(Text.NOT_YOURS_TO_GIVE);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MINISTER_FILTER, {
      changeJob: selectJobTitle,
      changeUid: 0,
      changeJobType: selectJobType,
      changeJobSite: selectJobSite,
    });
    this.closeInterface();
  }

  private takeSeat(): void {
    const { selectJobTitle, selectJobType, selectJobSite, selectJobNum } = this.seat;
    const { inst } = LegionData;
    const wait = inst.contestWait(selectJobNum);
    if (selectJobTitle > inst.ownJob) prompt(BELOW_YOURS_TEXT);
    else if (wait > 0) {
      prompt(Text.NEXT_CONTEST, ComFunConfig.frameTime(wait));
      return;
    } else LegionLogic.sendChallengeJob(0, selectJobType, selectJobSite, selectJobTitle);
    this.closeInterface();
  }
}
