import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { begunEvent } from './drawCosts';
import { InnLogic } from './InnLogic';
import { INN_LEVEL } from './innRules';
import { isLimitedHeroInSenior } from './limitedHero';
import { type PubPage, type PageHolder, pubPages } from './pages';
import { PubLogic } from './PubLogic';
import { PubType } from './PubType';

const PAGES: Record<PageHolder, number> = {
  com_pub: 0,
  com_godhero: 1,
  com_inn: 2,
  com_baye: 3,
  com_limithero: 4,
  com_army: 5,
};
const { HERORECUIT, PUB_INN, PUB_GOD, PUB_CROSS_SERVER } = ActivityDefineType;
const TITLES: Record<number, TextId> = {
  [PubType.Type_Hero]: 110014,
  [PubType.Type_Army]: Text.TROOPS,
  [HERORECUIT]: 713047,
};
const BRINGS_TEXT = 110214;
const REBUILDS = [
  GameEventType.INN_UPDATE,
  GameEventType.PUB_UPDATE,
  GameEventType.ACTIVITY_INIT,
  GameEventType.ACTIVITY_UPDATE,
  GameEventType.ACTIVITY_UPDATE_SUCCESS,
  GameEventType.ACTIVITY_RESULTINFO_UPDATE,
];

interface PubTabEntry {
  kind: number;
  activity: ActivityInfo | null;
}

/**
 * Index of the tab on which the window opens: the tab in the record, otherwise the event of the limited hero if
 * `preferEvent` is true, otherwise the first tab.
 */
export function startTab(
  tabs: readonly PubTabEntry[],
  record: (Partial<ComPublicData> & { defineId?: number | string }) | null,
  preferEvent: boolean,
): number {
  const at = (matches: (tab: PubTabEntry) => boolean, otherwise: number) => {
    const index = tabs.findIndex(matches);
    return index < 0 ? otherwise : index;
  };
  let start = preferEvent ? at(({ kind }) => kind === HERORECUIT, 0) : 0;
  const [word, position] = String(record?.param ?? '').split('_');
  if (word === 'tab') start = Number(position);
  if (record?.tab) start = at(({ activity }) => Number(activity?.activityId) === Number(record.tab), start);
  if (record?.defineId)
    start = at(({ activity }) => Number(activity?.temActivityDefine.id) === Number(record.defineId), start);
  return Number.isInteger(start) && start >= 0 && start < tabs.length ? start : 0;
}

/** The tavern, with a tab for each open kind of recruitment. */
export class PubMain extends QF_Dialog<'Pub/Pubmain'> {
  private m_aryPubType: PubTabEntry[] = [];
  private readonly m_mapPanel = new Map<number, PubPage>();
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

  override onDisplay(record: ComPublicData | null): boolean {
    const back = record?.isPanelBack === true && this.openKind >= 0;
    super.onDisplay(record);
    this.view.setPage('c_act', this.dropsItems);
    InnLogic.sendHeroGetInnInfoReq();
    PubLogic.sendHeroGetRecruitInfoReq();
    this.m_aryPubType = this.openTabs();
    const start = back ? this.m_aryPubType.findIndex(({ kind }) => kind === this.openKind) : -1;
    this.switchTab(start >= 0 ? start : startTab(this.m_aryPubType, record, this.isEventFirst), record);
    for (const event of REBUILDS) GameEventManager.on(event, this, this.update);
    GameEventManager.on(GameEventType.PUB_SHOW, this, this.eventPubShow);
    GameEventManager.on(GameEventType.PUB_SHOW_ANI_END, this, this.eventPubShowAniEnd);
    return true;
  }

  protected override onNewDay(): void {
    InnLogic.sendHeroGetInnInfoReq();
  }

  /**
   * Whether the window opens on the tab of the limited hero's event. False during the tutorial, if the event has no tab
   * of its own, or if only the heroes' tab has a red dot.
   */
  private get isEventFirst(): boolean {
    const waits = (kind: number) => pubPages.get(kind)?.redDot() ?? false;
    return !SysGameConfig.GUIDE_ONGOING && !isLimitedHeroInSenior() && (waits(HERORECUIT) || !waits(PubType.Type_Hero));
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private ClickBtn(): void {
    this.switchTab(this.view.getChild('lst_tab').selectedIndex);
  }

  private eventPubShow(): void {
    this.view.getTransition('ani_recruit').play();
  }

  private get dropsItems(): boolean {
    const exchange = ActivityLogic.inst.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME);
    const drops = exchange?.temActivityDefine?.dropid;
    return splitList(drops).some((entry) => entry.startsWith('3:'));
  }

