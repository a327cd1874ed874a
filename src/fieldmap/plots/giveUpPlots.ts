import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { Point } from '../grid';
import { plotsLostWith } from './connectedPlots';
import { ResouMapLogic } from '../ResouMapLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const CONFIRM_TEXT = 1106121;

/**
 * Gives up plots after the player has confirmed the number of lost plots. Plots that are connected to the start area
 * only through `cells` are lost too.
 */
export function askToGiveUp(cells: readonly Point[], confirmed?: () => void): void {
  const lostPlots = plotsLostWith(cells);
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    content: TemplateReader.getLanguageById2(CONFIRM_TEXT, lostPlots),
    popupID: MessageBoxID.RMAP_OCCUPIED_ADANDON,
    // `price`: number of lost plots that the player accepts when he turns this question off. It is asked again if he
    // would lose more.
    price: lostPlots,
    okHandler: Callback.of(null, () => {
      // More of the player's plots may have been taken while the question was open. Then ask again.
      const wouldLoseMore = plotsLostWith(cells) > lostPlots;
      if (wouldLoseMore) return timer.callLater(null, askToGiveUp, [cells, confirmed]);
      confirmed?.();
      ResouMapLogic.sendGiveUpTreasureOccupySpace(cells);
    }),
  });
}
