import { ActivityDefineType } from '../../core/ActivityDefineType';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ActivitySdkNewLogic } from '../../platform/ActivitySdkNewLogic';
import { CharData } from '../../player/CharData';
import { showPrice } from '../../ui/widgets/costLine';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import type { ActivityPage } from '../ActivityPage';
import { ActivityParam } from '../ActivityParam';
import { ActivityWindow } from '../ActivityWindow';
import { firstRows } from '../activityRows';
import { getData, getDataByDefineType, getDataByPanelID } from '../heldActivities';
import { isStart } from '../runningActivities';
import { timeLeft } from '../timeLeft';
import { nameOf } from '../wordingOf';
import { ActivityHolidayChange } from './ActivityHolidayChange';
import { ActivityHolidayHelp } from './ActivityHolidayHelp';
import { ActivityHolidayShop } from './ActivityHolidayShop';
import { ActivityHolidaySign } from './ActivityHolidaySign';
import { ActivityHolidayWelfare } from './ActivityHolidayWelfare';
import { partsOf, pictureOf } from './festivalRows';

/** Second argument of `getSdkIcon`: the icon belongs to an activity. */
const OF_ACTIVITY = 2;

/** Pages of the window, by panel id of their section. */
const sectionClasses: Partial<Record<number, new () => ActivityPage>> = {
  [PanelManageIdx.ACTIVITY_HOLIDAY_SIGN]: ActivityHolidaySign,
  [PanelManageIdx.ACTIVITY_HOLIDAY_WELFARE]: ActivityHolidayWelfare,
  [PanelManageIdx.ACTIVITY_HOLIDAY_CHANGE]: ActivityHolidayChange,
  [PanelManageIdx.ACTIVITY_HOLIDAY_SHOP]: ActivityHolidayShop,
  [PanelManageIdx.ACTIVITY_HOLIDAY_HELP]: ActivityHolidayHelp,
};

type SectionTab = UiOf<'Holiday/Holiday.lst_tab_item'>;

/**
 * Window of a festival: a tab for each of its sections, and buttons that open its games. Each section is an activity
 * with a page of its own. `showSection` opens the page, and `refresh` draws everything around it.
 */
export class ActivityHoliday extends ActivityWindow<'Holiday/Holiday'> {
  /** Pages that were opened before, by panel id. */
  private readonly pages = new Map<number, ActivityPage>();
  /** The open page. */
  private page: ActivityPage | null = null;
  /** Activity id of the section that is shown or was shown last. */
  private shownId = 0;

  constructor() {
    super('Holiday/Holiday', [
      GameEventType.ACTIVITY_PRIVILEGE,
      GameEventType.ACTIVITY_SIGN_UPDATE,
      GameEventType.ACTIVITY_HOLIDAY_GAME_UPDATE,
      // Fired when something changes in a section.
      GameEventType.ACTIVITY_UPDATE,
    ]);
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    tabs.on('clickitem', this, () => this.showSection(this.parts.sections[tabs.selectedIndex]));
    const place = view.getChild('com_place');
    place.getChild('btn_games').onClick(this, this.clickGame);
    place.getChild('btn_gamesdrop').onClick(this, this.onClickDrop);
  }

  /** Opens the section that `record` names, otherwise the one that was open last. */
  override onDisplay(record: ActivityParam | null = null): boolean {
    this.leaveSection();
    if (!super.onDisplay(record)) return false;
    const { sections } = this.parts;
    if (!sections.length) return false;
    const requestedSection = sectionOf(record);
    if (requestedSection && sections.includes(requestedSection)) {
      this.showSection(requestedSection, record?.param, record?.isBack());
      return true;
    }
    const lastSection = sections.find(({ activityId }) => activityId === this.shownId) ?? sections[0];
    this.showSection(lastSection, '', record?.isBack());
    return true;
  }

