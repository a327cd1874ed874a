import { GameDataConfig } from '../../core/GameDataConfig';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { FBInteriorLogic, type InteriorRow } from './FBInteriorLogic';
import { TurnOverData } from '../turnOver/TurnOverData';
import { FBInteriorID } from './interiorRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { turnsAllCards, sendPlayerInteriorMopupReq } from './interiorSweeps';

export const NO_TEAM_FITS_TEXT = 919013;

/**
 * Gold for the sweeps of a game mode (rewards without a battle): the price of missing attempts and, in the hero trials,
 * of the reward cards if `turnsCards` is set.
 */
export function sweepCost(row: InteriorRow, turnsCards = turnsAllCards()): number {
  if (!FBInteriorLogic.canRequestSweeps(row)) return 0;
  const { id } = row;
  const hasCards = id === FBInteriorID.SCDB && turnsCards;
  const sweepsWithCards = hasCards ? FBInteriorLogic.getMopupValue(id) : 0;
  return FBInteriorLogic.getCostValue(row) + TurnOverData.getAllCost(sweepsWithCards);
}

/**
 * Sends a request for sweeps (rewards without a battle). If they cost gold, the player must have that gold and confirm.
 * `settings` says by mode what is swept and how often.
 */
export function orderSweeps(cost: number, settings: Record<number, string>): void {
  const send = () => sendPlayerInteriorMopupReq(settings);
  if (cost > CharData.getResValue(GameDataConfig.RESOURCE_ID_GOLD))
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
      itemID: GameDataConfig.RESOURCE_ID_GOLD,
      demandNum: cost,
    });
  else if (cost > 0)
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.INTERIOR_COST_GOLD,
      price: cost,
      content: TemplateReader.getLanguageById2(Text.SPEND_GOLD, cost),
      okHandler: Callback.of(null, send),
    });
  else send();
}
