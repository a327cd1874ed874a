import { CampaginLogic } from '../battle/CampaginLogic';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { PointerInfo } from '../engine/Input';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { teamName } from '../ui/widgets/teamName';
import type { EnemyHero } from './GodOfWarMatchEndCom';
import { officerReport } from './officerReports';

interface Fight {
  reportId: string;
  /** 1 if the attacker won. */
  winValid: number;
  battleIndex: number;
  atkHeroInfo: EnemyHero[];
  defHeroInfo: EnemyHero[];
}

/** One match, with its fights. */
export interface ClashMatch {
  reports: Fight[];
  /** Time of the match, in milliseconds. */
  battleTime: number;
  /** Change of the player's score, above 0 if he won. For a city office: 1 if he won, otherwise 0. */
  integral: number;
  name: string;
  /** 1 if the player was the attacker. */
  isAtk: number;
  uid: number;
}

type Row = UiOf<'Arena/god_report'>;
type SentReports = Reply<'ProtoClash_ClashGetClashReportInfoReq'>['reportList'];

const OFFICER_REPORTS = 'cityofficer';
const SECONDS_KEPT = 30 * DAY;
const KEPT_FOR_DAYS_TEXT = 503118;
const OFFICER_REPORTS_TEXT = 503119;
const HOLDS_NO_OFFICE_TEXT = 503114;
const CLOSED_ROW_HEIGHT = 76;
const FIGHT_ROW_HEIGHT = 82;
/** Height between a match and its fights. */
const FIGHTS_MARGIN = 8;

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

/** Pages of the controllers that show who has won: `c_text` of a match and `c_state` of a fight. */
enum Outcome {
  WON,
  LOST,
  NOT_FOUGHT,
}

/**
 * Reports of God of War matches, or of challenges for a city office (a player's official post in a city). A tap on a
 * match shows its fights.
 */
