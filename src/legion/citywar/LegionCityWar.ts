import { explain } from '../../core/explain';
import { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { PageHost } from '../PageHost';
import { LEGION_CITY_WAR_TAB as Tab } from './LEGION_CITY_WAR_TAB';
import { ENTRIES, type Entry } from './warPages';

/** Kind and position of the red dot on a tab. */
const RED_DOT_KIND = 2;
const RED_DOT_X = -5;
const NO_NEWS = 0;

/** Events that may change the red dots and news of the tabs. */
const TAB_EVENTS = [
  E.EVENT_PUBLIC_TIMER_1S,
  E.LEGION_TF_UPDATE,
  E.LEGION_HARVEST_UPDATE,
  E.CITY_UPDATE,
  E.LEGION_ZP_UPDATE,
  E.LEGION_TF_VIEW_STATE,
  E.LEGION_MISSION_DAILY_UPDATE,
] as const;

/**
 * Main window for the legion's wars, with a tab and a page for each topic (`ENTRIES`): the map of all cities, the NPC
 * armies that attack them, missions, crusades (planned attacks) and the wheel of fortune. `updateType` opens a page,
 * and `drawTabs` updates the red dots of the tabs after each event that can change them.
 */
export class LegionCityWar extends QF_Dialog<'Legion/com_main'> {
  private openEntries: Entry[] = [];
  private readonly pages = new PageHost(
    this.view.getChild('lod_com'),
    ENTRIES.map(({ make }) => make),
  );

  constructor() {
    super('Legion/com_main');
    const list = this.view.getChild('list_fun');
    list.setRenderer(this, this.onRenderTypeItem);
    list.on('clickitem', this, () => this.updateType(this.openEntries[list.selectedIndex].tab));
  }

  /** Opens the requested page, or the map if the player has not unlocked that page. Only members of a legion may enter. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!LegionData.isHaveLegion()) {
      prompt(Text.IN_NO_LEGION);
      openPanel(P.LEGION_LIST_WND);
      return false;
    }
    super.onDisplay(record);

    this.openEntries = ENTRIES.filter(({ functionId }) => FunctionManage.inst.IsOpen(functionId));
    const requestedTab = Number(record?.tab) || Tab.MAP;
    const isOpen = requestedTab === Tab.MAP || this.openEntries.some(({ tab }) => tab === requestedTab);
    if (!isOpen) prompt(Text.PAGE_NOT_OPEN);
    this.updateType(isOpen ? requestedTab : Tab.MAP);

    GameEventManager.on(E.LEGION_EXIT, this, this.exitLegion);
    GameEventManager.on(E.LEGION_TF_SELECT_TAB, this, this.updateType);
    for (const event of TAB_EVENTS) GameEventManager.on(event, this, () => timer.callLater(this, this.drawTabs));
    return true;
  }

  protected override belongingsChanged(): void {
    this.drawTabs();
  }

  /** Opens a page, unless it is open already. */
  private updateType(tab: Tab): void {
    if (this.pages.current !== tab) {
      const record = new ComPublicData();
      // If a crusade (planned attack) has news that the player has not seen, the page of the crusades selects its city.
      if (tab === Tab.TF) {
        // `getTFShowBubbleState` sets the city's id.
        const cityWithNews = { cityID: 0 };
        const hasNews = LegionLogic.getTFShowBubbleState(cityWithNews) > 0;
        if (hasNews) record.tab = cityWithNews.cityID;
      }

      this.view.setPage('c_type', tab);
      // Only the map hangs in the war room.
      if (this.m_bg) this.m_bg.url = tab === Tab.MAP ? ResConfig.getLegionInfoMapBg() : ResConfig.getDialogBg();
      this.pages.show(tab, record);
    }
    this.drawTabs();
  }

  private drawTabs(): void {
    const list = this.view.getChild('list_fun');
    const openIndex = this.openEntries.findIndex(({ tab }) => tab === this.pages.current);
    list.numItems = this.openEntries.length;
    list.selectedIndex = Math.max(0, openIndex);
  }

  /** Shows a tab with its red dot, and what is new there: a crusade, or gold to earn against NPC armies. */
  private onRenderTypeItem(index: number, item: UiOf<'Legion/com_main.list_fun_item'>): void {
    const { tab, functionId, icon, hasRedDot } = this.openEntries[index];
    item.name = `tab_${Tab[tab]}`;
    item.getChild('title').text = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, functionId)?.name ?? '';
    item.getChild('icon').url = ResConfig.getLegionCityWarIcon(icon);

    const isForCrusades = tab === Tab.TF;
    item.setPage('c_crusade', isForCrusades ? LegionLogic.getTFShowBubbleState() : NO_NEWS);
    const isForNpcArmies = tab === Tab.MJGC;
    const goldToEarn = isForNpcArmies ? CityData.inst.BtnIsShowBubble() : 0;
    item.getChild('com_gold').visible = goldToEarn > 0;
    item.getChild('com_gold').getChild('title').text = `+${goldToEarn}`;
    item.showRedPoint(hasRedDot(), RED_DOT_KIND, RED_DOT_X);
  }

  override resize(): void {
    super.resize();
    this.pages?.resize();
  }

  override onClickHelp(): void {
    explain(ENTRIES[this.pages.current].help, this.m_btnHelp);
  }

  /** Returns to the window from which the player came. */
  private exitLegion(): void {
    ManageBasis.PanelManage.closePopupsOver(this);
    this.closeInterfaceAndRestore();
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
