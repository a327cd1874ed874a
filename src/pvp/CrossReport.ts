/*
 * Two windows present the daily report from the lists that `FourWarWgbyLogic` holds; neither sends
 * a request. Both refuse to open unless a season is running and there is a report. The main window
 * has the lists reorganized and then fills the servers, the leaders and the contributors. The
 * button of a server opens the second window with that server's index as `tab`, and the second
 * window uses the index on the same list to show the points by category.
 */
import type { ComPublicData } from '../core/ComPublicData';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { medalPage } from '../ui/widgets/medals';
import { CrossServerLogic } from './CrossServerLogic';
import { FourWarWgbyLogic, type ServerDay } from './FourWarWgbyLogic';
import { getCurTimeDay } from './seasonDay';
import { CATEGORIES, POINTS } from './seasonRules';
import { FlagOf, showServerFlag } from './serverFlag';

const SUM_TEXT = 110114;
const TODAY_TEXT = 110115;
const SLOTS = [1, 2, 3, 4] as const;
const CONTRIBUTOR_ROWS = 10;
/**
 * Under this key `onHide` stores the day on which the player ticked `btn_add`, or an empty string
 * if it was not ticked.
 */
const HIDDEN_DAY_KEY = 'CrossReport';

/**
 * Rounds up before shortening, so 0.2 points count as 1. A missing value counts as 0.
 */
const shortNumber = (value = 0) => ComFunConfig.frameValue2(Math.ceil(value));

/**
 * Opens a player's profile when his row is tapped. `fromKF` means that the profile was opened from a ranking of several
 * servers.
 */
function openProfileOnClick(owner: object, item: UiComponent, uid = 0): void {
  // The same item is drawn repeatedly, possibly for another player. Without this, old handlers
  // would pile up and one tap would open several profiles; an item without a `uid` would also keep
  // its former handler.
  item.offAll(owner);
  if (uid) item.onClick(owner, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid, fromKF: true }));
}

const hasReport = (): boolean => CrossServerLogic.inst.isCrossService() && FourWarWgbyLogic.hasReport();

/**
 * Daily report of the season (contest of four servers): points of the servers, leaders of the rankings, and best
 * contributors.
 */
export class CrossReport extends QF_Window<'ActivityCross/CrossReport'> {
  /**
   * Gives users of the class the same day function that `onHide` uses, so that a stored day can be
   * compared in the same format.
   */
  static readonly getCurTimeDay = getCurTimeDay;

  constructor() {
    super('ActivityCross/CrossReport');
    const { view } = this;
    this.setMaskClick(false);
    view.getChild('lod').url = ResConfig.getActivityOpenBg('CrossReport');
    view.getChild('lst_rank').setRenderer(this, this.drawLeader);
    view.getChild('lst_rank2').setRenderer(this, this.drawContributor);
    // `slot` counts from 1 like the names in the view, `tab` from 0 like the list of servers:
    // `btn_add3` opens the details of index 2.
    SLOTS.forEach((slot, tab) =>
      view
        .getChild(`btn_add${slot}`)
        .onClick(this, () => openPanel(PanelManageIdx.COMMON_CROSS_REPORT_POINTSDETAILS, { tab })),
    );
  }