  private openTabs(): PubTabEntry[] {
    const tabs: PubTabEntry[] = [{ kind: PubType.Type_Hero, activity: null }];
    const troops = [FunctionManageIdx.PUB_ARMY_NORMAL, FunctionManageIdx.PUB_ARMY_SENIOR].some((id) =>
      FunctionManage.inst.IsOpen(id),
    );
    if (troops) tabs.push({ kind: PubType.Type_Army, activity: null });
    for (const kind of isLimitedHeroInSenior()
      ? [PUB_INN, PUB_GOD, PUB_CROSS_SERVER]
      : [HERORECUIT, PUB_INN, PUB_GOD, PUB_CROSS_SERVER]) {
      const activity = begunEvent(kind);
      const early = kind === PUB_INN && PubLogic.inst.m_data.recuitLv < numberSetting(INN_LEVEL);
      if (activity && !early && FunctionManage.inst.IsOpenEx(activity.temActivityPlan.level1))
        tabs.push({ kind, activity });
    }
    return tabs.filter(({ kind }) => pubPages.has(kind));
  }

  /**
   * Updates the tabs after an event has begun or ended. If the tab that the player had open is gone, the last tab
   * opens.
   */
  update(): void {
    this.m_aryPubType = this.openTabs();
    const at = this.m_aryPubType.findIndex(({ kind }) => kind === this.openKind);
    // During a reconnection, events and levels are unknown for a moment: keep the page, because its pool may still be
    // open.
    if (at < 0 && !(ActivityLogic.inst.areKnown && PubLogic.inst.m_data.hasArrived)) return;
    if (at >= 0) this.drawTabs(at);
    else {
      // Closes windows that were opened from the removed page, because its pool is no longer available.
      ManageBasis.PanelManage.closePopupsOver(this);
      this.switchTab(this.m_aryPubType.length - 1);
    }
  }

  private drawTabs(selected: number): void {
    const list = this.view.getChild('lst_tab');
    list.numItems = this.m_aryPubType.length;
    list.selectedIndex = selected;
  }

  private ItemRenderer(index: number, item: UiOf<'Pub/Pubmain.lst_tab_item'>): void {
    const { kind, activity } = this.m_aryPubType[index];
    item.setPage('c_line', index === this.m_aryPubType.length - 1);
    item.getChild('title').text = TITLES[kind]
      ? TemplateReader.getLanguageById(TITLES[kind])
      : (activity?.temActivityDefine.name ?? '');
    item.getChild('img_red').visible = pubPages.get(kind)!.redDot();
    const brings = kind === PubType.Type_Army && this.openKind !== kind ? featuredTroops() : '';
    item.getChild('text_des').text = brings;
    item.setPage('c_text', brings ? 1 : 0);
  }

  switchTab(index: number, record: ComPublicData | null = null): boolean {
    const tab = this.m_aryPubType[index];
    if (!tab) return false;
    this.m_comPanel?.onHide();
    const { holder, make } = pubPages.get(tab.kind)!;
    let page = this.m_mapPanel.get(tab.kind);
    if (!page) this.m_mapPanel.set(tab.kind, (page = this.view.getChild(holder).addChild(make())));
    this.openKind = tab.kind;
    this.m_comPanel = page;
    this.view.setPage('c_type', PAGES[holder]);
    this.resize();
    page.onDisplay(record);
    this.drawTabs(index);
    return true;
  }

  override resize(): void {
    super.resize();
    const page = this.m_comPanel;
    if (!page) return;
    const { width, height } = this.view;
    page.setSize(width, height);
    page.view.setSize(width, height);
    page.resize?.();
  }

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
    Object.assign(PubLogic.inst, { m_randomHero: 0, m_randomArmy: 0, m_randomArmyNormal: 0 });
  }
}

function featuredTroops(): string {
  const hero = TemplateReader.getTemplateById(TemplateReader.HERO, ActivityLogic.getActivityGodRecruitHeroID());
  const troops = hero && TemplateReader.getTemplateById(TemplateReader.ARMY, hero.army2);
  return troops ? TemplateReader.getLanguageById(BRINGS_TEXT, [hero.name, troops.name]) : '';
}
