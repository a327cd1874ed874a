/*
 * Leads from the event dialog to the tax panel, and marks the button with a red dot while a free
 * levy is available. The dot is worked out again on TAXES_UPDATE. The button is not disabled here,
 * so the panel can also be opened without a free levy.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TaxesLogic } from '../../home/taxes/TaxesLogic';
import { EventPage } from '../EventPage';
import type { EventRecord } from '../eventRows';

/** Page of the event dialog: the tax office, where the player collects food and silver. */
export class EveFood extends EventPage<'AcEvent/Com_food'> {
  constructor() {
    super('AcEvent/Com_food');
    this.view.getChild('lod_pic').url = ResConfig.EVE_FOOD_BG;
    this.view.getChild('btn_go').onClick(this, () => openPanel(PanelManageIdx.TAXES_DLG));
  }

  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay(record);
    GameEventManager.on(GameEventType.TAXES_UPDATE, this, this.update);
    return true;
  }

  protected update(): void {
    // Passing false takes the dot away again.
    this.view.getChild('btn_go').showRedPoint(TaxesLogic.hasFreeLevy());
  }
}
