import { ActivityLogic } from '../activity/ActivityLogic';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import type { RowOf } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import type { Page } from '../ui/framework/Page';
import { QF_Window } from '../ui/framework/QF_Window';
import { CrossHegemonyCom } from './CrossHegemonyCom';
import { CrossPersonalCom } from './CrossPersonalCom';
import { CrossRankCom } from './CrossRankCom';
import { type Achievement, type AchievementTab, FourWarWgbyData, type Mission, SeasonPage } from './FourWarWgbyData';
import { seasonActivity } from './seasonTime';

const { API } = Proto;
const FOLDED_TAB_HEIGHT = 60;
const TAB_HEADER_HEIGHT = 62;

type Ranking = RowOf<typeof TemplateReader.CROSSS_RANK>;
type Item = UiOf<'ActivityCross/CrossAchieve.lst_tab_item'>;
type SubItem = UiOf<'ActivityCross/sub_tab'>;

interface Tab {
  title: string;
  style: number;
  missions?: readonly Mission[];
  achievements?: AchievementTab;
  ranking?: Ranking;
}

function tabsOf(kind: SeasonPage): Tab[] {
  const { aryWGBY, mapCrossAch } = FourWarWgbyData.inst;
  if (kind === SeasonPage.MISSIONS)
    return aryWGBY.map((missions) => ({
      title: missions[0].tab || missions[0].name,
      style: missions[0].style,
      missions,
    }));
  if (kind === SeasonPage.ACHIEVEMENTS)
    return [...mapCrossAch.values()].map((achievements) => ({ title: achievements.title, style: 0, achievements }));
  return TemplateReader.getTemplateArray(TemplateReader.CROSSS_RANK)
    .filter(({ enable }) => enable === 1)
    .map((ranking) => ({ title: ranking.title, style: ranking.style, ranking }));
}

function hasNews({ missions, achievements }: Tab): boolean {
  const { inst } = FourWarWgbyData;
  if (missions) return inst.isGroupClaimable(missions);
  return !!achievements?.mapBTab && inst.getIsShowRedpAch(achievements.mapBTab);
}

/** Window with the missions, achievements and rankings of a season (contest of four servers). */
export class CrossSupremacy extends QF_Window<'ActivityCross/CrossAchieve'> {
  private m_selectType = SeasonPage.MISSIONS;
  private m_aryTab: Tab[] = [];
  /** Number of the selected tab, from 1. */
  private m_Tab = 0;
  private m_smallTab = 0;
  private isUnfolded = false;
  /** The pages of the window. Each page is created when it is first shown. */
  private readonly pages: { goal?: CrossHegemonyCom; personal?: CrossPersonalCom; ranking?: CrossRankCom } = {};
  private page: Page | null = null;

  constructor() {
    super('ActivityCross/CrossAchieve');
    const { view } = this;
    view.getChild('lst_tab').setRenderer(this, this.drawTab);
    view
      .getChild('text_tab2')
      .on('clickitem', this, () => this.chooseKind(view.getChild('text_tab2').selectedIndex + 1));
  }

