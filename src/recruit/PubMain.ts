import { getActivityGodRecruitHeroID } from '../activity/featured';
import { PubData } from './PubData';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { ActivityLogic } from '../activity/ActivityLogic';
import { GameDataConfig } from '../core/GameDataConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { InnLogic } from './InnLogic';
import { isLimitedHeroInSenior } from './limitedHero';
import { type PubPage, type PageHolder, pubPages } from './pages';
import { PubLogic } from './PubLogic';
import { PubType } from './PubType';
import { availableTabs, startTab, type TavernTab, titleOfTab } from './tavernTabs';

/** Pages of the controller `c_type`: the holder that is visible. */
const PAGE_OF_HOLDER: Record<PageHolder, number> = {
  com_pub: 0,
  com_godhero: 1,
  com_inn: 2,
  com_baye: 3,
  com_limithero: 4,
  com_army: 5,
};
const BRINGS_TEXT = 110214;
/** Events after which tabs may open or close, or their red dots may change. */
const TAB_EVENTS = [
  GameEventType.INN_UPDATE,
  GameEventType.PUB_UPDATE,
  GameEventType.ACTIVITY_INIT,
  GameEventType.ACTIVITY_UPDATE,
  GameEventType.ACTIVITY_UPDATE_SUCCESS,
  GameEventType.ACTIVITY_RESULTINFO_UPDATE,
];

/**
 * The tavern, where the player draws random heroes and troops. `availableTabs` lists its tabs, and `switchTab` opens
 * one with its page. Tabs come and go with the events, so `update` draws them again after each change.
 *
 * When the player draws on a page, `PUB_SHOW` starts an animation here, and `PUB_SHOW_ANI_END` tells that the rewards
 * have been shown.
 */
export class PubMain extends QF_Dialog<'Pub/Pubmain'> {
  /** The tabs that the player can open now. */
  private m_aryPubType: TavernTab[] = [];
  /** Pages by the kind of their tab. A page is created when its tab is opened for the first time. */
  private readonly m_mapPanel = new Map<number, PubPage>();
  /** Kind of the selected tab; -1 for none. */
  private selectedKind = -1;
  /** The page of the selected tab. The tutorial searches for its targets in this object. */
  m_comPanel: PubPage | null = null;

  constructor() {
    super('Pub/Pubmain');
    this.no_bars = true;
    const { view } = this;
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('lod_bg').url = ResConfig.getPubShowBg();
    const list = view.getChild('lst_tab');
    list.setRenderer(this, this.ItemRenderer);
    list.on('clickitem', this, this.ClickBtn);
  }

  /** Opens the tavern with the tab that `record` names, and requests the state of the inn and of the pools. */
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    // A hint that draws also bring items for a running exchange event.
    this.view.setPage('c_act', this.drawsBringItems);
    InnLogic.sendHeroGetInnInfoReq();
    PubLogic.sendHeroGetRecruitInfoReq();
    this.m_aryPubType = availableTabs();

    // After another window has covered the tavern, the same tab opens again.
    const previousTab = this.selectedIndex;
    const isReopened = record?.isPanelBack === true && previousTab >= 0;
    this.switchTab(isReopened ? previousTab : startTab(this.m_aryPubType, record, this.isEventFirst), record);