  override onDisplay(): boolean {
    if (!hasReport()) return false;
    super.onDisplay();
    // Has to run before the lists are read below, so that the window is filled from the
    // reorganized report.
    FourWarWgbyLogic.reOrganizeReport();
    const { view } = this;
    const { lastDayRankDt, lastDayFirRank, contriRankDt } = FourWarWgbyLogic;
    // The box starts unticked at each opening, so the choice has to be made anew each time.
    view.getChild('btn_add').selected = false;
    // The page is the number of servers in the report, at most 4: three servers give page 3, six
    // would give page 4.
    view.setPage('c_style', Math.min(SLOTS.length, lastDayRankDt.length));
    // With fewer than four servers the last slots get `undefined`, for which `showServer` empties
    // the texts and hides the button.
    SLOTS.forEach((slot, i) => this.showServer(slot, i, lastDayRankDt[i]));
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.SEASON, CrossServerLogic.inst.getSeason());
    view.getChild('lst_rank').numItems = lastDayFirRank.length;
    // Unlike the leaders, whose list is as long as the data, the contributors have a fixed number
    // of rows, and the spare ones are drawn empty.
    view.getChild('lst_rank2').numItems = CONTRIBUTOR_ROWS;
    // The first contributor also appears on his own with head and name. If there is none, a text
    // says so and the head gets no handler.
    const [first] = contriRankDt;
    PlayerHeadFrameLogic.showHeadOf(view.getChild('com_playerhead'), first?.icon);
    openProfileOnClick(this, view.getChild('com_playerhead'), first?.playerUid);
    view.getChild('text_player_name').text = first?.name ?? TemplateReader.getLanguageById(Text.NONE_YET);
    return true;
  }

  private showServer(slot: (typeof SLOTS)[number], place: number, day?: ServerDay): void {
    const { view } = this;
    const { inst } = CrossServerLogic;
    const flag = view.getChild(`com_rank${slot}`);
    // A former rank that is 0 or missing counts as the present one, so the server shows no change.
    const before = day?.lastRank || place + 1;
    // A smaller rank is better. At index 0 the server is now first: a former rank of 3 gives page
    // 1 for a rise. At index 2, a former rank of 1 gives page 2 for a fall, and 3 gives page 0.
    flag.setPage('c_change', before === place + 1 ? 0 : place + 1 < before ? 1 : 2);
    showServerFlag(flag.getChild('com_slot'), day ? inst.getServiceFlatInfo(day.sid) : '', FlagOf.RANKED);
    view.getChild(`text_rankname${slot}`).text = day ? inst.getServiceName(day.sid) : '';
    view.getChild(`text_dec${slot}`).text = day
      ? TemplateReader.getLanguageById2(SUM_TEXT, shortNumber(day[POINTS]))
      : '';
    view.getChild(`btn_add${slot}`).visible = !!day;
  }

  private drawLeader(index: number, item: UiOf<'ActivityCross/CrossReport.lst_rank_item'>): void {
    const { ranktype, playerUid, name, icon } = FourWarWgbyLogic.lastDayFirRank[index];
    // The report holds only the type of a ranking; its title is looked up in the table and stays
    // empty if no row has that type.
    const ranking = TemplateReader.getTemplateArray(TemplateReader.CROSSS_RANK).find(
      (row) => row.ranktype === ranktype,
    );
    item.getChild('title').text = ranking?.title ?? '';
    item.getChild('text_name').text = name;
    // A `playerUid` of 0 marks a ranking without a leader: it gets the other page, no head and no
    // profile to open.
    item.setPage('c_data', playerUid ? 0 : 1);
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_playerhead'), playerUid ? icon : '');
    openProfileOnClick(this, item, playerUid);
  }

  private drawContributor(index: number, item: UiOf<'ActivityCross/report_person'>): void {
    const entry = FourWarWgbyLogic.contriRankDt[index];
    item.setPage('c_rank', medalPage(index + 1));
    item.setPage('c_data', entry ? 0 : 1);
    item.getChild('text_rank').text = String(index + 1);
    item.getChild('text_name').text = entry?.name ?? '';
    item.getChild('text_dec').text = entry ? TemplateReader.getLanguageById2(SUM_TEXT, shortNumber(entry.val)) : '';
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_playerhead'), entry?.icon);
    openProfileOnClick(this, item, entry?.playerUid);
  }

  override onHide(): void {
    super.onHide();
    // Writes in both cases, so closing the window with the box unticked also removes a day stored
    // earlier.
    GameLocalStorage.setItem(HIDDEN_DAY_KEY, this.view.getChild('btn_add').selected ? getCurTimeDay() : '');
  }
}

/** Points of one server today, by category. */
export class CrossReportPointsDetails extends QF_Window<'ActivityCross/CrossReport_Layer'> {
  /**
   * Server whose points are listed. The renderer reads it, so `onDisplay` sets it before it fills
   * the list.
   */
  private day: ServerDay | null = null;

  constructor() {
    super('ActivityCross/CrossReport_Layer');
    this.view
      .getChild('lst_dec')
      .setRenderer(this, (index: number, item: UiOf<'ActivityCross/CrossReport_Layer.lst_dec_item'>) => {
        // Each category names the text and the field of `ServerDay` for its row, so the order of
        // `CATEGORIES` is the order on the screen.
        const { text, key } = CATEGORIES[index];
        item.getChild('title').text = TemplateReader.getLanguageById2(text, shortNumber(this.day?.[key]));
      });
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    // Without a `tab` the first server is taken. An index behind the end of the list gives null,
    // and the window does not open.
    this.day = hasReport() ? (FourWarWgbyLogic.lastDayRankDt[record?.tab ?? 0] ?? null) : null;
    if (!this.day) return false;
    super.onDisplay(record);
    const { view } = this;
    view.getChild('text_name').text = CrossServerLogic.inst.getServiceName(this.day.sid);
    view.getChild('text_dec').text = TemplateReader.getLanguageById2(TODAY_TEXT, shortNumber(this.day[POINTS]));
    view.getChild('lst_dec').numItems = CATEGORIES.length;
    return true;
  }
}
