/*
 * Shows a city's `ext_rewards` in a window whose page depends on whether the city is cleared.
 * Opening looks up the city by the record's `tab` and fills `items`, from which the list's
 * renderer takes the reward for a slot.
 */
import type { ComPublicData } from '../core/ComPublicData';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { WorldMapData } from './WorldMapData';

/** Window with the rewards for winning all campaign stages of a city. */
export class WMapCityRewards extends QF_Window<'WolrdMap/com_rewards'> {
  private items: string[] = [];

  constructor() {
    super('WolrdMap/com_rewards');
    const list = this.view.getChild('lst_rewards');
    list.setRenderer(this, (index: number, slot: UiComponent) => ComSlot.setComSlot(slot, this.items[index]));
    this.view.getChild('btn_rewards').onClick(this, this.closeInterfaceAndRestore);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    const city = record && TemplateReader.getTemplateById(TemplateReader.CITY, record.tab);
    // Without a record or a matching city, the window refuses to open and keeps its earlier
    // `items`.
    if (!city) return false;
    super.onDisplay(record);
    this.items = splitList(city.ext_rewards);
    this.view.setPage('c_tab', WorldMapData.getCityIsClearance(city.id));
    // Set after `items`, because the renderer reads that array by index.
    this.view.getChild('lst_rewards').numItems = this.items.length;
    return true;
  }
}
