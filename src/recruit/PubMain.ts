import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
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
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { begunEvent } from './openPools';
import { InnLogic } from './InnLogic';
import { isLimitedHeroInSenior } from './limitedHero';
import { type PubPage, type PageHolder, pubPages } from './pages';
import { PubLogic } from './PubLogic';
import { PubType } from './PubType';

/** Pages of the controller `c_type`: the holder that is visible. */
const PAGE_OF_HOLDER: Record<PageHolder, number> = {
  com_pub: 0,
  com_godhero: 1,
  com_inn: 2,
  com_baye: 3,
  com_limithero: 4,
  com_army: 5,
};
const { HERORECUIT, PUB_INN, PUB_GOD, PUB_CROSS_SERVER } = ActivityDefineType;
/** Titles of tabs by kind. Other tabs have the name of their event as title. */
const TITLES: Record<number, TextId> = {
  [PubType.Type_Hero]: 110014,
  [PubType.Type_Army]: Text.TROOPS,
  [HERORECUIT]: 713047,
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

const TROOP_FUNCTIONS = [FunctionManageIdx.PUB_ARMY_NORMAL, FunctionManageIdx.PUB_ARMY_SENIOR];

/** A tab: `kind` is a `PubType` or an `ActivityDefineType`. Permanent tabs have no activity. */
interface PubTabEntry {
  kind: number;
  activity: ActivityInfo | null;
}

/**
 * The tavern, with a tab for each open kind of recruitment. `switchTab` opens a tab and its page. `update` redraws the
 * tabs, since they open and close with the events. The pages draw heroes and troops; they fire `PUB_SHOW` when a draw
 * begins and `PUB_SHOW_ANI_END` when its rewards have been shown.
 */
export class PubMain extends QF_Dialog<'Pub/Pubmain'> {
  /** The open tabs in their order. */
  private m_aryPubType: PubTabEntry[] = [];
  /** Pages by the kind of their tab. A page is created when its tab is opened for the first time. */
  private readonly m_mapPanel = new Map<number, PubPage>();
  /** Kind of the open tab; -1 for none. */
  private openKind = -1;
  /** The open page. The tutorial searches for its targets in this object. */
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

  /** Shows the tavern, where the player draws heroes and troops. */
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    this.view.setPage('c_act', this.drawsBringItems);
    InnLogic.sendHeroGetInnInfoReq();
    PubLogic.sendHeroGetRecruitInfoReq();
    this.m_aryPubType = this.openTabs();

    // The tab that was open before another window covered this one, otherwise the tab that `startTab` selects.
    const previousTab = this.indexOfOpenTab;
    const isReopened = record?.isPanelBack === true && previousTab >= 0;
    this.switchTab(isReopened ? previousTab : startTab(this.m_aryPubType, record, this.isEventFirst), record);

    for (const event of TAB_EVENTS) GameEventManager.on(event, this, this.update);
    GameEventManager.on(GameEventType.PUB_SHOW, this, this.eventPubShow);
    GameEventManager.on(GameEventType.PUB_SHOW_ANI_END, this, this.eventPubShowAniEnd);
    return true;
  }

  private get indexOfOpenTab(): number {
    return this.m_aryPubType.findIndex(({ kind }) => kind === this.openKind);
  }

  /**
   * Whether the window opens on the tab of the limited hero's event. False during the tutorial, if the event has no tab
   * of its own, or if only the heroes' tab has a red dot.
   */
  private get isEventFirst(): boolean {
    const hasRedDot = (kind: number) => pubPages.get(kind)?.redDot() ?? false;
    const isEventPossible = !SysGameConfig.GUIDE_ONGOING && !isLimitedHeroInSenior();
    return isEventPossible && (hasRedDot(HERORECUIT) || !hasRedDot(PubType.Type_Hero));
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Whether draws also bring items for a running exchange event. Its column `dropid` has the form "type:id,…". */
  private get drawsBringItems(): boolean {
    const exchange = ActivityLogic.inst.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME);
    const drops = exchange?.temActivityDefine?.dropid;
    return splitList(drops).some((entry) => entry.startsWith(`${GameDataConfig.COST_TYPE_ITEM}:`));
  }

  /** Tabs that are open to the player: heroes, troops, and the events that have begun. */
  private openTabs(): PubTabEntry[] {
    const tabs: PubTabEntry[] = [{ kind: PubType.Type_Hero, activity: null }];
    const hasTroopPool = TROOP_FUNCTIONS.some((id) => FunctionManage.inst.IsOpen(id));
    if (hasTroopPool) tabs.push({ kind: PubType.Type_Army, activity: null });
    for (const kind of [HERORECUIT, PUB_INN, PUB_GOD, PUB_CROSS_SERVER]) {
      const activity = openEvent(kind);
      if (activity) tabs.push({ kind, activity });
    }
    return tabs.filter(({ kind }) => pubPages.has(kind));
  }

  protected override onNewDay(): void {
    InnLogic.sendHeroGetInnInfoReq();
  }

  /**
   * Updates the tabs after an event has begun or ended. If the tab that the player had open is gone, the last tab
   * opens.
   */
  update(): void {
    this.m_aryPubType = this.openTabs();
    const openTab = this.indexOfOpenTab;
    if (openTab >= 0) {
      this.drawTabs(openTab);
      return;
    }
    // During a reconnection, events and levels are unknown for a moment: keep the page, because its pool may still be
    // open.
    const areTabsKnown = ActivityLogic.inst.areKnown && PubLogic.inst.m_data.hasArrived;
    if (!areTabsKnown) return;
    // Closes windows that were opened from the removed page, because its pool is no longer available.
    ManageBasis.PanelManage.closePopupsOver(this);
    this.switchTab(this.m_aryPubType.length - 1);
  }

  private drawTabs(selected: number): void {
    const list = this.view.getChild('lst_tab');
    list.numItems = this.m_aryPubType.length;
    list.selectedIndex = selected;
  }

  /** Draws a tab. The tab of the troops names the troop type that comes with the event's hero, unless it is selected. */
  private ItemRenderer(index: number, item: UiOf<'Pub/Pubmain.lst_tab_item'>): void {
    const { kind, activity } = this.m_aryPubType[index];
    const isLast = index === this.m_aryPubType.length - 1;
    item.setPage('c_line', isLast);
    item.getChild('title').text = TITLES[kind]
      ? TemplateReader.getLanguageById(TITLES[kind])
      : (activity?.temActivityDefine.name ?? '');
    item.getChild('img_red').visible = pubPages.get(kind)!.redDot();
    const isSelected = this.openKind === kind;
    const troopText = kind === PubType.Type_Army && !isSelected ? featuredTroopText() : '';
    item.getChild('text_des').text = troopText;
    item.setPage('c_text', !!troopText);
  }

  private ClickBtn(): void {
    this.switchTab(this.view.getChild('lst_tab').selectedIndex);
  }

  /**
   * Opens a tab. `record` is that of the window if the window has just opened. Returns false if there is no such tab.
   */
  switchTab(index: number, record: ComPublicData | null = null): boolean {
    const tab = this.m_aryPubType[index];
    if (!tab) return false;
    this.m_comPanel?.onHide();

    const { holder, make } = pubPages.get(tab.kind)!;
    const page = this.m_mapPanel.get(tab.kind) ?? this.view.getChild(holder).addChild(make());
    this.m_mapPanel.set(tab.kind, page);
    this.openKind = tab.kind;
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

  private eventPubShow(): void {
    this.view.getTransition('ani_recruit').play();
  }

  /**
   * Called when the rewards of a draw have been shown. If the draw has raised the recruit level, shows the new level.
   */
  private eventPubShowAniEnd(): void {
    const { m_data: data } = PubLogic.inst;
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

/**
 * Index of the tab on which the window opens. The record can name it by the kind of its event (`defineId`), by the id
 * of its event (`tab`) or by its position (`param` "tab_1"). Otherwise this is the event of the limited hero if
 * `preferEvent` is true, else the first tab.
 */
export function startTab(
  tabs: readonly PubTabEntry[],
  record: (Partial<ComPublicData> & { defineId?: number | string }) | null,
  preferEvent: boolean,
): number {
  const { defineId: eventKind, tab: eventId, param = '' } = record ?? {};
  const isOfKind = ({ activity }: PubTabEntry) => Number(activity?.temActivityDefine.id) === Number(eventKind);
  const isOfEvent = ({ activity }: PubTabEntry) => Number(activity?.activityId) === Number(eventId);
  if (eventKind && tabs.some(isOfKind)) return tabs.findIndex(isOfKind);
  if (eventId && tabs.some(isOfEvent)) return tabs.findIndex(isOfEvent);
  const [keyword, position] = String(param).split('_');
  if (keyword === 'tab') return tabs[Number(position)] ? Number(position) : 0;
  const tabOfLimitedHero = tabs.findIndex(({ kind }) => kind === HERORECUIT);
  return preferEvent && tabOfLimitedHero >= 0 ? tabOfLimitedHero : 0;
}

/** The event of a tab if the player can take part in it now, otherwise null. */
function openEvent(kind: number): ActivityInfo | null {
  if (kind === HERORECUIT && isLimitedHeroInSenior()) return null;
  const event = begunEvent(kind);
  if (!event || !FunctionManage.inst.IsOpenEx(event.temActivityPlan.level1)) return null;
  return kind === PUB_INN && !InnLogic.isLevelReached ? null : event;
}

/** Text that names an event's hero and the troop type that comes with him. Empty without such an event. */
function featuredTroopText(): string {
  const hero = TemplateReader.getTemplateById(TemplateReader.HERO, ActivityLogic.getActivityGodRecruitHeroID());
  const troop = hero && TemplateReader.getTemplateById(TemplateReader.ARMY, hero.army2);
  return troop ? TemplateReader.getLanguageById(BRINGS_TEXT, [hero.name, troop.name]) : '';
}
