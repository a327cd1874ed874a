import {
  BASIC_LINEUPS,
  BEST_LINEUPS,
  seenLineups,
  getGettingStrongerShowRed1,
  getGettingStrongerShowRed2,
  isSeenToday,
} from '../gettingStronger';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { drawPower } from './powerComparison';
import { LineUpRenderer, LineUpTMSort, type LineupItem, rowsOfType } from './lineups';

type Tab = UiOf<'Welfare/GettingStronger.lst_tab_item'>;
const { API } = Proto;

const TabName = [108252, 108253, 108254] as const;

/** Pages of the controller `cTab`. */
enum Page {
  BASIC_LINEUPS,
  BEST_LINEUPS,
  COMPARISON,
}
/** Storage keys of the times at which the player left the pages with line-ups. */
const SEEN_KEYS = [
  SysGameConfig.GAME_STORAGE_LEGION_GETTING_STRONGER_0,
  SysGameConfig.GAME_STORAGE_LEGION_GETTING_STRONGER_1,
];

/**
 * Recommended line-ups (teams of heroes), and a comparison with the values that players of the same level usually have.
 * `lineups` draws the line-ups, and `powerComparison` the comparison.
 */
export class ActivityGettingStronger extends ActivityPage<'Welfare/GettingStronger'> {
  protected override readonly background = 'warroom';
  protected override readonly hero = 1006;
  /** The selected page. */
  private LasetTabIndex: Page = Page.BASIC_LINEUPS;

  constructor() {
    super('Welfare/GettingStronger', [E.HERO_STATUS_UPDATE, E.CAMP_ACTIVE, E.TEMPLE_ARTIFACT, E.TEMPLE_DRUMSPECTRUM]);
    const tabs = this.view.getChild('lst_tab');
    tabs.on('clickitem', this, () => this.TabListClickItem(this.pages[tabs.selectedIndex]));
  }

  /** The pages that have a tab. The best line-ups are left out while all of them are hidden. */
  private get pages(): Page[] {
    return rowsOfType(BEST_LINEUPS).length
      ? [Page.BASIC_LINEUPS, Page.BEST_LINEUPS, Page.COMPARISON]
      : [Page.BASIC_LINEUPS, Page.COMPARISON];
  }

  /** `record.tab` is the number of the page to open, from 1. Without it, the page that was shown last opens again. */
  override onDisplay(record: ActivityParam): boolean {
    const requestedPage = record.tab - 1;
    if (record.tab) this.LasetTabIndex = this.pages.includes(requestedPage) ? requestedPage : Page.BASIC_LINEUPS;
    const isShown = super.onDisplay(record);
    const redraw = () => this.binding.refreshView();
    GameEventManager.onMsg(API.ProtoMission_MissionGetTopFivePowerRewardReq, this, redraw);
    GameEventManager.onMsg(API.ProtoMission_MissionGetRecommendRewardReq, this, redraw);
    return isShown;
  }

  /** Draws the tabs and the selected page. */
  refresh(): void {
    const { view, pages, LasetTabIndex: page } = this;

    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, (index: number, item: Tab) => this.TabRenderer(item, pages[index]));
    tabs.numItems = pages.length;
    tabs.selectedIndex = pages.indexOf(page);
    view.setPage('cTab', page);
    if (page === Page.COMPARISON) {
      drawPower(this, view.getChild('com_power'));
      return;
    }

    const lineups = rowsOfType(lineupsOn(page)).sort(LineUpTMSort);
    const list = view.getChild('lst_lineup');
    list.setRenderer(this, (index: number, item: LineupItem) => LineUpRenderer(item, lineups[index]));
    list.numItems = lineups.length;
  }

  private TabRenderer(item: Tab, page: Page): void {
    const hasRedDot =
      page === Page.COMPARISON ? getGettingStrongerShowRed1() : getGettingStrongerShowRed2(lineupsOn(page));
    item.getChild('title').text = TemplateReader.getLanguageById(TabName[page]);
    item.showRedPoint(hasRedDot);
  }

  private TabListClickItem(page: Page): void {
    if (page !== this.LasetTabIndex) this.RedPointUpData();
    this.LasetTabIndex = page;
    this.binding.refreshView();
    this.view.getChild('lst_lineup').scrollToView(0);
  }

  override onHide(): void {
    super.onHide();
    this.RedPointUpData();
  }

  /**
   * Called when the player leaves a page with line-ups. Its unwatched battles cause no red dot for the rest of the day.
   */
  private RedPointUpData(): void {
    const { LasetTabIndex: page } = this;
    const key = SEEN_KEYS[page];
    if (!key || isSeenToday(lineupsOn(page))) return;
    GameLocalStorage.setItem(key, Math.floor(CharData.time));
    if (page === Page.BEST_LINEUPS) seenLineups.isGettingStrongerShowRed2 = true;
    else seenLineups.isGettingStrongerShowRed1 = true;
    GameEventManager.event(E.ACTIVITY_UPDATE);
  }
}

/** Type of the line-ups on a page. */
const lineupsOn = (page: Page) => (page === Page.BEST_LINEUPS ? BEST_LINEUPS : BASIC_LINEUPS);
