import { ActivityLogic } from '../activity/ActivityLogic';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import type { Page } from '../ui/framework/Page';
import { QF_Window } from '../ui/framework/QF_Window';
import { CrossHegemonyCom } from './CrossHegemonyCom';
import { CrossPersonalCom } from './CrossPersonalCom';
import { CrossRankCom } from './CrossRankCom';
import { type Achievement, FourWarWgbyData, SeasonPage } from './FourWarWgbyData';
import { seasonActivity } from './seasonTime';
import { isClaimable, type Tab, tabsOf } from './seasonTabs';

const { API } = Proto;
/** Height in pixels of a tab without its list of chains. */
const FOLDED_TAB_HEIGHT = 60;
/** Distance in pixels from the top of a tab to its list of chains. */
const TAB_HEADER_HEIGHT = 62;

/** `missiontype` of a goal that all four servers reach together. */
const SHARED_GOAL = 0;

type Item = UiOf<'ActivityCross/CrossAchieve.lst_tab_item'>;
type SubItem = UiOf<'ActivityCross/sub_tab'>;

/**
 * Window with the missions, achievements and rankings of a season (contest of four servers). Each of these three kinds
 * has its tabs on the left side. An achievement tab also lists its chains: achievements that must be claimed one after
 * another.
 */
export class CrossSupremacy extends QF_Window<'ActivityCross/CrossAchieve'> {
  /** Which of the three kinds is shown. */
  private m_selectType = SeasonPage.MISSIONS;
  /** The tabs of this kind. */
  private m_aryTab: Tab[] = [];
  /** Number of the selected tab, from 1. */
  private m_Tab = 0;
  /** Number of the selected chain of achievements, from 1; 0 if none was selected yet. */
  private m_smallTab = 0;
  /** Whether the selected achievement tab shows its list of chains. */
  private isUnfolded = false;
  /** The pages of the window. Each page is created when it is first shown. */
  private readonly pages: { goal?: CrossHegemonyCom; personal?: CrossPersonalCom; ranking?: CrossRankCom } = {};
  /** The page that is shown now. */
  private page: Page | null = null;

  constructor() {
    super('ActivityCross/CrossAchieve');
    const { view } = this;
    view.getChild('lst_tab').setRenderer(this, this.drawTab);
    const kinds = view.getChild('text_tab2');
    kinds.on('clickitem', this, () => this.chooseKind(kinds.selectedIndex + 1));
  }

