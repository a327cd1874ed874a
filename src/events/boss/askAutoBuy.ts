/*
 * Switches automatic paid revivals on from the OK handler of a message box, which names the
 * current price and the last one in `CostArr`; until that handler runs, both switches keep their
 * values.
 */
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { WorldBossData } from '../WorldBossData';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const ASK_ONCE_TEXT = 912042;
const AUTO_ON_TEXT = 912047;

/** Asks whether every revival shall be paid with gold automatically. `refused` is called if the player declines. */
export function askAutoBuy(refused?: () => void): void {
  const data = WorldBossData.inst;
  // Takes the last entry as the highest, so `CostArr` must be in ascending order; an empty array
  // would give NaN.
  const highestPrice = Number(data.CostArr.at(-1));
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    content: TemplateReader.getLanguageById2(ASK_ONCE_TEXT, data.getGoldCount(), highestPrice),
    popupID: MessageBoxID.WORLD_BOSS_BUY,
    price: highestPrice,
    okHandler: Callback.of(null, () => {
      // Turning on paid revivals must also clear the free ones, since the two exclude each other.
      data.MyAutoBuy = true;
      data.MyAutoResurre = false;
      prompt(AUTO_ON_TEXT);
    }),
    cancelHandler: refused && Callback.of(null, refused),
  });
}
