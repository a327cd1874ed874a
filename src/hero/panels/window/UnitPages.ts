import { GameDataConfig } from '../../../core/GameDataConfig';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { HeroData } from '../../heroes/HeroData';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { type HeroPage, heroPages, type TroopPage, troopPages } from '../pages';
import type { PageHost } from '../shared/UnitPage';
import type { ShownUnit } from './unitList';
import { drawHeroTab, drawTroopTab, type UnitTab } from './unitTab';

/**
 * The pages for training the shown hero or troop type, and their tabs. `refreshLstTap` lists the tabs that the player
 * has unlocked for this unit. `showSelected` shows the page of the selected tab, and `refreshPage` passes it changed
 * data.
 *
 * A page has an id. Its tab has an index in `tabNumData`, which changes with the unlocked pages. Records ask for a page by
 * a number that never changes (`positionOfTab`).
 */
export class UnitPages {
  /**
   * Ids of the pages that have a tab, in the order of the tabs: values of `FunctionManageIdx` for a hero, tab numbers
   * for a troop type.
   */
  tabNumData: number[] = [];
  /** The open page. */
  _CurrSelectPart: HeroPage | TroopPage | null = null;
  /** The pages that the player has opened, by their id: those for heroes, then those for troop types. */
  readonly SelectPartIns = new Map<number, HeroPage>();
  readonly SelectCampIns = new Map<number, TroopPage>();

  constructor(
    private readonly view: UiOf<'Hero3/HeroUI'>,
    private readonly window: ShownUnit & PageHost,
  ) {
    for (const name of ['lst_uptabHero', 'lst_uptabCamp'] as const)
      view.getChild(name).itemRenderer = (index: number, tab: UnitTab) => this.drawTab(index, tab);
  }

  private get showsTroops(): boolean {
    return this.window.mode === 'troop';
  }

  // Tabs

  private get tabs() {
    return this.view.getChild(this.showsTroops ? 'lst_uptabCamp' : 'lst_uptabHero');
  }

  /** Lists the tabs of the shown unit that have a page. */
  refreshLstTap(): void {
    const { hero, troop } = this.window;
    if (hero) this.tabNumData = HeroData.btnSelectVis(hero).filter((id) => heroPages.has(id));
    else if (troop) this.tabNumData = troopTabs(troop);
    else return;
    this.tabs.numItems = this.tabNumData.length;
  }

  private drawTab(index: number, tab: UnitTab): void {
    const { hero, troop } = this.window;
    if (hero) drawHeroTab(tab, this.tabNumData[index], hero);
    else if (troop) drawTroopTab(tab, this.tabNumData[index], troop);
  }

  selectTab(index: number): void {
    this.tabs.selectedIndex = index;
    this.tabs.scrollToView(index);
  }

  /** Id of the page of the selected tab. */
  get selectedPageId(): number {
    return this.tabNumData[this.tabs.selectedIndex];
  }

  // Pages

  /** Shows the page of the selected tab, or of the first one if none is selected. Returns its id. */
  showSelected(): number | undefined {
    const { tabNumData: pageIds, tabs } = this;
    const pageId = pageIds[Math.max(0, tabs.selectedIndex)] ?? pageIds[0];
    if (pageId === undefined) return undefined;
    const { hero, troop } = this.window;
    const openPage = hero ? this.createHeroInfoUi(pageId) : troop ? this.createCampInfoUi(pageId) : undefined;
    if (!openPage) return undefined;
    for (const page of this.createdPages) page.visible = page === openPage;
    this._CurrSelectPart = openPage;
    this.refreshPage(pageId);
    return pageId;
  }

  /** Passes the shown unit to a page, which draws it. `mode` says what has changed; see `UnitPage`. */
  refreshPage(id: number, mode?: number | boolean): void {
    const { hero, troop } = this.window;
    if (hero) this.createHeroInfoUi(id)?.setData(hero, mode);
    else if (troop) this.createCampInfoUi(id)?.setData(troop, mode);
  }

  /** The hero page with this id. If the player opens it for the first time, it is created now. */
  createHeroInfoUi(functionId: number): HeroPage | undefined {
    return this.getOrCreatePage(this.SelectPartIns, functionId, heroPages.get(functionId));
  }

  /** The same for the pages of troop types. */
  createCampInfoUi(id: number): TroopPage | undefined {
    return this.getOrCreatePage(this.SelectCampIns, id, troopPages.get(id));
  }

  /** `make` creates the page; undefined if there is no page with this id. */
  private getOrCreatePage<P extends HeroPage | TroopPage>(
    pages: Map<number, P>,
    id: number,
    make: ((host: PageHost) => P) | undefined,
  ): P | undefined {
    const existing = pages.get(id);
    if (existing || !make) return existing;
    const page = make(this.window);
    this.view.getChild('InfoPartUIBack').addChild(page);
    pages.set(id, page);
    return page;
  }

  private get createdPages(): (HeroPage | TroopPage)[] {
    return [...this.SelectPartIns.values(), ...this.SelectCampIns.values()];
  }

  /** Called when the window closes. */
  onHide(): void {
    for (const page of this.createdPages) page.onHide();
  }

  // Numbers with which records ask for a page when the window opens. They count all pages from 1, even those that the
  // player has not unlocked: hero pages in the order of `HERO_FUNCTION_LEVEL`, troop pages in the order of their ids,
  // which begin with 0.

  /** Position of the tab that leads to page `number`, from 1. 0 if the player has not unlocked this page. */
  positionOfTab(number: number): number {
    const pageId = this.showsTroops ? number - 1 : GameDataConfig.HERO_FUNCTION_LEVEL[number - 1];
    // A number beyond the list leads to the last tab.
    if (pageId === undefined) return this.tabNumData.length;
    return this.tabNumData.indexOf(pageId) + 1;
  }

  /** The number of the open page. */
  get numberOfOpenPage(): number {
    const { selectedPageId: pageId } = this;
    return (this.showsTroops ? pageId : GameDataConfig.HERO_FUNCTION_LEVEL.indexOf(pageId)) + 1;
  }
}

/** Ids of the pages that the player has unlocked for a troop type. `btnCampLV` lists them as "title:page". */
function troopTabs(troop: ArmyClassData): number[] {
  const pageIds = CampData.inst.btnCampLV(troop).map((entry) => Number(entry.split(':')[1]));
  return pageIds.filter((id) => troopPages.has(id));
}
