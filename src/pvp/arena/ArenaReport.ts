import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ArenaData } from './ArenaData';
import type { ArenaReport as Report, ArenaReportData } from './ArenaReportData';
import { conditionPage } from '../conditionPage';

const NO_REPORTS_TEXT = 702197;
/** Pages of `c_text`: the colour of the text that says how many places the player has gained or lost. */
enum ResultColour {
  GAINED,
  LOST,
}

/** Pages of `c_type`: what a row says about the opponent. */
enum ReportType {
  DUEL,
  /** The tower row also shows a hero, and the condition that the tower sets for the heroes of his team. */
  TOWER,
}

/** Reports of arena, tower or pantheon battles. Each battle can be watched again. */
export class ArenaReport extends QF_Window<'Arena/Report'> {
  private reports: Report[] = [];

  constructor() {
    super('Arena/Report');
    this.view.getChild('lst_report').setRenderer(this, this.drawReport);
    this.view.getChild('text_des').text = TemplateReader.getLanguageById(NO_REPORTS_TEXT);
  }

  /** Lists the reports, the latest first. */
  override onDisplay(record: ArenaReportData): boolean {
    super.onDisplay(record);
    this.reports = [...record.m_battlerReport].sort((a, b) => b.battleTime - a.battleTime);
    this.view.setPage('c_null', !this.reports.length);
    this.view.getChild('lst_report').numItems = this.reports.length;
    return true;
  }

  /** Shows who fought against the player, which of them won, and the places that the player has gained or lost. */
  private drawReport(index: number, row: UiOf<'Arena/report_row'>): void {
    const report = this.reports[index];
    const { rankChange: placesGained, winValid } = report;
    const hasMoved = placesGained !== 0;
    const hasAttacked = report.challengeValid === 'true';
    const secondsAgo = Math.max(0, Math.ceil(CharData.time - report.battleTime / 1000));
    row.setPage('c_bg', index % 2);
    row.setPage('c_type', ReportType.DUEL);
    row.setPage('c_report', hasAttacked);
    row.setPage('c_text', placesGained >= 0 ? ResultColour.GAINED : ResultColour.LOST);
    const pictureOfResult = ArenaData.getImgSucorFail(winValid);
    row.getChild('lod_result').url = pictureOfResult;
    row.getChild('lod_result2').visible = row.getChild('text_paiming').visible = hasMoved;
    row.getChild('lod_result2').url = ResConfig.getArrowbyState(placesGained);
    row.getChild('text_paiming').text = String(Math.abs(placesGained));
    row.getChild('text_name').text = report.oppositeName;
    row.getChild('text_min').text = ComFunConfig.frameTimeOffline(secondsAgo);
    row.getChild('btn_replay').offAll(this);
    row.getChild('btn_replay').onClick(this, () => CampaginLogic.reqViewReport(report.reportId));
    // Replaces some of the values above.
    if (report.battleType === BattleType.COMBAT_TYPE_TOWER) this.drawTowerReport(report, row);
  }

  /** Adds what only a battle in the tower has: the layer, the opponent's legion, and the condition for the heroes. */
  private drawTowerReport(report: Report, row: UiOf<'Arena/report_row'>): void {
    const { index: team = 0, layer = 0, brief: legionTag, icon: opponentHero = 0 } = report;
    const isWon = report.winValid === 'true';
    row.setPage('c_type', ReportType.TOWER);
    row.setPage('c_text', isWon ? ResultColour.GAINED : ResultColour.LOST);
    const hero = { type: ComSlot.HERO, itemID: opponentHero, itemValue: report.lv };
    ComSlot.createEx(row.getChild('com_team1').getChild('slot'), hero);
    row.getChild('com_job').setPage('c_state', conditionPage(team));
    row.getChild('text_name').text = `${legionTag ? `[${legionTag}]` : ''}${report.oppositeName}`;
    row.getChild('text_paiming').text = String(layer);
    const layersGained = isWon ? 1 : 0;
    row.getChild('lod_result2').url = ResConfig.getArrowbyState(layersGained);
  }
}
