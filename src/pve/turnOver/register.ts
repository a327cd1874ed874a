/*
 * Importing this module registers the card window, whose code sits behind a dynamic import, and
 * connects four server messages to `TurnOverLogic`.
 */
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { addHandlers } from '../../core/features';
import { addPanels } from '../../ui/framework/addPanels';
import { popup } from '../panelKinds';
import { TurnOverLogic } from './TurnOverLogic';
import { TurnOverParam } from './TurnOverParam';

const panels = addPanels(() => import('../panels'), {
  name: PanelManageIdx.TURNOVER,
  _class: 'TurnOver',
  ...popup,
  record: () => new TurnOverParam(),
});

// The methods are handed over without their class, so they must not use `this`.
addHandlers({
  ProtoCampaign_CampaignTurnoverReq: TurnOverLogic.recvTurnOverRewards,
  ProtoCampaign_CampaignAcqOneTurnoverReq: TurnOverLogic.recvAcqOneTurnoverResp,
  ProtoCampaign_CampaignAcqAllTurnoverReq: TurnOverLogic.recvAcqAllTurnoverResp,
  ProtoCampaign_CampaignRateTurnoverReq: TurnOverLogic.recvAcqRateTurnoverResp,
});

/**
 * Merges the type of `panels` into the shared interface; this has no effect at run time.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
