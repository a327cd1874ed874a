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
 * with a page of its own. `showSection` opens the page. `refresh` draws everything around it: the tabs, the pictures, the
 * player's festival coins, and the buttons of the games.
 */
export class ActivityHoliday extends ActivityWindow<'Holiday/Holiday'> {
  /** The page of the open section. Null while the window is closed. */
  private openPage: ActivityPage | null = null;
  /** Activity id of the open section. A closed window keeps it, to open the same section the next time. */
  private sectionId = 0;
  /** All pages that were created, by panel id. */
  private readonly createdPages = new Map<number, ActivityPage>();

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
    tabs.on('clickitem', this, () => this.showSection(this.sections[tabs.selectedIndex]));
    const frame = view.getChild('com_place');
    frame.getChild('btn_games').onClick(this, this.clickGame);
    frame.getChild('btn_gamesdrop').onClick(this, this.onClickDrop);
  }

  /** Opens the section that `record` names, otherwise the one that was open last. */
  override onDisplay(record: ActivityParam | null = null): boolean {
    this.leaveSection();
    if (!super.onDisplay(record)) return false;
    const { sections } = this;
    if (!sections.length) return false;
    const requestedSection = sectionOf(record);
    if (requestedSection && sections.includes(requestedSection)) {
      this.showSection(requestedSection, record?.param, record?.isBack());
      return true;
    }
    const lastSection = sections.find(({ activityId }) => activityId === this.sectionId) ?? sections[0];
    this.showSection(lastSection, '', record?.isBack());
    return true;
  }

  /** Opens the page of a section, unless it is open already. Then redraws everything around the page. */
  private showSection(section: ActivityInfo | undefined, param: unknown = '', isPanelBack = false): void {
    const isOpen = !!this.openPage && section?.activityId === this.sectionId;
    if (section && !isOpen) {
      const { activityId, panel } = section;
      this.leaveSection();
      this.sectionId = activityId;
      const PageClass = sectionClasses[panel];
      const page = this.createdPages.get(panel) ?? (PageClass ? new PageClass() : null);
      if (page) {
        this.createdPages.set(panel, page);
        page.fit(this.view.getChild('lod_tab'));
        page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: activityId, param, isPanelBack }));
        this.openPage = page;
        this.view.addChild(page);
      }
    }
    // Calls `refresh`.
    this.binding.refreshView();
  }

  private leaveSection(): void {
    this.openPage?.onHide();
    this.openPage?.removeFromParent();
    this.openPage = null;
  }

  /** Called when the window opens, when another section is chosen, and after each change. */
  refresh(activity: ActivityInfo): void {
    const { temActivityDefine: define } = activity;
    const { view } = this;
    const { sections } = this;
    const openSection = sections.find(({ activityId }) => activityId === this.sectionId);

    // The pictures behind the window and the open section.
    const frame = view.getChild('com_place');
    frame.getChild('lod_bg').url = pictureOf(activity, ResConfig.getDialogBg('market'));
    view.getChild('lod_section').url = openSection ? pictureOf(openSection) : '';
    const defineId = openSection?.temActivityDefine.id;
    const sectionRow = firstRows(activity).find(({ defineid }) => Number(defineid) === defineId);
    view.setPage('c_tab', Number(sectionRow?.ctab) || 0);
    // Some festivals are decorated with pennants.
    const decoration = Number(define.param2) || 0;
    view.setPage('c_day', decoration);
    this.m_strTitle!.text = define.name;

    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, (index: number, item: SectionTab) => this.drawTab(item, sections[index]));
    tabs.numItems = sections.length;
    tabs.selectedIndex = openSection ? sections.indexOf(openSection) : -1;
    this.showGameRed();

    // The festival's coin is an item, which one of the sections names.
    const coin = sections.find(({ temActivityDefine }) => temActivityDefine.itemid)?.temActivityDefine.itemid;
    const coins = frame.getChild('com_coins');
    coins.visible = !!coin;
    if (coin) showPrice(coins, `${GameDataConfig.COST_TYPE_ITEM}:${coin}:${CharData.getResValue(Number(coin))}`);
    const hasCoinGame = !!getDataByDefineType(ActivityDefineType.HOLIDAY_COIN);
    frame.getChild('btn_gamesdrop').visible = hasCoinGame;
  }

  private drawTab(item: SectionTab, { activityId, temActivityDefine: define }: ActivityInfo): void {
    item.name = `section_${define.id}`;
    item.text = nameOf(define);
    item.getChild('icon').url = ActivitySdkNewLogic.getSdkIcon({ id: define.id, icon: define.icon }, OF_ACTIVITY);
    item.showRedPoint(ActivityLogic.isShowRedDot(activityId));
  }

  private showGameRed(): void {
    const { game } = this;
    const button = this.view.getChild('com_place').getChild('btn_games');
    button.visible = !!game;
    button.showRedPoint(!!game && ActivityLogic.isShowRedDot(game.activityId));
  }

  /** Called every second. */
  override tick(activity: ActivityInfo): void {
    // `isStart` also requests the rows of sections that have just begun.
    for (const { activityId } of this.sections) isStart(activityId);
    this.view.getChild('com_place').getChild('text_time').text = timeLeft(activity);
  }

  private get sections(): ActivityInfo[] {
    const { activity: festival } = this.binding;
    return festival ? partsOf(festival).sections : [];
  }

  /** The memory game, which is an activity of its own. Not every festival has it. */
  private get game(): ActivityInfo | null {
    const { activity: festival } = this.binding;
    return festival && partsOf(festival).game;
  }

  private clickGame(): void {
    const { game } = this;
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