  /** Opens the missions. Outside a season the window does not open. */
  override onDisplay(): boolean {
    const activity = seasonActivity();
    if (!activity) return false;
    super.onDisplay();
    // Hides the season's red dot for today.
    ActivityLogic.inst.openActionWnd(activity.activityId);
    this.view.getChild('text_tab2').selectedIndex = 0;
    this.chooseKind(SeasonPage.MISSIONS);
    GameEventManager.onMsg(API.ProtoFourWar_FourWarWgbyReq, this, this.refresh, []);
    GameEventManager.on(GameEventType.FOURWAR_WGBY_GET_REWARDS, this, this.openNextReward);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.closeAtEnd);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.page?.onHide();
  }

  protected override onNewDay(): void {
    if (this.m_selectType === SeasonPage.RANKINGS) this.showPage();
  }

  /**
   * Closes the window when the season (contest of four servers) ends. Rewards that were not claimed are sent by mail.
   */
  private closeAtEnd(): void {
    if (ActivityLogic.inst.areKnown && !seasonActivity()) this.closeWithPopups();
  }

  /** Lists the tabs of missions, achievements or rankings. Opens the first tab with something to claim. */
  private chooseKind(kind: SeasonPage): void {
    this.m_selectType = kind;
    this.m_smallTab = 0;
    this.m_Tab = 0;
    this.isUnfolded = false;
    this.m_aryTab = tabsOf(kind);
    this.showKinds();
    const firstClaimable = this.m_aryTab.findIndex(isClaimable);
    this.openTab(Math.max(0, firstClaimable));
    const list = this.view.getChild('lst_tab');
    list.scrollToView(list.selectedIndex);
  }

  /** Shows a red dot on the kinds where the player can claim something. */
  private showKinds(): void {
    const kinds = this.view.getChild('text_tab2');
    for (const kind of [SeasonPage.MISSIONS, SeasonPage.ACHIEVEMENTS, SeasonPage.RANKINGS] as const)
      kinds.getChildAt(kind - 1)?.showRedPoint(FourWarWgbyData.inst.getIsShowRedP(kind));
  }

  /** The chains of the selected achievement tab. */
  private get chains(): Achievement[][] {
    return [...(this.m_aryTab[this.m_Tab - 1]?.achievements?.mapBTab?.values() ?? [])];
  }

  /** Called for a tap on a tab. A tap on the open achievement tab only folds or unfolds its list of chains. */
  private onClickTab(index: number): void {
    const isOpen = this.m_Tab === index + 1;
    const hasChains = this.m_smallTab > 0;
    if (isOpen && hasChains) {
      this.isUnfolded = !this.isUnfolded;
      this.showSelectedTab();
    } else this.openTab(index);
  }

  /** Opens a tab. On an achievement tab, also opens the first chain with something to claim. */
  private openTab(index: number): void {
    this.m_Tab = index + 1;
    this.isUnfolded = true;
    if (this.m_selectType === SeasonPage.ACHIEVEMENTS) this.m_smallTab = this.firstClaimableChain();
    this.showSelectedTab();
  }

  private showSelectedTab(): void {
    const index = this.m_Tab - 1;
    const list = this.view.getChild('lst_tab');
    this.drawTabs();
    list.selectedIndex = index;
    list.scrollToView(index);
    this.showPage();
  }

  /** Number of the first chain with something to claim; 1 if there is none. */
  private firstClaimableChain(): number {
    const { inst } = FourWarWgbyData;
    const index = this.chains.findIndex((chain) => inst.getIsShowRedpSingle(inst.getcurlineAchieve(chain)));
    return Math.max(0, index) + 1;
  }

  private drawTabs(): void {
    this.view.getChild('lst_tab').numItems = this.m_aryTab.length;
  }

  /**
   * Draws a tab. The selected achievement tab has an arrow. While it is unfolded, it lists its chains: achievements
   * that must be claimed one after another.
   */
  private drawTab(index: number, item: Item): void {
    const tab = this.m_aryTab[index];
    const isSelected = index === this.m_Tab - 1;
    const canUnfold = this.m_selectType === SeasonPage.ACHIEVEMENTS && isSelected && this.chains.length > 0;
    const isUnfolded = canUnfold && this.isUnfolded;
    item.name = `tab_${index}`;
    item.getChild('text_tab').text = tab.title;
    item.setPage('c_style', tab.style);
    item.setPage('c_red', isClaimable(tab));
    item.setPage('c_tips', canUnfold);
    item.setPage('c_icon', isUnfolded);
    const select = item.getChild('btn_select');
    select.offAll(this);
    select.onSwitch(this, () => this.onClickTab(index));
    this.listChains(item, isUnfolded ? this.chains : []);
  }

  /** Lists the chains below the title of their tab, which grows with them. */
  private listChains(item: Item, chains: readonly Achievement[][]): void {
    const list = item.getChild('lst_tab');
    const hasChains = chains.length > 0;
    list.itemRenderer = (index: number, row: SubItem) => this.drawSubTab(index, row, chains[index]);
    list.numItems = chains.length;
    list.visible = hasChains;
    if (hasChains) list.resizeToFit();
    list.selectedIndex = hasChains ? this.m_smallTab - 1 : -1;
    item.height = hasChains ? TAB_HEADER_HEIGHT + list.height : FOLDED_TAB_HEIGHT;
  }

  /** Shows the achievement that the player can claim next in a chain. A tap opens it. */
  private drawSubTab(index: number, row: SubItem, chain: readonly Achievement[]): void {
    const { inst } = FourWarWgbyData;
    const achievement = inst.getcurlineAchieve(chain);
    row.getChild('text_tab').text = achievement.name;
    row.setPage('c_red', inst.getIsShowRedpSingle(achievement));
    row.offAll(this);
    row.onClick(this, () => {
      this.m_smallTab = index + 1;
      this.showPage();
    });
  }

  /** Shows the content of the selected tab. */
  private showPage(): void {
    const previousPage = this.page;
    const newPage = this.filledPage(this.m_aryTab[this.m_Tab - 1]);
    if (!newPage) return;
    this.page = newPage;
    if (previousPage !== newPage) previousPage?.onHide();
    const place = this.view.getChild('gp_point');
    place.component = newPage;
    newPage.setSize(place.width, place.height);
  }

  /** Fills the page that belongs to a tab, and returns it. Null if the tab has no content. */
  private filledPage({ missions, ranking }: Partial<Tab> = {}): Page | null {
    const { pages } = this;
    if (ranking) {
      pages.ranking ??= new CrossRankCom();
      pages.ranking.show({ info: ranking });
      return pages.ranking;
    }
    const goal = missions?.[0];
    // A goal that is shared by all players has a page of its own. The player's own missions are listed together.
    if (goal?.missiontype === SHARED_GOAL) {
      pages.goal ??= new CrossHegemonyCom();
      pages.goal.show({ info: goal, selectTab: this.m_Tab });
      return pages.goal;
    }
    const selectedChain = this.chains[this.m_smallTab - 1];
    if (!missions && !selectedChain) return null;
    pages.personal ??= new CrossPersonalCom(() => this.closeInterface());
    // Of a chain of achievements, only the next one is shown.
    pages.personal.show(
      missions
        ? { type: 'mis', aryInfo: missions }
        : { type: 'ach', aryInfo: [FourWarWgbyData.inst.getcurlineAchieve(selectedChain)] },
    );
    return pages.personal;
  }

  /** Called when the progress has changed. */
  private refresh(): void {
    this.showKinds();
    this.drawTabs();
  }

  /** After a claim, opens the next tab with something to claim. */
  private openNextReward(): void {
    this.showKinds();
    const nextClaimable = this.m_aryTab.findIndex(isClaimable);
    const currentTab = this.m_Tab - 1;
    this.openTab(nextClaimable < 0 ? currentTab : nextClaimable);
  }
}
