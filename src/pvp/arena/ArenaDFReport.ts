import { CampaginLogic } from '../../battle/CampaginLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ArenaData } from './ArenaData';
import type { PeakReport } from './arenaRecords';
import type { ArenaDFReportData } from '../panelData';
import { fillHeroes } from '../fillHeroes';
import { STAGES } from './arenaRules';

const PLACE_TEXT = 601651;

/** Page of a stage (league) with unseen reports, otherwise of the player's own. */
function newestPage(): number {
  const unseenPage = ArenaData.DFReportRedPoint;
  const hasUnseenReports = unseenPage >= 0;
  return hasUnseenReports ? unseenPage : ArenaData.stage - 1;
}

/** Reports of the battles between the best players of each arena stage (league). */
export class ArenaDFReport extends QF_Window<'Arena/Com_top_report'> {
  private record!: ArenaDFReportData;
  private reports: PeakReport[] = [];

  constructor() {
    super('Arena/Com_top_report');
    this.view.getChild('lst_report').setRenderer(this, this.drawReport);
    for (const stage of STAGES) this.view.getChild(`btn_grade${stage}`).onClick(this, this.update);
  }

  /** Opens at the page of a stage (league) with unseen reports. After a replay, the page before it opens again. */
  override onDisplay(record: ArenaDFReportData): boolean {
    super.onDisplay(record);
    this.record = record;
    // 0 if the window was not open before.
    const { page: pageBeforeReplay } = record;
    this.view.setPage('c_grade', pageBeforeReplay || newestPage());
    GameEventManager.onMsg(Proto.API.ProtoCampaign_CampaignPeakWarReportReq, this, this.update, []);
    this.update();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.record.page = this.view.getController('c_grade').selectedIndex;
  }

  /** Lists the reports of the selected stage (league), the latest first. All reports then count as seen. */
  private update(): void {
    const selectedStage = this.view.getController('c_grade').selectedIndex + 1;
    const reports = ArenaData.battleDFReport.get(selectedStage) ?? [];
    this.reports = [...reports].sort((a, b) => b.battTime - a.battTime);
    ArenaData.inst.DFReportRedPointOk();
    this.view.setPage('c_null', !this.reports.length);
    const list = this.view.getChild('lst_report');
    list.numItems = this.reports.length;
    list.scrollToView(0);
  }

  /** Shows a battle with the attacker on the left, the defender on the right, and a sign beside the winner. */
  private drawReport(index: number, row: UiOf<'Arena/top_report_row'>): void {
    const report = this.reports[index];
    const { result: hasAttackerWon } = report;
    const placeText = (place: number) => TemplateReader.getLanguageById2(PLACE_TEXT, ArenaData.transRank(place));
    row.getChild('text_name').text = report.attackName;
    row.getChild('text_name1').text = report.defenseName;
    row.getChild('text_rank').text = placeText(report.attackRanking);
    row.getChild('text_rank1').text = placeText(report.defenseRanking);
    row.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(report.attackPower);
    row.getChild('com_power1').getChild('text_power').text = ComFunConfig.frameValue2(report.defensePower);
    fillHeroes(row.getChild('lst_defence'), report.attackHeroInfo);
    fillHeroes(row.getChild('lst_defence1'), report.defenseHeroInfo);
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(report.battTime / 1000, 'ymd');
    row.getChild('lod_result').visible = hasAttackerWon;
    row.getChild('lod_result1').visible = !hasAttackerWon;
    row.getChild('btn_go').offAll(this);
    row.getChild('btn_go').onClick(this, () => CampaginLogic.reqViewReport(report.reportId));
  }
}
