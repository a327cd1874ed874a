import { HeroState } from '../../src/citywar/HeroState';
import { Text } from '../../src/core/texts';
import { BOSS_KEY, MarchStatus } from '../../src/fieldmap/rules';
import { isPeacefulPixel, TREASURE } from './land';
import { sendAlarms } from './alarms';
import { eventLog } from './log';
import './computerTeams';
import './otherRealms';
import './computerCarts';
import { type March, Next } from './March';
import { goalsOn, marchByKey, marchesOf } from './marches';
import { saveMarch, sendUpdates, sendSite } from './marchUpdates';
import { recordOf, encodedMarchList } from './marchesForClients';
import { unwatchField, watchField } from './fieldWatchers';
import { homeOf, REALMS } from './realms';
import { rulerOf } from './rulers';
import { refillSites } from './siteRefills';
import { runDueSteps } from './marchSteps';
import { endMarch } from './landSteps';
import { springAmbushes } from './encounters';
import { turnBack } from './marchWays';
import { storeGathered } from './gathering';
import { keyOf } from './marchTeams';
import { payForPlots } from './plotPrizes';
import { freeExpiredPlots } from './plots';
import type { GameServer } from '../core/GameServer';
import { arriveHome, type Group, onGroupState } from '../troops/groups';
import { afterEachReply, on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { everySecond } from '../core/seconds';
import './fieldBookmarks';

// The treasure map, on which the teams of four servers (realms) march. Each second, its function of `everySecond`
// refills the sites and lets all marches continue (`marchSteps`). Players who have the map open receive the changes.
//
// `siteRequests` shows players what is on the map, and `marchRequests` has their orders.

// Each second

everySecond((server) => {
  for (const key of refillSites(server, () => goalsOn(server))) sendSite(server, key);
  runDueSteps(server, TREASURE);
  freeExpiredPlots(server);
  payForPlots(server);
  springAmbushes(server, isPeacefulPixel);
  sendAlarms(server, TREASURE);
  sendUpdates(server);
});

afterEachReply(({ server }) => sendUpdates(server));

// The map and its marches for players

/** All marches on the map. From now on the player receives their updates. */
on('ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq', (_request, { server, player }) => {
  watchField(player, TREASURE);
  return encodedMarchList(server, TREASURE);
});

on('ProtoQinHuangTreasure_TreasureExitQinHuangTreasureReq', (_request, { player }) => unwatchField(player));

on('ProtoQinHuangTreasure_TreasureGetPlayerMarchRouteInfoReq', (_request, { server, player }) => {
  const beast = marchByKey(server, BOSS_KEY);
  return {
    marchRouteInfos: [...marchesOf(server, player), ...(beast ? [beast] : [])].map((march) => recordOf(server, march)),
  };
});

on('ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq', () => ({
  peaceStartInfo: REALMS.map((serverId) => ({ areaId: homeOf(serverId), serverId })),
}));

on('ProtoQinHuangTreasure_TreasureGetStartAreaDetailInfoReq', ({ areaId }, { server }) => {
  const serverId = REALMS.find((realm) => homeOf(realm) === areaId);
  need(serverId, Text.NO_TARGET);
  return { areaId, serverId, ...rulerOf(server, serverId) };
});

on('ProtoQinHuangTreasure_TreasureGetEventLogReq', (_request, { server }) => ({ eventLog: eventLog(server) }));

// Troop groups on the map

onGroupState(HeroState.RMAP, {
  leave(group, player, server) {
    const march = marchOfGroup(server, player, group);
    if (!march) return;
    storeGathered(server, march, server.now);
    endMarch(server, march);
  },
  /** Whether the group cannot take new orders: it is on the map, and not an automatic group that stands on a cell. */
  isBusy(group, player, server) {
    const march = marchOfGroup(server, player, group);
    return !!march && !(group.auto && [MarchStatus.STATIONED, MarchStatus.AMBUSHES].includes(march.status));
  },
  startReturn(group, player, server) {
    const march = marchOfGroup(server, player, group);
    if (!march) arriveHome(server, player, group);
    else if (march.status === MarchStatus.FIGHTS) saveMarch(server, march, { next: Next.GO_HOME });
    else if (march.status !== MarchStatus.RETURNS) turnBack(server, march, server.now);
  },
});

/** The march of a troop group. Undefined if the group is not on the map. */
const marchOfGroup = (server: GameServer, player: Player, group: Group): March | undefined => {
  const march = marchByKey(server, keyOf(group));
  return march?.leader.uid === player.uid && march.group === group.uid ? march : undefined;
};
