import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiObject } from '../../../engine/ui/UiObject';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { nameTabs } from '../../../ui/widgets/nameTabs';
import { unitHasRedDot } from './unitDots';
import { IconArmyRender, IconHeroRender, type UnitIcon } from './unitIcon';
import { getNeedData, type UnitState, type Mode, type Unit, UnitList } from './unitList';

interface PickerActions {
  /** Called when the player taps an icon. */
  picked(): void;
  /** Called when the player changes a filter: job, country or owned units only. */
  filtered(): void;
}

/**
 * The row of icons with which the player selects a hero or troop type, and its filters: job, country, only owned units.
 *
 * `getListRefresh` lists the units that match the filters, and owned units keep their order. `listAnew` does the same, but
 * sorts them anew, because the player has changed a filter. `initIconList` first resets the filters, because the window
 * has opened or shows the other kind of units.
 */
export class UnitPicker {
  /** The listed units. Replaced by `getListRefresh`. */
  list = new UnitList({ CanActive: [], ActiveData: [], NotActiveData: [] });
  private mode: Mode = 'hero';
  /** Ids of the owned units in the order of the list. The order must not change while the player steps through it. */
  private unitOrder: number[] = [];

  constructor(
    private readonly view: UiOf<'Hero3/HeroUI.com_List'>,
    actions: PickerActions,
  ) {
    for (const [name, draw] of [
      ['List_Hero', IconHeroRender],
      ['List_Army', IconArmyRender],
    ] as const) {
      const icons = view.getChild(name);
      icons.setVirtual();
      icons.itemRenderer = (index: number, icon: UnitIcon) =>
        draw(icon, this.list.units[index] as never, this.list.stateAt(index), this.list.ownedOnly);
      icons.on('clickitem', this, actions.picked);
    }
    this.initSlectBtn(actions.filtered);
  }

  /** Names the tabs that filter by job and by country. `filtered` is called when the player changes a filter. */
  private initSlectBtn(filtered: () => void): void {
    const { view } = this;
    const allText = TemplateReader.getLanguageById(Text.ALL);
    const [jobTabs, countryTabs] = [view.getChild('list_title'), view.getChild('list_county')];
    nameTabs(jobTabs, allText, GameDataConfig.HERO_JOB_END, (job) => HeroData.getJobName(job));
    nameTabs(countryTabs, allText, GameDataConfig.HERO_COUNTRY_END, (country) => HeroData.getCountry(country).text);
    jobTabs.on('clickitem', this, filtered);
    countryTabs.on('clickitem', this, filtered);
    view.getChild('btn_check').onClick(this, filtered);
  }

  /** Lists all units of a mode and resets the filters. */
  initIconList(mode: Mode): void {
    // Empties the list when the mode changes. Otherwise icons that are still scrolling would be drawn with units of the
    // other mode.
    if (mode !== this.mode) this.icons.numItems = 0;
    this.mode = mode;
    this.view.setPage('showType', mode === 'troop');
    this.view.getChild('list_title').selectedIndex = this.view.getChild('list_county').selectedIndex = 0;
    this.view.getChild('btn_check').selected = false;
    this.view.getChild('btn_check').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_SHOW_HAVE);
    this.listAnew();
  }

  /** Lists the units that match new filters, in their usual order. */
  listAnew(): void {
    this.unitOrder = [];
    this.getListRefresh();
  }

  /** Reloads the units that match the filters. Owned units keep their order, so that the player can step through them. */
  getListRefresh(): void {
    const job = Math.max(0, this.view.getChild('list_title').selectedIndex);
    const country = Math.max(0, this.view.getChild('list_county').selectedIndex);
    // Owned units, those that can be activated now, and all others.
    const groups = getNeedData(this.mode, job, country);

    // Sorts owned units as they were listed before. New ones come first.
    const newUnits = groups.ActiveData.map(({ id }) => id).filter((id) => !this.unitOrder.includes(id));
    this.unitOrder.unshift(...newUnits);
    groups.ActiveData.sort((a, b) => this.unitOrder.indexOf(a.id) - this.unitOrder.indexOf(b.id));

    this.list = new UnitList(groups, this.view.getChild('btn_check').selected);
    this.icons.numItems = this.list.units.length;
    this.view.getChild('text_none').visible = !this.list.units.length;
  }

  select(index: number, animated = false): Unit | undefined {
    this.icons.selectedIndex = index;
    this.icons.scrollToView(index, animated);
    return this.list.units[index];
  }

  /**
   * Selects the shown unit at its new position `index` after the list has changed. The list follows the unit there, unless
   * the player has scrolled away from it.
   */
  keepSelected(index: number): Unit | undefined {
    const { selectedIndex: previousIndex } = this.icons;
    const wasInView = !!this.icons.rowAt(previousIndex);
    if (index !== previousIndex && wasInView) return this.select(index);
    this.icons.selectedIndex = index;
    return this.list.units[index];
  }

  redrawRedDots(): void {
    this.icons.refreshVirtualList();
  }

  private hasRedDotAt(index: number): boolean {
    return unitHasRedDot(this.mode, this.list.units[index], this.list.stateAt(index));
  }

  /**
   * Whether the arrow that leads to this position shows a red dot. Own heroes who belong to no troop group do not fight, so
   * only a star that they can gain causes one.
   */
  getHeroInfoByIdx(index: number): boolean {
    const unit = this.list.units[index];
    const isOwnHero = this.mode === 'hero' && this.list.stateAt(index) === 'owned';
    const staysHome = isOwnHero && !HeroLogic.isBelongForce(unit.id);
    return staysHome ? HeroData.getCanStarUP(unit as HeroDataClass) : this.hasRedDotAt(index);
  }

  /** The first icon with a red dot. Used by the tutorial. */
  get firstWithRedDot(): UiObject | null {
    return this.icons.rowAt(this.list.units.findIndex((_unit, index) => this.hasRedDotAt(index))) as UiObject | null;
  }

  private get icons() {
    return this.view.getChild(this.mode === 'hero' ? 'List_Hero' : 'List_Army');
  }

  get index(): number {
    return Math.max(0, this.icons.selectedIndex);
  }

  get selectedState(): UnitState {
    return this.list.stateAt(this.index);
  }
}
