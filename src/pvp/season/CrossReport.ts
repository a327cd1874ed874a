import { ComFunConfig } from '../../core/ComFunConfig';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { medalPage } from '../../ui/widgets/medals';
import { CrossServerLogic } from './CrossServerLogic';
import type { ServerDay } from './dailyReport';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { getCurTimeDay } from './seasonDay';
import { POINTS } from './seasonRules';
import { FlagOf, showServerFlag } from './serverFlag';

const SUM_TEXT = 110114;
const PLACES = [1, 2, 3, 4] as const;
const CONTRIBUTOR_ROWS = 10;
/**
 * Day on which the player has ticked "Not again today". After the login, `PopPanelLogic` opens the report on other
 * days.
 */
const HIDDEN_DAY_KEY = 'CrossReport';

/** Pages of `c_change`: how the place of a server has changed since yesterday. */
enum PlaceChange {
  NONE,
  BETTER,
  WORSE,
}

/**
 * Daily report of the season (contest of four servers): the servers by their points, the first player of each ranking,
 * and the players who have earned the most points for this server. `FourWarWgbyLogic` computes these three lists from
 * what the server has sent. The report opens by itself once a day until the player ticks "Not again today".
 */
export class CrossReport extends QF_Window<'ActivityCross/CrossReport'> {
  /** The present day, to be compared with the stored one. */
  static readonly getCurTimeDay = getCurTimeDay;

  constructor() {
    super('ActivityCross/CrossReport');
    const { view } = this;
    this.setMaskClick(false);
    view.getChild('lod').url = ResConfig.getActivityOpenBg('CrossReport');
    view.getChild('lst_rank').setRenderer(this, this.drawLeader);
    view.getChild('lst_rank2').setRenderer(this, this.drawContributor);
    for (const place of PLACES)
      view
        .getChild(`btn_add${place}`)
        .onClick(this, () => openPanel(PanelManageIdx.COMMON_CROSS_REPORT_POINTSDETAILS, { tab: place - 1 }));
  }

  /** Shows the latest report. The window does not open before the server has sent one. */
  override onDisplay(): boolean {
    if (!hasReport()) return false;
    super.onDisplay();
    FourWarWgbyLogic.reOrganizeReport();
    const { view } = this;
    const { lastDayRankDt: servers, lastDayFirRank: leaders } = FourWarWgbyLogic;
    view.getChild('btn_add').selected = false;
    view.setPage('c_style', Math.min(PLACES.length, servers.length));
    for (const place of PLACES) this.showServer(place, servers[place - 1]);
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.SEASON, CrossServerLogic.inst.getSeason());
    view.getChild('lst_rank').numItems = leaders.length;
    view.getChild('lst_rank2').numItems = CONTRIBUTOR_ROWS;

    // The player who has earned the most points for this server.
    const [best] = FourWarWgbyLogic.contriRankDt;
    PlayerHeadFrameLogic.showHeadOf(view.getChild('com_playerhead'), best?.icon);
    openProfileOnClick(this, view.getChild('com_playerhead'), best?.playerUid);
    view.getChild('text_player_name').text = best?.name ?? TemplateReader.getLanguageById(Text.NONE_YET);
    return true;
  }

  /** Shows a server with its points of today, and whether its place has changed since yesterday. */
  private showServer(place: (typeof PLACES)[number], server?: ServerDay): void {
    const { view } = this;
    const { inst } = CrossServerLogic;
    const flag = view.getChild(`com_rank${place}`);
    // A server without points yesterday had no place, so no change is shown.
    const placeYesterday = server?.lastRank || place;
    const change = place < placeYesterday ? PlaceChange.BETTER : PlaceChange.WORSE;
    flag.setPage('c_change', place === placeYesterday ? PlaceChange.NONE : change);
    showServerFlag(flag.getChild('com_slot'), server ? inst.getServiceFlatInfo(server.sid) : '', FlagOf.RANKED);
    view.getChild(`text_rankname${place}`).text = server ? inst.getServiceName(server.sid) : '';
    view.getChild(`text_dec${place}`).text = server
      ? TemplateReader.getLanguageById2(SUM_TEXT, shortNumber(server[POINTS]))
      : '';
    view.getChild(`btn_add${place}`).visible = !!server;
  }

  /** Shows the first player of a ranking. */
  private drawLeader(index: number, row: UiOf<'ActivityCross/CrossReport.lst_rank_item'>): void {
    const { ranktype, playerUid, name, icon } = FourWarWgbyLogic.lastDayFirRank[index];
    const rankings = TemplateReader.getTemplateArray(TemplateReader.CROSSS_RANK);
    const ranking = rankings.find((candidate) => candidate.ranktype === ranktype);
    const isVacant = !playerUid;
    row.getChild('title').text = ranking?.title ?? '';
    row.getChild('text_name').text = name;
    row.setPage('c_data', isVacant);
    PlayerHeadFrameLogic.showHeadOf(row.getChild('com_playerhead'), isVacant ? '' : icon);
    openProfileOnClick(this, row, playerUid);
  }

  /** Shows a player and the points that he has earned for this server. */
  private drawContributor(index: number, row: UiOf<'ActivityCross/report_person'>): void {
    const contributor = FourWarWgbyLogic.contriRankDt[index];
    const place = index + 1;
    row.setPage('c_rank', medalPage(place));
    row.setPage('c_data', !contributor);
    row.getChild('text_rank').text = String(place);
    row.getChild('text_name').text = contributor?.name ?? '';
    row.getChild('text_dec').text = contributor
      ? TemplateReader.getLanguageById2(SUM_TEXT, shortNumber(contributor.val))
      : '';
    PlayerHeadFrameLogic.showHeadOf(row.getChild('com_playerhead'), contributor?.icon);
    openProfileOnClick(this, row, contributor?.playerUid);
  }

  /** Stores whether the player has ticked "Not again today". */
  override onHide(): void {
    super.onHide();
    const isHiddenToday = this.view.getChild('btn_add').selected;
    GameLocalStorage.setItem(HIDDEN_DAY_KEY, isHiddenToday ? getCurTimeDay() : '');
  }
}

/**
 * Opens a player's profile when his row is tapped. `fromKF` means that the profile was opened from a ranking of several
 * servers.
 */
function openProfileOnClick(owner: object, item: UiComponent, uid = 0): void {
  item.offAll(owner);
  if (uid) item.onClick(owner, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid, fromKF: true }));
}

/** Whether the server has sent a report. Reports exist only during a season. */
export const hasReport = (): boolean => CrossServerLogic.inst.isCrossService() && FourWarWgbyLogic.hasReport();

/** A number of points in short form. */
export const shortNumber = (value = 0) => ComFunConfig.frameValue2(Math.ceil(value));
