/*
 * Shows the battle reports of one arena stage at a time, newest first. The `c_grade` page is the
 * source of truth for the chosen stage: onDisplay sets it, the grade buttons call update, and
 * update reads it back to refill the list. An arriving report message runs the same update. The
 * chosen page is kept in the record when the window hides.
 */
import { CampaginLogic } from '../battle/CampaginLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ArenaData, type PeakReport } from './ArenaData';
import type { ArenaDFReportData } from './panelData';
import { fillHeroes } from './fillHeroes';

const PLACE_TEXT = 601651;
const STAGES = [1, 2, 3, 4];

/** Reports of the battles between the best players of each arena stage (league). */
export class ArenaDFReport extends QF_Window<'Arena/Com_top_report'> {
  private record!: ArenaDFReportData;
  private reports: PeakReport[] = [];

  constructor() {
    super('Arena/Com_top_report');
    this.view.getChild('lst_report').setRenderer(this, this.drawReport);
    // The cast only gives the compiler one known name; at run time each button is fetched by its
    // own.
    for (const stage of STAGES) this.view.getChild(`btn_grade${stage}` as 'btn_grade1').onClick(this, this.update);
  }

  override onDisplay(record: ArenaDFReportData): boolean {
    super.onDisplay(record);
    this.record = record;
    // Read before update() runs, because that calls DFReportRedPointOk().
    const unseenPage = ArenaData.DFReportRedPoint;
    // Pages count from 0 and stages from 1. A nonzero page kept in the record wins, then the
    // unseen page; if that is negative, the player's own stage is used, so stage 3 opens page 2.
    this.view.setPage('c_grade', record.page || (unseenPage < 0 ? ArenaData.stage - 1 : unseenPage));
    GameEventManager.onMsg(Proto.API.ProtoCampaign_CampaignPeakWarReportReq, this, this.update, []);
    this.update();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.record.page = this.view.getController('c_grade').selectedIndex;
  }

  private update(): void {
    const stage = this.view.getController('c_grade').selectedIndex + 1;
    // Sorts a copy, since sort() would reorder the array held by ArenaData. A stage without
    // reports gives an empty list.
    this.reports = [...(ArenaData.battleDFReport.get(stage) ?? [])].sort((a, b) => b.battTime - a.battTime);
    ArenaData.inst.DFReportRedPointOk();
    this.view.setPage('c_null', this.reports.length ? 0 : 1);
    const list = this.view.getChild('lst_report');
    // `reports` must be replaced before this, as drawReport reads it by index.
    list.numItems = this.reports.length;
    list.scrollToView(0);
  }

  private drawReport(index: number, item: UiOf<'Arena/top_report_row'>): void {
    const report = this.reports[index];
    const placeText = (rank: number) => TemplateReader.getLanguageById2(PLACE_TEXT, ArenaData.transRank(rank));
    item.getChild('text_name').text = report.attackName;
    item.getChild('text_name1').text = report.defenseName;
    item.getChild('text_rank').text = placeText(report.attackRanking);
    item.getChild('text_rank1').text = placeText(report.defenseRanking);
    item.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(report.attackPower);
    item.getChild('com_power1').getChild('text_power').text = ComFunConfig.frameValue2(report.defensePower);
    // Despite its name, `lst_defence` shows the attacker's heroes. Children without the suffix 1
    // belong to the attacker, those with it to the defender.
    fillHeroes(item.getChild('lst_defence'), report.attackHeroInfo);
    fillHeroes(item.getChild('lst_defence1'), report.defenseHeroInfo);
    // The division by 1000 turns milliseconds into seconds.
    item.getChild('text_time').text = TimeUtil.getDateTimeStr(report.battTime / 1000, 'ymd');
    item.getChild('lod_result').visible = report.result;
    item.getChild('lod_result1').visible = !report.result;
    // A row can be drawn again for another report, so the old handler has to go or one tap would
    // request both.
    item.getChild('btn_go').offAll(this);
    item.getChild('btn_go').onClick(this, () => CampaginLogic.reqViewReport(report.reportId));
  }
}
