import { ActivityLogic } from '../../activity/ActivityLogic';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Proto } from '../../proto/Proto';
import type { Page } from '../../ui/framework/Page';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CrossHegemonyCom } from './CrossHegemonyCom';
import { CrossPersonalCom } from './CrossPersonalCom';
import { CrossRankCom } from './CrossRankCom';
import { FourWarWgbyData, SeasonPage } from './FourWarWgbyData';
import { SeasonTabList } from './SeasonTabList';
import { seasonActivity } from './seasonTime';
import { tabsOf } from './seasonTabs';

const { API } = Proto;
/** `missiontype` of a goal that all four servers reach together. */
const SHARED_GOAL = 0;

const KINDS = [SeasonPage.MISSIONS, SeasonPage.ACHIEVEMENTS, SeasonPage.RANKINGS] as const;

/**
 * Window with the missions, achievements and rankings of a season (contest of four servers). The player selects one of
 * these three kinds at the top (`chooseKind`), and one of its tabs at the left (`SeasonTabList`). `showPage` then shows
 * the content of the tab.
 */
export class CrossSupremacy extends QF_Window<'ActivityCross/CrossAchieve'> {
  /** Which of the three kinds is shown. */
  private m_selectType = SeasonPage.MISSIONS;
  private readonly tabs: SeasonTabList;
  /** The pages of the window. Each page is created when it is first shown. */
  private readonly pages: { goal?: CrossHegemonyCom; personal?: CrossPersonalCom; ranking?: CrossRankCom } = {};
  /** The page that is shown now. */
  private page: Page | null = null;

  constructor() {
    super('ActivityCross/CrossAchieve');
    const { view } = this;
    this.tabs = new SeasonTabList(view.getChild('lst_tab'), () => this.showPage());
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
    GameEventManager.on(GameEventType.FOURWAR_WGBY_GET_REWARDS, this, this.onClaimed);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.closeAtEnd);
    return true;
  }

  /** Shows the tabs of the missions, achievements or rankings. */
  private chooseKind(kind: SeasonPage): void {
    this.m_selectType = kind;
    this.showRedDots();
    this.tabs.show(tabsOf(kind));
  }

  /** Shows the content of the selected tab. */
  private showPage(): void {
    const previousPage = this.page;
    const newPage = this.filledPage();
    if (!newPage) return;
    this.page = newPage;
    if (previousPage !== newPage) previousPage?.onHide();
    const place = this.view.getChild('gp_point');
    place.component = newPage;
    newPage.setSize(place.width, place.height);
  }

  /** Fills the page that belongs to the selected tab, and returns it. Null if the tab has no content. */
  private filledPage(): Page | null {
    const { pages } = this;
    const { selectedTab, selectedChain, m_Tab } = this.tabs;
    const { missions, ranking } = selectedTab ?? {};
    if (ranking) {
      pages.ranking ??= new CrossRankCom();
      pages.ranking.show({ info: ranking });
      return pages.ranking;
    }

    const goal = missions?.[0];
    // A goal that is shared by all players has a page of its own. The player's own missions are listed together.
    if (goal?.missiontype === SHARED_GOAL) {
      pages.goal ??= new CrossHegemonyCom();
      pages.goal.show({ info: goal, selectTab: m_Tab });
      return pages.goal;
    }

    if (!missions && !selectedChain) return null;
    pages.personal ??= new CrossPersonalCom(() => this.closeInterface());
    // Of a chain of achievements, only the next one is shown.
    pages.personal.show(
      missions
        ? { type: 'mis', aryInfo: missions }
        : { type: 'ach', aryInfo: [FourWarWgbyData.inst.getcurlineAchieve(selectedChain!)] },
    );
    return pages.personal;
  }

  /** Shows a red dot on the kinds where the player can claim something. */
  private showRedDots(): void {
    const kinds = this.view.getChild('text_tab2');
    for (const kind of KINDS) kinds.getChildAt(kind - 1)?.showRedPoint(FourWarWgbyData.inst.getIsShowRedP(kind));
  }

  /** Called when the progress has changed. */
  private refresh(): void {
    this.showRedDots();
    this.tabs.draw();
  }

  private onClaimed(): void {
    this.showRedDots();
    this.tabs.openNextReward();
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

  override onHide(): void {
    super.onHide();
    this.page?.onHide();
  }
}
