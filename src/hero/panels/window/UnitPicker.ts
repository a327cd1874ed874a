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
import { IconArmyRender, IconHeroRender, type UnitIcon, unitCalls } from './unitIcon';
import { getNeedData, type Kind, type Mode, type Unit, UnitList } from './unitList';

interface PickerActions {
  /** The player has pressed an icon. */
  picked(): void;
  /** Another job or country is wanted, or only the player's own. */
  filtered(): void;
}

/** The strip of icons below the figures, with its filters. */
export class UnitPicker {
  list = new UnitList({ CanActive: [], ActiveData: [], NotActiveData: [] });
  private mode: Mode = 'hero';
  /** Ids of the owned units as the player has found them. */
  private order: number[] = [];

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
        draw(icon, this.list.units[index] as never, this.list.kindAt(index), this.list.ownedOnly);
      icons.on('clickitem', this, actions.picked);
    }
    this.initSlectBtn(actions.filtered);
  }

  private initSlectBtn(filtered: () => void): void {
    const { view } = this;
    const all = TemplateReader.getLanguageById(Text.ALL);
    const filters = [
      [view.getChild('list_title'), GameDataConfig.HERO_JOB_END, (i: number) => HeroData.getJobName(i)],
      [view.getChild('list_county'), GameDataConfig.HERO_COUNTRY_END, (i: number) => HeroData.getCountry(i).text],
    ] as const;
    for (const [tabs, count, nameOf] of filters) {
      nameTabs(tabs, all, count, nameOf);
      tabs.on('clickitem', this, filtered);
    }
    view.getChild('btn_check').onClick(this, filtered);
  }

  private get icons() {
    return this.view.getChild(this.mode === 'hero' ? 'List_Hero' : 'List_Army');
  }

  /** All units of a kind, without filters. */
  initIconList(mode: Mode): void {
    // Icons that still glide would be drawn with units of the other kind.
    if (mode !== this.mode) this.icons.numItems = 0;
    this.mode = mode;
    this.view.setPage('showType', mode === 'hero' ? 0 : 1);
    this.view.getChild('list_title').selectedIndex = this.view.getChild('list_county').selectedIndex = 0;
    this.view.getChild('btn_check').selected = false;
    this.view.getChild('btn_check').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_SHOW_HAVE);
    this.getListRefresh(true);
  }

  /** Units may have been won. Those already there keep their places, unless the player has asked for another list. */
  getListRefresh(isAnother = false): void {
    if (isAnother) this.order = [];
    const filter = (name: 'list_title' | 'list_county') => Math.max(0, this.view.getChild(name).selectedIndex);
    const groups = getNeedData(this.mode, filter('list_title'), filter('list_county'));
    const won = groups.ActiveData.map(({ id }) => id).filter((id) => !this.order.includes(id));
    this.order.unshift(...won);
    groups.ActiveData.sort((a, b) => this.order.indexOf(a.id) - this.order.indexOf(b.id));
    this.list = new UnitList(groups);
    this.list.ownedOnly = this.view.getChild('btn_check').selected;
    this.icons.numItems = this.list.units.length;
    this.view.getChild('text_none').visible = !this.list.units.length;
  }

  get index(): number {
    return Math.max(0, this.icons.selectedIndex);
  }

  select(index: number, animated = false): Unit | undefined {
    this.icons.selectedIndex = index;
    this.icons.scrollToView(index, animated);
    return this.list.units[index];
  }

  /** After the list has changed. The unit may have moved; whoever looks through the others stays where he is. */
  keep(index: number): Unit | undefined {
    const { selectedIndex } = this.icons;
    if (index !== selectedIndex && this.icons.rowAt(selectedIndex)) return this.select(index);
    this.icons.selectedIndex = index;
    return this.list.units[index];
  }

  get kind(): Kind {
    return this.list.kindAt(this.index);
  }

  /** Marks of the same units have changed. */
  redraw(): void {
    this.icons.refreshVirtualList();
  }

  private callsAt(index: number): boolean {
    return unitCalls(this.mode, this.list.units[index], this.list.kindAt(index));
  }

  /** Whether an arrow that leads to a position calls: to heroes who stay at home only for a star. */
  getHeroInfoByIdx(index: number): boolean {
    const unit = this.list.units[index];
    const staysHome = this.mode === 'hero' && this.list.kindAt(index) === 'owned' && !HeroLogic.isBelongForce(unit.id);
    return staysHome ? HeroData.getCanStarUP(unit as HeroDataClass) : this.callsAt(index);
  }

  /** The first icon that calls, for the tutorial. */
  get firstCalling(): UiObject | null {
    return this.icons.rowAt(this.list.units.findIndex((_unit, index) => this.callsAt(index))) as UiObject | null;
  }
}