export class GodOfWarReport extends QF_Window<'Arena/GodReport'> {
  private matches: ClashMatch[] = [];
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
    const matches = this.isOfOfficers ? this.readOfficerReports(record.ext) : recentMatches(record.ext);
    this.matches = matches.sort((a, b) => b.battleTime - a.battleTime);
    const { view } = this;
    const noteText = this.isOfOfficers ? OFFICER_REPORTS_TEXT : KEPT_FOR_DAYS_TEXT;
    view.getChild('text_tips').text = TemplateReader.getLanguageById(noteText);
    view.setPage('c_null', this.matches.length ? Reports.LIST : Reports.NONE);
    view.getChild('lst_report').numItems = this.matches.length;
    return true;
  }

  /** Reads the reports, and remembers that the player has seen them, which removes their red dot. */
  private readOfficerReports(texts: readonly string[]): ClashMatch[] {
    const matches = texts.map((text) => officerReport(text, CharData.playerUid));
    const key = SysGameConfig.GAME_STORAGE_OFFICERREPORT_RED_DOT;
    const seenBefore = GameLocalStorage.getJSON<number[]>(key) ?? [];
    const seenTimes = new Set([...seenBefore, ...matches.map(({ battleTime }) => battleTime)]);
    GameLocalStorage.setJSON(key, [...seenTimes]);
    GameEventManager.event(GameEventType.OFFICER_REPORT_REDP_UPDATE);
    return matches;
  }

  /** Draws a match. Its fights appear when the player taps it. */
  private drawMatch(index: number, item: Row): void {
    const match = this.matches[index];
    const isWon = match.integral > 0;
    const scoreChange = `${isWon ? '+' : '-'}${Math.abs(match.integral)}`;
    const secondsSince = Math.max(0, Math.ceil(CharData.time - match.battleTime / 1000));
    item.setPage('cbutton', Fights.HIDDEN);
    item.height = CLOSED_ROW_HEIGHT;
    item.setPage('c_text', isWon ? Outcome.WON : Outcome.LOST);
    item.setPage('c_report', match.isAtk);
    item.setPage('c_cityofficer', this.isOfOfficers);
    item.getChild('text_name').text = match.name;
    item.getChild('text_min').text = ComFunConfig.frameTimeOffline(secondsSince);
    item.getChild('text_paiming').text = TemplateReader.getLanguageById2(Text.MATCH_POINTS, scoreChange);
    this.showRevengeButton(match, item);
    item.onSwitch(this, this.toggle, [match, item]);
  }

  /** A player who has lost his city office to another one can challenge him in return. */
  private showRevengeButton({ integral, isAtk, uid }: ClashMatch, item: Row): void {
    const button = item.getChild('btn_revenge');
    // In the report of a challenge for an office, `integral` is 1 for a victory and 0 for a defeat.
    const hasLostOffice = this.isOfOfficers && !isAtk && !integral;
    button.visible = hasLostOffice;
    button.offAll(this);
    button.onClick(this, (info?: PointerInfo) => {
      // The tap must not open the match too.
      info?.stop();
      this.revenge(uid);
    });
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

  /** Shows or hides the fights of a match. */
  private toggle({ reports: fights }: ClashMatch, item: Row): void {
    const areHidden = item.getController('cbutton').selectedIndex === Fights.HIDDEN;
    item.setPage('cbutton', areHidden ? Fights.SHOWN : Fights.HIDDEN);
    item.height = areHidden ? CLOSED_ROW_HEIGHT + FIGHTS_MARGIN + fights.length * FIGHT_ROW_HEIGHT : CLOSED_ROW_HEIGHT;
    const list = item.getChild('lst_report');
    list.itemRenderer = (index: number, row: UiOf<'Arena/god_fight'>) => this.drawFight(fights[index], index, row);
    list.numItems = areHidden ? fights.length : 0;
  }

  /** Draws a fight between two teams, with a button that replays it. */
  private drawFight(fight: Fight, index: number, row: UiOf<'Arena/god_fight'>): void {
    const hasDarkBackground = index % 2 === 0;
    row.setPage('c_style', hasDarkBackground);
    row.setPage('c_state', outcomeOf(fight));
    row.getChild('text_team').text = teamName(index);
    showTeam(row.getChild('lst_team'), fight.atkHeroInfo);
    showTeam(row.getChild('lst_team2'), fight.defHeroInfo);
    const replayButton = row.getChild('btn_replay');
    replayButton.offAll(this);
    replayButton.onClick(this, (info?: PointerInfo) => {
      // The tap must not hide the fights too.
      info?.stop();
      // Reports of fights for an office are requested as "id_battle type".
      const suffix = this.isOfOfficers ? `_${BattleType.COMBAT_TYPE_OFFICER}` : '';
      CampaginLogic.reqViewReport(fight.reportId + suffix);
    });
  }
}

/** The God of War matches of the last 30 days. */
function recentMatches(list: SentReports): ClashMatch[] {
  return list
    .map((match) => ({ ...copyOf(match), battleTime: Number(match.battleTime) }))
    .filter(({ battleTime }) => CharData.time - battleTime / 1000 < SECONDS_KEPT);
}

/** Who has won a fight. A fight without a report has not taken place. */
function outcomeOf({ reportId, winValid }: Fight): Outcome {
  if (['', '0'].includes(reportId)) return Outcome.NOT_FOUGHT;
  return winValid === 1 ? Outcome.WON : Outcome.LOST;
}

/** Shows the heroes of a team. */
function showTeam(list: UiList, heroes: readonly EnemyHero[]): void {
  list.itemRenderer = (index: number, slot: UiComponent) => {
    const { heroId, lv, star, heroQuality = 0 } = heroes[index];
    ComSlot.createEx(slot, { type: ComSlot.HERO, itemID: heroId, itemValue: lv, star, potential: heroQuality });
  };
  list.numItems = heroes.length;
}
