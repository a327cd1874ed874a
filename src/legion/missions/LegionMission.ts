/*
 * Runs a dialog whose tabs each show one page of legion missions or prestige. A tab is chosen by a
 * tap or by the record given on opening, and both ways go through `show`, which sends the tab's
 * request, switches the controller, hands over to `PageHost` and then redraws the tab list. The
 * current tab is kept in `PageHost` alone: the highlight, the help text and the request on a new
 * day all read it from there.
 */
import { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { PageHost } from '../PageHost';
import { LegionMissionDaily } from './LegionMissionDaily';
import { LegionMissionPerson } from './LegionMissionPerson';
import { LegionMissionPrestige } from './LegionMissionPrestige';
import { LegionMissionPrestigeRank } from './LegionMissionPrestigeRank';
import { LegionMissionPrestigeTask } from './LegionMissionPrestigeTask';

/**
 * The values are positions. `TITLES` and the factories given to `PageHost` must keep this order,
 * and the index of a tapped row is passed to `show` as a `Tab`.
 */
enum Tab {
  DAILY,
  PERSONAL,
  PRESTIGE,
  RANKING,
  MEMBERS,
}
/** Title of each `Tab`. */
const TITLES: readonly TextId[] = [601603, 601604, 601605, 601606, 601608];
const HELP_OF_LEGION_TEXT = 9900180;
const HELP_TEXT = 9900181;
/** The request that a page sends when it opens, since the server does not push changes by other members. */
const PAGE_REQUESTS: Partial<Record<Tab, () => void>> = {
  [Tab.PRESTIGE]: LegionLogic.sendGetPrestigeInfo,
  [Tab.RANKING]: LegionLogic.sendGetPrestigeRank,
  [Tab.MEMBERS]: LegionLogic.sendGetMember,
};

const REDRAW_EVENTS = [
  E.LEGION_MISSION_PERSON_UPDATE,
  E.LEGION_PRESTIGE_TASK,
  E.LEGION_MISSION_DAILY_UPDATE,
  // Redraw every second, since heroes may return at any time.
  E.EVENT_PUBLIC_TIMER_1S,
] as const;

/** Missions of the legion and of the player, and the legion's prestige. */
export class LegionMission extends QF_Dialog<'Legion/LegionMission'> {
  /**
   * This initializer runs once `super()` has returned, so `view` must exist by then.
   * `LegionMissionPrestige` is the page of `MEMBERS`, hence its place at the end.
   */
  private readonly pages = new PageHost(this.view.getChild('com_state'), [
    () => new LegionMissionDaily(),
    () => new LegionMissionPerson(),
    () => new LegionMissionPrestigeTask(),
    () => new LegionMissionPrestigeRank(),
    () => new LegionMissionPrestige(),
  ]);

  constructor() {
    super('Legion/LegionMission');
    const list = this.view.getChild('lst_fun');
    list.setRenderer(this, (index: number, item: UiOf<'Legion/mission_tab'>) => {
      item.name = `tab_${index}`;
      item.getChild('title').text = TemplateReader.getLanguageById(TITLES[index]);
      item.showRedPoint(index === Tab.PERSONAL && LegionData.isShowRedDot_MissionPerson());
    });
    list.on('clickitem', this, () => this.show(list.selectedIndex));
  }

  /** Opens the tab `record.tab`. For the daily missions, `record.param` is 1 to show the legion's own ones. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.show(record?.tab ?? Tab.DAILY, String(record?.param ?? ''));
    for (const event of REDRAW_EVENTS) GameEventManager.on(event, this, this.drawTabs);
    return true;
  }

  protected override onNewDay(): void {
    // The daily and personal tabs have no entry, so nothing is sent for them here.
    PAGE_REQUESTS[this.pages.current as Tab]?.();
  }

  private show(tab: Tab, param = ''): void {
    PAGE_REQUESTS[tab]?.();
    this.view.setPage('c_tab', tab);
    // Only the daily page takes a parameter: "1" becomes a record with `tab` 1, while an empty
    // string or "0" gives null, which leaves that page on the tab it already has.
    const tabOfDaily = param && tab === Tab.DAILY ? Number(param) : 0;
    this.pages.show(tab, tabOfDaily ? Object.assign(new ComPublicData(), { tab: tabOfDaily }) : null);
    // Has to follow `pages.show`, because the highlighted row is taken from `pages.current`.
    this.drawTabs();
  }

  private drawTabs(): void {
    const list = this.view.getChild('lst_fun');
    list.numItems = TITLES.length;
    list.selectedIndex = this.pages.current;
  }

  override resize(): void {
    super.resize();
    // Until the base constructor has returned, `pages` is undefined, so a resize called from there
    // would throw without the `?.`.
    this.pages?.resize();
  }

  override onClickHelp(): void {
    openPanel(P.COMMON_DESCRIPTIONWINDOW, {
      LgID: this.pages.current === Tab.DAILY ? HELP_OF_LEGION_TEXT : HELP_TEXT,
      button: this.m_btnHelp,
    });
  }

  override onHide(): void {
    super.onHide();
    this.pages.hide();
  }

  override onDestroy(): void {
    super.onDestroy();
    this.pages.dispose();
  }
}
