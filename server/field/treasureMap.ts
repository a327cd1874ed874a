import { HeroState } from '../../src/citywar/HeroState';
import { Text } from '../../src/core/texts';
import { cellOfText } from '../../src/fieldmap/grid';
import { BOSS_KEY } from '../../src/fieldmap/rules';
import { isPeacefulPixel, TREASURE, canStand } from './land';
import { sendAlarms } from './alarms';
import { eventLog } from './log';
import './others';
import './computerCarts';
import { type March, Next, Status } from './March';
import { goalsOn, marchByKey, marchesOf } from './marches';
import { saveMarch, sendUpdates, sendSite } from './marchUpdates';
import { recordOf, encodedMarchList } from './marchesForClients';
import { unwatchField, watchField, watchedMap } from './fieldWatchers';
import { homeOf, REALMS } from './realms';
import { rulerOf } from './rulers';
import { SiteKind, siteKindOf, siteRow, type Site, siteAt } from './sites';
import { refillSites } from './siteRefills';
import { runDueSteps } from './marchSteps';
import { endMarch } from './landSteps';
import { springAmbushes } from './encounters';
import { turnBack } from './marchWays';
import { storeGathered } from './gathering';
import { keyOf } from './marchTeams';
import { payForPlots } from './plotPrizes';
import { freeExpiredPlots } from './plots';
import { mapIndex } from './warState';
import type { GameServer } from '../core/GameServer';
import { arriveHome, type Group, onGroupState } from '../troops/groups';
import { afterEachAnswer, on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { everySecond } from '../core/seconds';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { isOpen } from '../player/functions';
import { onInvitation } from '../social/chatRequests';
import { warThing } from './warThings';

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

afterEachAnswer(({ server }) => sendUpdates(server));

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
    return !!march && !(group.auto && [Status.STATIONED, Status.AMBUSHES].includes(march.status));
  },
  startReturn(group, player, server) {
    const march = marchOfGroup(server, player, group);
    if (!march) arriveHome(server, player, group);
    else if (march.status === Status.FIGHTS) saveMarch(server, march, { next: Next.GO_HOME });
    else if (march.status !== Status.RETURNS) turnBack(server, march, server.now);
  },
});

/** The march of a troop group. Undefined if the group is not on the map. */
const marchOfGroup = (server: GameServer, player: Player, group: Group): March | undefined => {
  const march = marchByKey(server, keyOf(group));
  return march?.leader.uid === player.uid && march.group === group.uid ? march : undefined;
};

// Chat messages that link to a place on a field map

const PLACE_LINE = 2;
const HUNT_LINE = 11;

/** Returns the text of a chat message with a link to a place, such as "[12,34] Farm Lv.3". */
for (const line of [PLACE_LINE, HUNT_LINE])
  onInvitation(line, ({ server, player }, value) => {
    const cell = cellOfText(value, ',');
    const place = `${cell.x},${cell.y}`;
    need(isOpen(player, FunctionManageIdx.RMAP), Text.NOT_OPEN);
    const map = watchedMap(player);
    const isOnWarMap = map !== TREASURE && value === `${place},${mapIndex(server, map)}`;
    if (isOnWarMap) {
      need(canStand(cell, map), Text.NO_TARGET);
      return [`[${place}] ${warThing(server, cell, map)?.name ?? ''}`.trim()];
    }
    need(value === place && canStand(cell), Text.NO_TARGET);
    const site = siteAt(server, cell);
    const isMonster = !!site && siteKindOf(site) === SiteKind.MONSTER;
    need(line === PLACE_LINE || isMonster, Text.NO_TARGET);
    return [site ? `[${value}] ${siteName(site)}` : `[${value}]`];
  });

function siteName(site: Site): string {
  const { name, lv } = siteRow(site);
  return site.quarry ? `${site.quarry.name} Lv.${site.quarry.level}` : `${name} Lv.${lv}`;
}