    for (const event of TAB_EVENTS) GameEventManager.on(event, this, this.update);
    GameEventManager.on(GameEventType.PUB_SHOW, this, this.eventPubShow);
    GameEventManager.on(GameEventType.PUB_SHOW_ANI_END, this, this.eventPubShowAniEnd);
    return true;
  }

  /** Whether draws also bring items for a running exchange event. Its column `dropid` has the form "type:id,…". */
  private get drawsBringItems(): boolean {
    const exchange = ActivityLogic.inst.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME);
    const drops = exchange?.temActivityDefine?.dropid;
    return splitList(drops).some((entry) => entry.startsWith(`${GameDataConfig.COST_TYPE_ITEM}:`));
  }

  /**
   * Whether the window opens on the tab of the limited hero's event. False during the tutorial, if the event has no tab
   * of its own, or if only the heroes' tab has a red dot.
   */
  private get isEventFirst(): boolean {
    const hasRedDot = (kind: number) => pubPages.get(kind)?.redDot() ?? false;
    const isEventPossible = !SysGameConfig.GUIDE_ONGOING && !isLimitedHeroInSenior();
    return isEventPossible && (hasRedDot(ActivityDefineType.HERORECUIT) || !hasRedDot(PubType.Type_Hero));
  }

  /** Opens a tab. `record` is that of the window if it has just opened. Returns false if there is no such tab. */
  switchTab(index: number, record: ComPublicData | null = null): boolean {
    const tab = this.m_aryPubType[index];
    if (!tab) return false;
    this.m_comPanel?.onHide();

    const { holder, make } = pubPages.get(tab.kind)!;
    const page = this.m_mapPanel.get(tab.kind) ?? this.view.getChild(holder).addChild(make());
    this.m_mapPanel.set(tab.kind, page);
    this.selectedKind = tab.kind;
    this.m_comPanel = page;
    this.view.setPage('c_type', PAGE_OF_HOLDER[holder]);
    this.resize();
    page.onDisplay(record);
    this.drawTabs(index);
    return true;
  }

  /** Adapts the open page to the size of the window. */
  override resize(): void {
    super.resize();
    const page = this.m_comPanel;
    if (!page) return;
    const { width, height } = this.view;
    page.setSize(width, height);
    page.view.setSize(width, height);
    page.resize?.();
  }

  /** Updates the tabs after an event has begun or ended. If the selected tab is gone, opens the last one. */
  update(): void {
    this.m_aryPubType = availableTabs();
    const index = this.selectedIndex;
    if (index >= 0) {
      this.drawTabs(index);
      return;
    }
    // During a reconnection, events and levels are unknown for a moment: keep the page, because its pool may still be
    // open.
    const areTabsKnown = ActivityLogic.inst.areKnown && PubData.current.hasArrived;
    if (!areTabsKnown) return;
    // Closes windows that were opened from the removed page, because its pool is no longer available.
    ManageBasis.PanelManage.closePopupsOver(this);
    this.switchTab(this.m_aryPubType.length - 1);
  }

  /** Index of the selected tab; -1 if the player can no longer open it. */
  private get selectedIndex(): number {
    return this.m_aryPubType.findIndex(({ kind }) => kind === this.selectedKind);
  }

  private drawTabs(selected: number): void {
    const list = this.view.getChild('lst_tab');
    list.numItems = this.m_aryPubType.length;
    list.selectedIndex = selected;
  }

  /**
   * Draws a tab. The tab of the troops names the troop type that comes with the event's hero, unless it is selected.
   */
  private ItemRenderer(index: number, item: UiOf<'Pub/Pubmain.lst_tab_item'>): void {
    const tab = this.m_aryPubType[index];
    const isLast = index === this.m_aryPubType.length - 1;
    item.setPage('c_line', isLast);
    item.getChild('title').text = titleOfTab(tab);
    item.getChild('img_red').visible = pubPages.get(tab.kind)!.redDot();
    const isSelected = this.selectedKind === tab.kind;
    const troopText = tab.kind === PubType.Type_Army && !isSelected ? featuredTroopText() : '';
    item.getChild('text_des').text = troopText;
    item.setPage('c_text', !!troopText);
  }

  private ClickBtn(): void {
    this.switchTab(this.view.getChild('lst_tab').selectedIndex);
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  protected override onNewDay(): void {
    InnLogic.sendHeroGetInnInfoReq();
  }

  private eventPubShow(): void {
    this.view.getTransition('ani_recruit').play();
  }

  /** If a draw has raised the recruit level, shows the new level after the rewards. */
  private eventPubShowAniEnd(): void {
    const data = PubData.current;
    if (!data.isLevelUp) return;
    data.isLevelUp = false;
    openPanel(PanelManageIdx.PUB_FEED_UPDATE);
  }

  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    guideDone();
  }

  override onHide(): void {
    super.onHide();
    this.m_comPanel?.onHide();
    // Other random heroes and troop types are shown when the tavern opens again.
    Object.assign(PubLogic.inst, { m_randomHero: 0, m_randomArmy: 0, m_randomArmyNormal: 0 });
  }
}

/** Text that names an event's hero and the troop type that comes with him. Empty without such an event. */
function featuredTroopText(): string {
  const hero = TemplateReader.getTemplateById(TemplateReader.HERO, getActivityGodRecruitHeroID());
  const troop = hero && TemplateReader.getTemplateById(TemplateReader.ARMY, hero.army2);
  return troop ? TemplateReader.getLanguageById(BRINGS_TEXT, [hero.name, troop.name]) : '';
}
