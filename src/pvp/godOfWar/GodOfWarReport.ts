import { CampaginLogic } from '../../battle/CampaginLogic';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type ClashMatch, recentMatches, isWon, type Fight } from './clashMatches';
import { drawFight } from './fightRow';
import { officerReport, markReportsSeen } from '../offices/officerReports';

type MatchRow = UiOf<'Arena/god_report'>;

/** `param` of the window when it shows challenges for city offices. */
const OFFICER_REPORTS = 'cityofficer';
const KEPT_FOR_DAYS_TEXT = 503118;
const OFFICER_REPORTS_TEXT = 503119;
const HOLDS_NO_OFFICE_TEXT = 503114;
/** Heights in pixels: of a match without its fights, of the space above its fights, and of a fight. */
const MATCH_HEIGHT = 76;
const FIGHTS_MARGIN = 8;
const FIGHT_HEIGHT = 82;

/** Pages of the controller `c_null`. */
enum Reports {
  LIST,
  NONE,
}

/** Pages of a match's controller `cbutton`. */
enum Fights {
  HIDDEN,
  SHOWN,
}

/** Pages of a match's controller `c_text`. */
enum Outcome {
  WON,
  LOST,
}

/**
 * Reports of God of War matches, or of challenges for a city office (a player's official post in a city). A tap on a
 * match shows its fights.
 */
export class GodOfWarReport extends QF_Window<'Arena/GodReport'> {
  private matches: ClashMatch[] = [];
  /** Whether the window shows challenges for a city office. */
  private isOfOfficers = false;

  constructor() {
    super('Arena/GodReport');
    this.view.getChild('lst_report').setRenderer(this, this.drawMatch);
  }

  /**
   * Shows the reports in `record.ext`, newest first: those of challenges for a city office if `record.param` is
   * "cityofficer", otherwise those of God of War matches.
   */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const hasWatchedFight = record.isSceneBack;
    // The window still shows the reports from before the fight.
    if (hasWatchedFight) return true;
    this.isOfOfficers = record.param === OFFICER_REPORTS;
    const matches = this.isOfOfficers
      ? (record.ext as string[]).map((text) => officerReport(text, CharData.playerUid))
      : recentMatches(record.ext);
    if (this.isOfOfficers) markReportsSeen(matches);
    this.matches = matches.sort((a, b) => b.battleTime - a.battleTime);
    const { view } = this;
    const noteText = this.isOfOfficers ? OFFICER_REPORTS_TEXT : KEPT_FOR_DAYS_TEXT;
    view.getChild('text_tips').text = TemplateReader.getLanguageById(noteText);
    view.setPage('c_null', this.matches.length ? Reports.LIST : Reports.NONE);
    view.getChild('lst_report').numItems = this.matches.length;
    return true;
  }

  /** Draws a match without its fights. They appear when the player taps it. */
  private drawMatch(index: number, row: MatchRow): void {
    const match = this.matches[index];
    const scoreChange = `${isWon(match) ? '+' : '-'}${Math.abs(match.integral)}`;
    const secondsSince = Math.max(0, Math.ceil(CharData.time - match.battleTime / 1000));
    row.setPage('cbutton', Fights.HIDDEN);
    row.height = MATCH_HEIGHT;
    row.setPage('c_text', isWon(match) ? Outcome.WON : Outcome.LOST);
    row.setPage('c_report', match.isAtk);
    row.setPage('c_cityofficer', this.isOfOfficers);
    row.getChild('text_name').text = match.name;
    row.getChild('text_min').text = ComFunConfig.frameTimeOffline(secondsSince);
    row.getChild('text_paiming').text = TemplateReader.getLanguageById2(Text.MATCH_POINTS, scoreChange);
    row.onSwitch(this, this.toggleFights, [match, row]);

    // A player who has lost his city office to another one can challenge him in return.
    const revengeButton = row.getChild('btn_revenge');
    revengeButton.visible = this.isOfOfficers && !match.isAtk && !isWon(match);
    revengeButton.offAll(this);
    revengeButton.onClick(this, (info?: PointerInfo) => {
      // The tap must not show the fights too.
      info?.stop();
      this.revenge(match.uid);
    });
  }

  private toggleFights({ reports: fights }: ClashMatch, row: MatchRow): void {
    const areHidden = row.getController('cbutton').selectedIndex === Fights.HIDDEN;
    row.setPage('cbutton', areHidden ? Fights.SHOWN : Fights.HIDDEN);
    row.height = areHidden ? MATCH_HEIGHT + FIGHTS_MARGIN + fights.length * FIGHT_HEIGHT : MATCH_HEIGHT;
    const list = row.getChild('lst_report');
    list.itemRenderer = (index: number, fightRow: UiOf<'Arena/god_fight'>) =>
      drawFight(fightRow, fights[index], index, () => this.replay(fights[index]));
    list.numItems = areHidden ? fights.length : 0;
  }

  private replay({ reportId }: Fight): void {
    // Reports of fights for an office are requested as "id_battle type".
    const suffix = this.isOfOfficers ? `_${BattleType.COMBAT_TYPE_OFFICER}` : '';
    CampaginLogic.reqViewReport(reportId + suffix);
  }

  /**
   * Opens the window of the city office (official post) that the other player holds now, so that this player can
   * challenge him.
   */
  private revenge(uid: number): void {
    const office = ManageBasis.CityData.getOfficerInfo(uid);
    if (!office) prompt(HOLDS_NO_OFFICE_TEXT);
    else if (!ManageBasis.classes.WorldMapData.getCityIsClearance(office.cityId)) prompt(Text.CLEAR_CITY_FIRST);
    else {
      const dialog = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAP_CITY_OFFICER);
      if (!dialog) return;
      dialog.setTabItem(office.cityId);
      this.closeInterface();
    }
  }
}
