import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { Point } from './grid';
import { plotsLostWith } from './plots';
import { ResouMapLogic } from './ResouMapLogic';

const GO_ON_TEXT = 1106121;

/** Asks first, since plots that hang on these are lost as well. */
export function askToGiveUp(cells: readonly Point[], whenSure?: () => void): void {
  const lost = plotsLostWith(cells);
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: 0,
    content: TemplateReader.getLanguageById2(GO_ON_TEXT, lost),
    popupID: MessageBoxID.RMAP_OCCUPIED_ADANDON,
    // Whoever does not want to be asked again has agreed to so many.
    price: lost,
    okHandler: Callback.of(null, () => {
      // Others may have added to them meanwhile.
      if (plotsLostWith(cells) > lost) return timer.callLater(null, askToGiveUp, [cells, whenSure]);
      whenSure?.();
      ResouMapLogic.sendGiveUpTreasureOccupySpace(cells);
    }),
  });
}
