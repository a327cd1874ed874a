import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { ComPublicData } from '../../core/ComPublicData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { LegionMapHarvest } from './LegionMapHarvest';
import { LEVELS_TAB, isSeason } from './LegionMapHarvestInfo';

/**
 * The levy (resources from the legion's cities) in a separate window. It opens when the player lacks a resource that
 * the levy brings.
 */
export class LegionZhengShou extends QF_Window<'Legion/LegionZhengShou'> {
  private readonly page = new LegionMapHarvest(() =>
    openPanel(PanelManageIdx.LEGION_MAP_HARVEST, { index: LEVELS_TAB }),
  );

  constructor() {
    super('Legion/LegionZhengShou');
    const place = this.view.getChild('img_pos');
    this.page.setXY(place.x, place.y);
    this.view.addChild(this.page);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    // In a season (contest between servers) each city has its own stock, which the window `LEGION_MAP_HARVEST` shows.
    if (isSeason()) {
      openPanel(PanelManageIdx.LEGION_MAP_HARVEST);
      return false;
    }
    super.onDisplay(record);
    return this.page.onDisplay(record);
  }

  override onHide(): void {
    super.onHide();
    this.page.onHide();
  }
}
