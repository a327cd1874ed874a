import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { Point } from './grid';
import { plotsLostWith } from './plots';
import { ResouMapLogic } from './ResouMapLogic';

const CONFIRM_TEXT = 1106121;

/** Asks the player first, because plots that are connected only through these are lost as well. */
export function askToGiveUp(cells: readonly Point[], confirmed?: () => void): void {
  const lost = plotsLostWith(cells);
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: 0,
    content: TemplateReader.getLanguageById2(CONFIRM_TEXT, lost),
    popupID: MessageBoxID.RMAP_OCCUPIED_ADANDON,
    // A player who has turned this question off is still asked when he would lose more plots than he has accepted.
    price: lost,
    okHandler: Callback.of(null, () => {
      // Other players may have connected more plots to these meanwhile.
      if (plotsLostWith(cells) > lost) return timer.callLater(null, askToGiveUp, [cells, confirmed]);
      confirmed?.();
      ResouMapLogic.sendGiveUpTreasureOccupySpace(cells);
    }),
  });
}
