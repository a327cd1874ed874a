/*
 * Passes card messages between the server and the rest of the game. An offer from the server opens
 * the window with its type and rewards. The three send methods pass on the result of
 * `Requests.send`, and their replies go out as events under the id of the request, so whoever
 * listens for that id gets the answer.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { guideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { Proto, type Reply } from '../../proto/Proto';

const { API } = Proto;

/** Requests for the reward cards that follow some battles. The server decides what each card contains. */
export class TurnOverLogic {
  static recvTurnOverRewards({ type, dropStr }: Reply<'ProtoCampaign_CampaignTurnoverReq'>): void {
    openPanel(PanelManageIdx.TURNOVER, { type, dropStr });
  }

  static sendAcqOneTurnoverReq(type: number): boolean {
    return Requests.send(API.ProtoCampaign_CampaignAcqOneTurnoverReq, { type });
  }

  static recvAcqOneTurnoverResp({ dropStr }: Reply<'ProtoCampaign_CampaignAcqOneTurnoverReq'>): void {
    // Unlike the replies for all cards and for the rate request, this one leaves `guideDone`
    // uncalled.
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignAcqOneTurnoverReq, dropStr);
  }

  static sendAcqAllTurnoverReq(type: number): boolean {
    return Requests.send(API.ProtoCampaign_CampaignAcqAllTurnoverReq, { type }, { once: true });
  }

  static recvAcqAllTurnoverResp(): void {
    guideDone();
    // Carries no rewards, so listeners learn only that the request was answered.
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignAcqAllTurnoverReq);
  }

  static sendRateTurnoverReq(type: number): boolean {
    return Requests.send(API.ProtoCampaign_CampaignRateTurnoverReq, { type }, { once: true });
  }

  static recvAcqRateTurnoverResp({ dropStr }: Reply<'ProtoCampaign_CampaignRateTurnoverReq'>): void {
    guideDone();
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignRateTurnoverReq, dropStr);
  }
}
