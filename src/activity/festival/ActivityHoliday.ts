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
import { getData, getDataByDefineType, getDataByPanelID } from '../heldActivities';
import { isStart } from '../runningActivities';
import { timeLeft } from '../timeLeft';
import { ActivityHolidayChange } from './ActivityHolidayChange';
import { ActivityHolidayHelp } from './ActivityHolidayHelp';
import { ActivityHolidayShop } from './ActivityHolidayShop';
import { ActivityHolidaySign } from './ActivityHolidaySign';
import { ActivityHolidayWelfare } from './ActivityHolidayWelfare';
import { partsOf, pictureOf } from './festivalRows';

const OF_ACTIVITY = 2;

const sectionClasses: Partial<Record<number, new () => ActivityPage>> = {
  [PanelManageIdx.ACTIVITY_HOLIDAY_SIGN]: ActivityHolidaySign,
  [PanelManageIdx.ACTIVITY_HOLIDAY_WELFARE]: ActivityHolidayWelfare,
  [PanelManageIdx.ACTIVITY_HOLIDAY_CHANGE]: ActivityHolidayChange,
  [PanelManageIdx.ACTIVITY_HOLIDAY_SHOP]: ActivityHolidayShop,
  [PanelManageIdx.ACTIVITY_HOLIDAY_HELP]: ActivityHolidayHelp,
};

/** Window of a festival: a tab for each of its sections, and buttons that open its games. */
export class ActivityHoliday extends ActivityWindow<'Holiday/Holiday'> {
  private readonly pages = new Map<number, ActivityPage>();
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

  private clickGame(): void {
    const { game } = this.parts;
    if (game) openPanel(game.panel as PanelManageIdx, { tab: game.activityId });
  }

  private onClickDrop(): void {
    this.closeInterfaceAndRestore();
    openPanel(PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU);
  }

  private get parts() {
    const { activity } = this.binding;
    return activity ? partsOf(activity) : { sections: [], game: null };
  }

  /** `record` can name the section to open, by its panel id or its activity id. */
  override onDisplay(record: ActivityParam | null = null): boolean {
    this.leaveSection();
    if (!super.onDisplay(record)) return false;
    const { sections } = this.parts;
    if (!sections.length) return false;
    const panel = record?.isBack() ? 0 : Number(record?.panelID) || Number(record?.actplid);
    const requestedSection =
      (panel && getDataByPanelID(panel)) || (record?.isBack() ? null : getData(record?.defaultActID ?? 0));
    const section =
      requestedSection && sections.includes(requestedSection)
        ? requestedSection
        : (sections.find(({ activityId }) => activityId === this.shownId) ?? sections[0]);
    this.showSection(section, requestedSection === section ? record?.param : '', record?.isBack());
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.leaveSection();
  }

  private leaveSection(): void {
    this.page?.onHide();
    this.page?.removeFromParent();
    this.page = null;
  }

  private showSection(section: ActivityInfo | undefined, param: unknown = '', isPanelBack = false): void {
    if (!section || (this.page && section.activityId === this.shownId)) return this.binding.update();
    this.leaveSection();
    const Section = sectionClasses[section.panel];
    const page = this.pages.get(section.panel) ?? (Section ? new Section() : null);
    this.shownId = section.activityId;
    if (page) {
      this.pages.set(section.panel, page);
      page.fit(this.view.getChild('lod_tab'));
      page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: section.activityId, param, isPanelBack }));
      this.view.addChild((this.page = page));
    }
    this.binding.update();
  }

  refresh(activity: ActivityInfo): void {
    const { temActivityDefine: define } = activity;
    const { view } = this;
    const { sections, game } = this.parts;
    const shown = sections.find(({ activityId }) => activityId === this.shownId);
    view.getChild('com_place').getChild('lod_bg').url = pictureOf(activity, ResConfig.getDialogBg('market'));
    view.getChild('lod_section').url = shown ? pictureOf(shown) : '';
    view.setPage('c_day', Number(define.param2) || 0);
    this.m_strTitle!.text = define.name;
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, (index: number, item: UiOf<'Holiday/Holiday.lst_tab_item'>) => {
      const { activityId, temActivityDefine: section } = sections[index];
      item.name = `section_${section.id}`;
      item.text = (CharData.isColorGoldSwitch() && section.name2) || section.name;
      item.getChild('icon').url = ActivitySdkNewLogic.getSdkIcon({ id: section.id, icon: section.icon }, OF_ACTIVITY);
      item.showRedPoint(ActivityLogic.isShowRedDot(activityId));
    });
    tabs.numItems = sections.length;
    tabs.selectedIndex = shown ? sections.indexOf(shown) : -1;
    this.showGameRed(game);
    const coin = sections.find((section) => section.temActivityDefine.itemid)?.temActivityDefine.itemid;
    const coins = view.getChild('com_place').getChild('com_coins');
    coins.visible = !!coin;
    if (coin) showPrice(coins, `${GameDataConfig.COST_TYPE_ITEM}:${coin}:${CharData.getResValue(Number(coin))}`);
    view.getChild('com_place').getChild('btn_gamesdrop').visible = !!getDataByDefineType(
      ActivityDefineType.HOLIDAY_COIN,
    );
  }

  private showGameRed(game: ActivityInfo | null): void {
    const button = this.view.getChild('com_place').getChild('btn_games');
    button.visible = !!game;
    button.showRedPoint(!!game && ActivityLogic.isShowRedDot(game.activityId));
  }

  override tick(activity: ActivityInfo): void {
    for (const { activityId } of this.parts.sections) isStart(activityId);
    this.view.getChild('com_place').getChild('text_time').text = timeLeft(activity);
  }
}