  /** Opens the page of a section, unless it is open already. Then redraws the tabs. */
  private showSection(section: ActivityInfo | undefined, param: unknown = '', isPanelBack = false): void {
    const isPageOpen = !!this.page && section?.activityId === this.shownId;
    if (section && !isPageOpen) {
      const { activityId, panel } = section;
      this.leaveSection();
      this.shownId = activityId;
      const PageClass = sectionClasses[panel];
      const page = this.pages.get(panel) ?? (PageClass ? new PageClass() : null);
      if (page) {
        this.pages.set(panel, page);
        page.fit(this.view.getChild('lod_tab'));
        page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: activityId, param, isPanelBack }));
        this.page = page;
        this.view.addChild(page);
      }
    }
    this.binding.update();
  }

  private leaveSection(): void {
    this.page?.onHide();
    this.page?.removeFromParent();
    this.page = null;
  }

  /**
   * Called when the window opens and after each change: draws the tabs of the sections, the player's festival coins and
   * the buttons of the games.
   */
  refresh(activity: ActivityInfo): void {
    const { temActivityDefine: define } = activity;
    const { view } = this;
    const { sections, game } = this.parts;
    const shownSection = sections.find(({ activityId }) => activityId === this.shownId);

    // The pictures behind the window and the open section.
    const place = view.getChild('com_place');
    place.getChild('lod_bg').url = pictureOf(activity, ResConfig.getDialogBg('market'));
    view.getChild('lod_section').url = shownSection ? pictureOf(shownSection) : '';
    const sectionId = shownSection?.temActivityDefine.id;
    const sectionRow = firstRows(activity).find(({ defineid }) => Number(defineid) === sectionId);
    view.setPage('c_tab', Number(sectionRow?.ctab) || 0);
    // Some festivals are decorated with pennants.
    const decoration = Number(define.param2) || 0;
    view.setPage('c_day', decoration);
    this.m_strTitle!.text = define.name;

    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, (index: number, item: SectionTab) => this.drawTab(item, sections[index]));
    tabs.numItems = sections.length;
    tabs.selectedIndex = shownSection ? sections.indexOf(shownSection) : -1;
    this.showGameRed(game);

    // The festival's coin is an item, which one of the sections names.
    const coin = sections.find(({ temActivityDefine }) => temActivityDefine.itemid)?.temActivityDefine.itemid;
    const coins = place.getChild('com_coins');
    coins.visible = !!coin;
    if (coin) showPrice(coins, `${GameDataConfig.COST_TYPE_ITEM}:${coin}:${CharData.getResValue(Number(coin))}`);
    const hasCoinGame = !!getDataByDefineType(ActivityDefineType.HOLIDAY_COIN);
    place.getChild('btn_gamesdrop').visible = hasCoinGame;
  }

  private drawTab(item: SectionTab, { activityId, temActivityDefine: define }: ActivityInfo): void {
    item.name = `section_${define.id}`;
    item.text = nameOf(define);
    item.getChild('icon').url = ActivitySdkNewLogic.getSdkIcon({ id: define.id, icon: define.icon }, OF_ACTIVITY);
    item.showRedPoint(ActivityLogic.isShowRedDot(activityId));
  }

  private showGameRed(game: ActivityInfo | null): void {
    const button = this.view.getChild('com_place').getChild('btn_games');
    button.visible = !!game;
    button.showRedPoint(!!game && ActivityLogic.isShowRedDot(game.activityId));
  }

  /** Called every second. */
  override tick(activity: ActivityInfo): void {
    // Requests the rows of sections that have just begun.
    for (const { activityId } of this.parts.sections) isStart(activityId);
    this.view.getChild('com_place').getChild('text_time').text = timeLeft(activity);
  }

  /** The sections and the game of the festival. */
  private get parts() {
    const { activity } = this.binding;
    return activity ? partsOf(activity) : { sections: [], game: null };
  }

  private clickGame(): void {
    const { game } = this.parts;
    if (game) openPanel(game.panel as PanelManageIdx, { tab: game.activityId });
  }

  private onClickDrop(): void {
    this.closeInterfaceAndRestore();
    openPanel(PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU);
  }

  override onHide(): void {
    super.onHide();
    this.leaveSection();
  }
}

/**
 * The section that `record` names, by its panel id or its activity id. A player who comes back from another panel sees
 * the section that he has left.
 */
function sectionOf(record: ActivityParam | null): ActivityInfo | null {
  if (record?.isBack()) return null;
  const panel = Number(record?.panelID) || Number(record?.actplid);
  return (panel && getDataByPanelID(panel)) || getData(record?.defaultActID ?? 0);
}
