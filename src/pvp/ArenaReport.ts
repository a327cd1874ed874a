/*
 * Lists battle reports from newest to oldest and lets the player replay each one. onDisplay takes
 * the reports from the record that the window is opened with, and setting the item count makes the
 * list call drawReport for its rows. Every row is first filled in the common way; for tower
 * battles drawTowerReport then replaces some of those values, so it has to run last.
 */
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CampaginLogic } from '../battle/CampaginLogic';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ArenaData } from './ArenaData';
import type { ArenaReport as Report, ArenaReportData } from './ArenaReportData';
import { conditionPage } from './conditionPage';

const NO_REPORTS_TEXT = 702197;
const GAINED = 0;
const LOST = 1;

/** Reports of arena, tower or pantheon battles. Each battle can be watched again. */
export class ArenaReport extends QF_Window<'Arena/Report'> {
  private reports: Report[] = [];

  constructor() {
    super('Arena/Report');
    this.view.getChild('lst_report').setRenderer(this, this.drawReport);
    this.view.getChild('text_des').text = TemplateReader.getLanguageById(NO_REPORTS_TEXT);
  }

  override onDisplay(record: ArenaReportData): boolean {
    super.onDisplay(record);
    // sort works in place, so a copy is sorted and the array in the record keeps its order.
    this.reports = [...record.m_battlerReport].sort((a, b) => b.battleTime - a.battleTime);
    this.view.setPage('c_null', this.reports.length ? 0 : 1);
    this.view.getChild('lst_report').numItems = this.reports.length;
    return true;
  }

  private drawReport(index: number, item: UiOf<'Arena/report_row'>): void {
    const report = this.reports[index];
    const { rankChange, winValid } = report;
    item.setPage('c_bg', index % 2);
    // Resets the layout first, so that a row which showed a tower battle before does not keep the
    // tower page.
    item.setPage('c_type', 0);
    item.setPage('c_report', report.challengeValid === 'true');
    item.setPage('c_text', rankChange >= 0 ? GAINED : LOST);
    item.getChild('lod_result').url = ArenaData.getImgSucorFail(winValid);
    // A change of 0 counts as GAINED for c_text, but the arrow and the number are hidden because
    // there is nothing to show.
    item.getChild('lod_result2').visible = item.getChild('text_paiming').visible = rankChange !== 0;
    item.getChild('lod_result2').url = ResConfig.getArrowbyState(rankChange);
    item.getChild('text_paiming').text = String(Math.abs(rankChange));
    item.getChild('text_name').text = report.oppositeName;
    // battleTime is in milliseconds and is brought to seconds first. With a current time of 1000
    // and a battleTime of 940500 the age is 59.5, shown as 60. A battle time slightly ahead of the
    // clock gives 0, not a negative age.
    item.getChild('text_min').text = ComFunConfig.frameTimeOffline(
      Math.max(0, Math.ceil(CharData.time - report.battleTime / 1000)),
    );
    // A row can be drawn many times. Without removing the old handler, one tap would also request
    // the reports that the row showed earlier.
    item.getChild('btn_replay').offAll(this);
    item.getChild('btn_replay').onClick(this, () => CampaginLogic.reqViewReport(report.reportId));
    if (report.battleType === BattleType.COMBAT_TYPE_TOWER) this.drawTowerReport(report, item);
  }

  private drawTowerReport(report: Report, item: UiOf<'Arena/report_row'>): void {
    const isWon = report.winValid === 'true';
    item.setPage('c_type', 1);
    item.setPage('c_text', isWon ? GAINED : LOST);
    const hero = { type: ComSlot.HERO, itemID: report.icon ?? 0, itemValue: report.lv };
    ComSlot.createEx(item.getChild('com_team1').getChild('slot'), hero);
    item.getChild('com_job').setPage('c_state', conditionPage(report.index ?? 0));
    // The brief goes in square brackets before the name: "S1" and "Ann" give "[S1]Ann". Without a
    // brief only the name is shown.
    item.getChild('text_name').text = `${report.brief ? `[${report.brief}]` : ''}${report.oppositeName}`;
    item.getChild('text_paiming').text = String(report.layer ?? 0);
    item.getChild('lod_result2').url = ResConfig.getArrowbyState(isWon ? 1 : 0);
  }
}
