import { GameDataConfig } from '../../core/GameDataConfig';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';

/** Goes on when the player has the gold and agrees; what costs nothing goes on at once. */
export function payGold(cost: number, then: () => void): void {
  if (cost > CharData.getResValue(GameDataConfig.RESOURCE_ID_GOLD))
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
      itemID: GameDataConfig.RESOURCE_ID_GOLD,
      demandNum: cost,
    });
  else if (cost > 0)
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: 0,
      popupID: MessageBoxID.INTERIOR_COST_GOLD,
      price: cost,
      content: TemplateReader.getLanguageById2(Text.SPEND_GOLD, cost),
      okHandler: Callback.of(null, then),
    });
  else then();
}
