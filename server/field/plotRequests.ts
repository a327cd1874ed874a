/*
 * Answers reads of plots from `plotRecords`, and changes plots only through `giveUpPlots`, which
 * also sends the new state to clients.
 */
import { Text } from '../../src/core/texts';
import { cellOf } from './marchRecord';
import { OWN_REALM, REALMS } from './realms';
import { giveUpPlots } from './plots';
import { plotsTakenBy, plotsOf } from './plotRecords';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';

// Requests for plots, the cells of the treasure map that realms own.

on('ProtoQinHuangTreasure_TreasureGetTreasureOccupySpaceInfoReq', (_request, { server }) => ({
  treasureOccupySpaceInfo: REALMS.map((realm) => plotsOf(server, realm)),
}));

// `sendTakenPlots` pushes this same message after the player takes or loses plots.
on('ProtoQinHuangTreasure_TreasureGetPlayerOccupySpaceInfoReq', (_request, { server, player }) => ({
  treasureOccupySpaceInfo: [plotsTakenBy(server, OWN_REALM, player.uid)],
}));

on('ProtoQinHuangTreasure_TreasureGiveUpTreasureOccupySpaceReq', ({ coordinateInfo }, { server, player }) => {
  // All or nothing: an empty list, or one cell that he has not taken himself, frees no plot.
  need(giveUpPlots(server, OWN_REALM, player.uid, coordinateInfo.map(cellOf)), Text.PLOT_NOT_TAKEN);
  // Repeats only the requested cells. Plots that this cuts off from home are lost too, and
  // `removePlots` reports them.
  return { coordinateInfo, serverId: OWN_REALM };
});
