import { Text } from '../../src/core/texts';
import { cellKey, type Point } from '../../src/fieldmap/grid';
import type { Context } from '../core/Context';
import { cellOf } from './marchRecord';
import { encodedMarchList } from './marchesForClients';
import { unwatchField, watchField } from './fieldWatchers';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { ONLOOKERS } from './warFog';
import { thingRecord, amountToTake } from './warThings';
import { ownSide, mapOf, ownWar, indexOf } from './kingWarPlace';

// What players see on a map of the king war: the sides' start areas, the things and marches on it, and the fog.

/**
 * Clients rank sides with equal points in the order of `pointOfDepartureInfo`, so all players must receive the same
 * order.
 */
on('ProtoFactionKing_FactionKingGetStartAreaInfoReq', (_request, context) => ({
  factionKingAreaIndex: indexOf(context),
  pointOfDepartureInfo: ownWar(context).sides.map(({ area, legion }) => ({ areaId: area, factionUid: legion })),
}));

on('ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq', ({ screenCoordinate }, context) => {
  need(screenCoordinate);
  const { XLeft, XRight, YLeft, YRight } = screenCoordinate;
  const destinationInfo = Object.entries(ownWar(context).things)
    .map(([key, thing]) => thingRecord(key, thing))
    .filter(({ destinationCoordinateInfo: { X, Y } }) => X >= XLeft && X <= XRight && Y >= YLeft && Y <= YRight);
  return { factionKingAreaIndex: indexOf(context), destinationInfo };
});

/** The record of the thing on a cell. Refuses the request if there is none. */
const needThing = (context: Context, cell: Point) => {
  const key = cellKey(cell.x, cell.y);
  const thing = ownWar(context).things[key];
  need(thing, Text.NO_TARGET);
  return thingRecord(String(key), thing);
};

on('ProtoFactionKing_FactionKingGetCollectResourceInfoReq', ({ resourceCoordinate }, context) => {
  const cell = cellOf(resourceCoordinate);
  const { resourceId, destinationCoordinateInfo, dropItem } = needThing(context, cell);
  return {
    resourceInfo: {
      resourceId,
      destinationCoordinateInfo,
      dropItem,
      remainderResource: amountToTake(context.server, cell, mapOf(context)),
      factionKingAreaIndex: indexOf(context),
    },
  };
});

on('ProtoFactionKing_FactionKingGetWildMonsterInfoReq', ({ wildMonsterCoordinate }, context) => ({
  resourceInfo: { ...needThing(context, cellOf(wildMonsterCoordinate)), factionKingAreaIndex: indexOf(context) },
}));

on('ProtoFactionKing_FactionKingGetSpaceInfoReq', ({ resourceCoordinate }, context) => ({
  resourceInfo: { destinationCoordinateInfo: resourceCoordinate, factionKingAreaIndex: indexOf(context) },
}));

/** The cells without fog for the player's side, by row. */
on('ProtoFactionKing_FactionKingGetFactionKingAreaFogInfoReq', (_request, context) => {
  const clearRows = ownWar(context).fog[ownSide(context)?.legion ?? ONLOOKERS] ?? {};
  return { pointFogInfo: Object.entries(clearRows).map(([y, x]) => ({ y: Number(y), x })) };
});

on('ProtoFactionKing_FactionKingGetAllMarchRouteInfoReq', (_request, context) => {
  const { server, player } = context;
  const map = mapOf(context);
  watchField(player, map);
  return encodedMarchList(server, map);
});

on('ProtoFactionKing_FactionKingExitFactionKingReq', (_request, { player }) => unwatchField(player));

on('ProtoFactionKing_FactionKingGetMarchDeadCoordinateReq', (_request, context) => ({
  marchDeadCoordinates: (ownWar(context).fallen ?? []).map(({ x, y }) => ({ X: x, Y: y })),
}));