  override onDisplay(): boolean {
    const activity = seasonActivity();
    if (!activity) return false;
    super.onDisplay();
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

  private chooseKind(kind: SeasonPage): void {
    this.m_selectType = kind;
    this.m_smallTab = 0;
    this.m_Tab = 0;
    this.isUnfolded = false;
    this.m_aryTab = tabsOf(kind);
    const list = this.view.getChild('lst_tab');
    this.showKinds();
    this.openTab(Math.max(0, this.m_aryTab.findIndex(hasNews)));
    list.scrollToView(list.selectedIndex);
  }

  private showKinds(): void {
    const kinds = this.view.getChild('text_tab2');
    for (const kind of [SeasonPage.MISSIONS, SeasonPage.ACHIEVEMENTS, SeasonPage.RANKINGS] as const)
      kinds.getChildAt(kind - 1)?.showRedPoint(FourWarWgbyData.inst.getIsShowRedP(kind));
  }

  private get chains(): Achievement[][] {
    return [...(this.m_aryTab[this.m_Tab - 1]?.achievements?.mapBTab?.values() ?? [])];
  }

  /** Opens a tab. A tap on the selected achievement tab folds or unfolds its list and keeps the page. */
  private openTab(index: number, unfold = false): void {
    const isAnother = this.m_Tab !== index + 1 || !this.m_smallTab;
    this.isUnfolded = unfold || isAnother || !this.isUnfolded;
    this.m_Tab = index + 1;
    if (this.m_selectType === SeasonPage.ACHIEVEMENTS && (unfold || (isAnother && this.isUnfolded))) {
      const { inst } = FourWarWgbyData;
      const news = this.chains.findIndex((rows) => inst.getIsShowRedpSingle(inst.getcurlineAchieve(rows)));
      this.m_smallTab = Math.max(0, news) + 1;
    }
    const list = this.view.getChild('lst_tab');
    this.drawTabs();
    list.selectedIndex = index;
    list.scrollToView(index);
    this.showPage();
  }

  private drawTabs(): void {
    this.view.getChild('lst_tab').numItems = this.m_aryTab.length;
  }

  private drawTab(index: number, item: Item): void {
    const tab = this.m_aryTab[index];
    const isShown = this.m_selectType === SeasonPage.ACHIEVEMENTS && index === this.m_Tab - 1 && this.chains.length > 0;
    item.name = `tab_${index}`;
    item.getChild('text_tab').text = tab.title;
    item.setPage('c_style', tab.style);
    item.setPage('c_red', hasNews(tab));
    item.setPage('c_tips', isShown);
    item.setPage('c_icon', isShown && this.isUnfolded);
    const select = item.getChild('btn_select');
    select.offAll(this);
    select.onSwitch(this, () => this.openTab(index));
    const inner = item.getChild('lst_tab');
    const chains = isShown && this.isUnfolded ? this.chains : [];
    inner.itemRenderer = (at: number, sub: SubItem) => this.drawSubTab(at, sub, chains[at]);
    inner.numItems = chains.length;
    inner.visible = chains.length > 0;
    if (chains.length) inner.resizeToFit();
    inner.selectedIndex = chains.length ? this.m_smallTab - 1 : -1;
    item.height = chains.length ? TAB_HEADER_HEIGHT + inner.height : FOLDED_TAB_HEIGHT;
  }

  private drawSubTab(index: number, item: SubItem, rows: readonly Achievement[]): void {
    const { inst } = FourWarWgbyData;
    const row = inst.getcurlineAchieve(rows);
    item.getChild('text_tab').text = row.name;
    item.setPage('c_red', inst.getIsShowRedpSingle(row));
    item.offAll(this);
    item.onClick(this, () => {
      this.m_smallTab = index + 1;
      this.showPage();
    });
  }

  private showPage(): void {
    const { missions, achievements, ranking } = this.m_aryTab[this.m_Tab - 1] ?? {};
    const { pages } = this;
    const previousPage = this.page;
    if (missions?.[0].missiontype === 0) {
      this.page = pages.goal ??= new CrossHegemonyCom();
      pages.goal.show({ info: missions[0], selectTab: this.m_Tab });
    } else if (ranking) {
      this.page = pages.ranking ??= new CrossRankCom();
      pages.ranking.show({ info: ranking });
    } else {
      const rows = achievements ? this.chains[this.m_smallTab - 1] : undefined;
      const aryInfo = missions ?? (rows && [FourWarWgbyData.inst.getcurlineAchieve(rows)]);
      if (!aryInfo) return;
      this.page = pages.personal ??= new CrossPersonalCom(() => this.closeInterface());
      pages.personal.show({ type: missions ? 'mis' : 'ach', aryInfo });
    }
    if (previousPage !== this.page) previousPage?.onHide();
    const place = this.view.getChild('gp_point');
    place.component = this.page;
    this.page?.setSize(place.width, place.height);
  }

  private refresh(): void {
    this.showKinds();
    this.drawTabs();
  }

  /** After a claim, opens the next tab with something to claim. */
  private openNextReward(): void {
    this.showKinds();
    const next = this.m_aryTab.findIndex(hasNews);
    this.openTab(next < 0 ? this.m_Tab - 1 : next, true);
  }
}
