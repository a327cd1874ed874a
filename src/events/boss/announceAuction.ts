import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { AuctionData } from '../../shop/auction/AuctionData';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const AUCTION_RUNS_TEXT = 1016035;

/** Informs the player about the auction, which sells some of the boss's treasures, as soon as he has closed his rewards. */
export function announceAuctionAfterRewards(): void {
  GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, announceAuction, announceAuction);
}

/** Offers the auction as soon as the window with the player's rewards is closed. Called when any window closes. */
function announceAuction(): void {
  const areRewardsShown = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_OBTAIN_DIALOG);
  if (areRewardsShown) return;
  GameEventManager.offAllCaller(announceAuction);
  if (!AuctionData.inst.IsAuctionOpen()) return;
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById(AUCTION_RUNS_TEXT),
    okHandler: Callback.of(null, () => openPanel(PanelManageIdx.AUCTION)),
  });
}
