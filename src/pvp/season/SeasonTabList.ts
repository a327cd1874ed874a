import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { type Achievement, FourWarWgbyData } from './FourWarWgbyData';
import { type Tab, isClaimable } from './seasonTabs';

/** Height in pixels of a tab without its list of chains. */
const FOLDED_TAB_HEIGHT = 60;
/** Distance in pixels from the top of a tab to its list of chains. */
const TAB_HEADER_HEIGHT = 62;

type TabItem = UiOf<'ActivityCross/CrossAchieve.lst_tab_item'>;
type ChainItem = UiOf<'ActivityCross/sub_tab'>;

/**
 * The tabs at the left of the season window (`CrossSupremacy`). The selected tab of achievements lists its chains below
 * its title: achievements that must be claimed one after another. A second tap on this tab folds the list or unfolds
 * it.
 */
export class SeasonTabList {
  private m_aryTab: Tab[] = [];
  /** Number of the selected tab, from 1. */
  m_Tab = 0;
  /** Number of the selected chain of achievements, from 1. */
  private m_smallTab = 0;
  /** Whether the selected tab shows its list of chains. */
  private isUnfolded = false;

  constructor(
    private readonly list: UiList<TabItem>,
    /** Called when a tab or a chain was selected. */
    private readonly onSelect: () => void,
  ) {
    list.setRenderer(this, this.drawTab);
  }

  get selectedTab(): Tab | undefined {
    return this.m_aryTab[this.m_Tab - 1];
  }

  get selectedChain(): Achievement[] | undefined {
    return this.chains[this.m_smallTab - 1];
  }

  /** The chains of the selected tab. */
  private get chains(): Achievement[][] {
    return [...(this.selectedTab?.achievements?.mapBTab?.values() ?? [])];
  }

  /** Shows these tabs, and opens the first one with something to claim. */
  show(tabs: Tab[]): void {
    this.m_aryTab = tabs;
    this.open(Math.max(0, tabs.findIndex(isClaimable)));
  }

  /** After a claim, opens the first tab with something to claim. If there is none, stays at the selected one. */
  openNextReward(): void {
    const nextClaimable = this.m_aryTab.findIndex(isClaimable);
    this.open(nextClaimable < 0 ? this.m_Tab - 1 : nextClaimable);
  }

  /** Opens a tab, and the first of its chains with something to claim. */
  private open(index: number): void {
    const { inst } = FourWarWgbyData;
    this.m_Tab = index + 1;
    this.isUnfolded = true;
    const isChainClaimable = (chain: Achievement[]) => inst.getIsShowRedpSingle(inst.getcurlineAchieve(chain));
    this.m_smallTab = Math.max(0, this.chains.findIndex(isChainClaimable)) + 1;
    this.showSelected();
  }

  private onClickTab(index: number): void {
    const isOpen = this.m_Tab === index + 1;
    if (isOpen && this.selectedTab?.achievements) {
      this.isUnfolded = !this.isUnfolded;
      this.showSelected();
    } else this.open(index);
  }

  private showSelected(): void {
    const index = this.m_Tab - 1;
    this.draw();
    this.list.selectedIndex = index;
    this.list.scrollToView(index);
    this.onSelect();
  }

  draw(): void {
    this.list.numItems = this.m_aryTab.length;
  }

  /** Draws a tab. A tab that can be unfolded has an arrow. */
  private drawTab(index: number, item: TabItem): void {
    const tab = this.m_aryTab[index];
    const isSelected = index === this.m_Tab - 1;
    const canUnfold = isSelected && this.chains.length > 0;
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
  private listChains(item: TabItem, chains: readonly Achievement[][]): void {
    const list = item.getChild('lst_tab');
    const hasChains = chains.length > 0;
    list.itemRenderer = (index: number, row: ChainItem) => this.drawChain(index, row, chains[index]);
    list.numItems = chains.length;
    list.visible = hasChains;
    if (hasChains) list.resizeToFit();
    list.selectedIndex = hasChains ? this.m_smallTab - 1 : -1;
    item.height = hasChains ? TAB_HEADER_HEIGHT + list.height : FOLDED_TAB_HEIGHT;
  }

  /** Shows the achievement that the player can claim next in a chain. A tap selects the chain. */
  private drawChain(index: number, row: ChainItem, chain: readonly Achievement[]): void {
    const { inst } = FourWarWgbyData;
    const achievement = inst.getcurlineAchieve(chain);
    row.getChild('text_tab').text = achievement.name;
    row.setPage('c_red', inst.getIsShowRedpSingle(achievement));
    row.offAll(this);
    row.onClick(this, () => {
      this.m_smallTab = index + 1;
      this.onSelect();
    });
  }
}
