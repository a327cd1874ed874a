import { GameDataConfig } from '../../core/GameDataConfig';
import { MessageBoxID } from '../../core/MessageBoxID';
import { itemName } from '../../core/names';
import { nextPrice } from '../../core/nextPrice';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { type SettingId, Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { PalaceData } from '../PalaceData';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { sendRefreshTreasureQuality, sendeRefreshTreasureArea } from '../treasureRequests';

// Before the king opens his treasure, he can search for better chests and move the treasure. Each of the two costs more each time.

const ASK_BETTER_TEXT = 802078;
const ASK_PLACE_TEXT = 802079;

/** Price of the next search or move, after `step` previous ones. */
function priceOf(setting: SettingId, step: number): { text: string; item: number; count: number } {
  const text = nextPrice(splitList(TemplateReader.getGameConfig(setting)), step) ?? '';
  const [, item, count] = text.split(':').map(Number);
  return { text, item, count };
}

export const priceOfNextSearch = () => priceOf(Setting.TREASURE_SEARCHES, PalaceData.inst.TQualityRefreshNum);
export const priceOfNextMove = () => priceOf(Setting.TREASURE_MOVES, PalaceData.inst.TAreaRefreshNum);

/** Searches for better chests, or moves the treasure to another place. If this costs gold, the king is asked first. */
export function refreshTreasure({ isSearch }: { isSearch: boolean }): void {
  const price = isSearch ? priceOfNextSearch : priceOfNextMove;
  const { item, count } = price();
  const send = isSearch ? sendRefreshTreasureQuality : sendeRefreshTreasureArea;
  const costsGold = item === GameDataConfig.RESOURCE_ID_GOLD && !!count;
  if (!costsGold) {
    send();
    return;
  }
  if (CharData.isShortOfGold(count)) return;
  const name = itemName(item);
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID: isSearch ? MessageBoxID.PANEL_TREASURE_CONS1 : MessageBoxID.PANEL_TREASURE_CONS2,
    price: count,
    // Closes the question if the price changes.
    about: () => price().count,
    content: TemplateReader.getLanguageById2(isSearch ? ASK_BETTER_TEXT : ASK_PLACE_TEXT, `${count} ${name}`),
    okHandler: Callback.of(null, send),
  });
}
