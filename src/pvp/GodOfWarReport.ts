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
  /** Above 0 if the player won. */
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
const CLOSED = 0;
const OPEN = 1;
const CLOSED_ROW_HEIGHT = 76;
const FIGHT_ROW_HEIGHT = 82;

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

  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    if (record.isSceneBack) return true;
    this.isOfOfficers = record.param === OFFICER_REPORTS;
    this.matches = (this.isOfOfficers ? this.readOfficerReports(record.ext) : recentMatches(record.ext)).sort(
      (a, b) => b.battleTime - a.battleTime,
    );
    const { view } = this;
    view.getChild('text_tips').text = TemplateReader.getLanguageById(
      this.isOfOfficers ? OFFICER_REPORTS_TEXT : KEPT_FOR_DAYS_TEXT,
    );
    view.setPage('c_null', this.matches.length ? 0 : 1);
    view.getChild('lst_report').numItems = this.matches.length;
    return true;
  }

  private readOfficerReports(texts: readonly string[]): ClashMatch[] {
    const matches = texts.map((text) => officerReport(text, CharData.playerUid));
    const key = SysGameConfig.GAME_STORAGE_OFFICERREPORT_RED_DOT;
    const seen = new Set([...(GameLocalStorage.getJSON<number[]>(key) ?? []), ...matches.map((one) => one.battleTime)]);
    GameLocalStorage.setJSON(key, [...seen]);
    GameEventManager.event(GameEventType.OFFICER_REPORT_REDP_UPDATE);
    return matches;
  }

  private drawMatch(index: number, item: Row): void {
    const match = this.matches[index];
    const { integral, isAtk, name, battleTime } = match;
    item.setPage('cbutton', CLOSED);
    item.height = CLOSED_ROW_HEIGHT;
    item.setPage('c_text', integral > 0 ? 0 : 1);
    item.setPage('c_report', isAtk);
    item.setPage('c_cityofficer', this.isOfOfficers);
    item.getChild('text_name').text = name;
    item.getChild('text_min').text = ComFunConfig.frameTimeOffline(
      Math.max(0, Math.ceil(CharData.time - battleTime / 1000)),
    );
    item.getChild('text_paiming').text = TemplateReader.getLanguageById2(
      Text.MATCH_POINTS,
      `${integral > 0 ? '+' : '-'}${Math.abs(integral)}`,
    );
    const revenge = item.getChild('btn_revenge');
    revenge.visible = this.isOfOfficers && !isAtk && !integral;
    revenge.offAll(this);
    revenge.onClick(this, (info?: PointerInfo) => {
      info?.stop();
      this.revenge(match.uid);
    });
    item.onSwitch(this, this.toggle, [match, item]);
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

  private toggle({ reports }: ClashMatch, item: Row): void {
    const opens = item.getController('cbutton').selectedIndex === CLOSED;
    item.setPage('cbutton', opens ? OPEN : CLOSED);
    item.height = opens ? CLOSED_ROW_HEIGHT + 8 + reports.length * FIGHT_ROW_HEIGHT : CLOSED_ROW_HEIGHT;
    const list = item.getChild('lst_report');
    list.itemRenderer = (index: number, line: UiOf<'Arena/god_fight'>) => this.drawFight(reports[index], index, line);
    list.numItems = opens ? reports.length : 0;
  }

  private drawFight(fight: Fight, index: number, line: UiOf<'Arena/god_fight'>): void {
    const hasReport = !['', '0'].includes(fight.reportId);
    line.setPage('c_style', (index + 1) % 2);
    line.setPage('c_state', !hasReport ? 2 : fight.winValid === 1 ? 0 : 1);
    line.getChild('text_team').text = teamName(index);
    showTeam(line.getChild('lst_team'), fight.atkHeroInfo);
    showTeam(line.getChild('lst_team2'), fight.defHeroInfo);
    const replay = line.getChild('btn_replay');
    replay.offAll(this);
    replay.onClick(this, (info?: PointerInfo) => {
      info?.stop();
      const suffix = this.isOfOfficers ? `_${BattleType.COMBAT_TYPE_OFFICER}` : '';
      CampaginLogic.reqViewReport(fight.reportId + suffix);
    });
  }
}

function recentMatches(list: SentReports): ClashMatch[] {
  return list
    .map((match) => ({ ...copyOf(match), battleTime: Number(match.battleTime) }))
    .filter(({ battleTime }) => CharData.time - battleTime / 1000 < SECONDS_KEPT);
}

function showTeam(list: UiList, heroes: readonly EnemyHero[]): void {
  list.itemRenderer = (index: number, slot: UiComponent) => {
    const { heroId, lv, star, heroQuality = 0 } = heroes[index];
    ComSlot.createEx(slot, { type: ComSlot.HERO, itemID: heroId, itemValue: lv, star, potential: heroQuality });
  };
  list.numItems = heroes.length;
}
