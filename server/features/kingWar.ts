/*
 * Answers the requests of the war on the king's map: when it is held and who meets, what lies on
 * the map, how teams are put up and sent, and who has scored. All handlers work on one shared war
 * state, read through warOf and changed through changeWar or the field modules. A step every
 * second moves war and marches on. A team is first put up in its side's start area and can set off
 * only once the first phase has come. At the end most handlers are registered again under the
 * names for the war of four servers.
 */
import { Setting } from '../../src/core/settings';
import { DAY, DAY_TURN } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { MOST_HEROES } from '../../src/core/teamPlaces';
import { cellCentre, cellKey, type Point } from '../../src/fieldmap/grid';
import type { Context } from '../Context';
import { soundAlarms } from '../field/alarms';
import { hasten } from '../field/helps';
import { canStand, KING_WAR } from '../field/land';
import { Errand, healthOf, isMoving, type March, Status } from '../field/March';
import '../field/warriors';
import { lookAway, marchByKey, marchesOf, marchesOn, recordOf, saveMarch, watch } from '../field/marches';
import { areEnemies, chase, passTime, turnBack } from '../field/steps';
import { newMarch } from '../field/teams';
import {
  contestants,
  homeOfSide,
  isOn,
  lift,
  nextStart,
  passWar,
  phases,
  scoreOf,
  scoreRow,
  sendInWar,
  sideOf,
  thingAt,
  thingRecord,
  totalOf,
} from '../field/war';
import { changeWar, lastOfLegions, mapIndex, warOf } from '../field/warState';
import { OWN_REALM, REALMS } from '../field/realms';
import { figuresOf } from '../phantoms';
import { Contest, RIVALS, runs } from '../season';
import type { GameServer } from '../GameServer';
import { handlerOf, on, onLogin } from '../handlers';
import { heroes } from '../heroes';
import { legionPowers, membership } from '../legions';
import { need } from '../Refusal';
import { give } from '../rewards';
import { everySecond } from '../seconds';
import { numberSetting, row } from '../tables';

const MOST_TEAMS = Setting.KING_WAR_TEAMS;
const NOT_YET = Text.FIGHT_BEGINS_IN;
const [BEFORE, AFTER] = [1, 2];
const TICKER = 4;

everySecond((server) => {
  // Taken before passWar, which may add a round; a different number afterwards means that a war
  // has just ended, and everyone gets the new history.
  const { length } = warOf(server).rounds;
  passWar(server);
  passTime(server, KING_WAR);
  soundAlarms(server, KING_WAR);
  if (warOf(server).rounds.length !== length)
    server.tellAll('ProtoFactionKing_FactionKingHistoryInfoReq', history(server));
});

/**
 * The wire writes X and Y, the field code x and y. A missing cell becomes 0, 0.
 */
const cellOf = (cell: { X: number; Y: number } | undefined): Point => ({ x: cell?.X ?? 0, y: cell?.Y ?? 0 });

/**
 * Undefined when the player's legion takes no side in this war, so callers must allow for that.
 */
const ownSide = ({ server, player }: Context) => sideOf(server, membership(player).legion);

on('ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq', (_request, { server, now }) => {
  // During a war its own start is told, otherwise that of the next one.
  const start = isOn(server) ? warOf(server).start : nextStart(now);
  const [, closing, end] = phases({ start });
  return { startTime: start, endTime: end, showTime: start, stage: now < closing ? BEFORE : AFTER };
});

/** The player's own side first. */
on('ProtoFactionKing_FactionKingGetStartAreaInfoReq', (_request, context) => {
  const { server } = context;
  const own = ownSide(context);
  // Sorts a copy, so the order in the war state stays as it is. With no own side all compare equal
  // and keep their places.
  const sides = [...warOf(server).sides].sort((a, b) => Number(b === own) - Number(a === own));
  return {
    factionKingAreaIndex: mapIndex(server),
    pointOfDepartureInfo: sides.map(({ area, legion }) => ({ areaId: area, factionUid: legion })),
  };
});

const THREE_HOURS = 10_800;
/** Every contest is decided in one evening, the day after it has been announced. */
const FINAL = 2;

/** Who meets, or has just met. */
function groupsOf(server: GameServer, isOfFour: boolean) {
  const last = warOf(server).rounds.at(-1);
  // For three hours from its start, a round that is no longer being fought still counts as the
  // latest meeting. After that the coming contestants are shown.
  const isOver = !!last?.start && !isOn(server) && server.now - last.start < THREE_HOURS;
  // A finished round yields its sides in order of rank, which makes the index below the final
  // place. Their areas are not kept, hence the 0.
  const { contest, sides } = isOver
    ? { contest: last.contest, sides: last.ranks.map((legion) => ({ legion, area: 0 })) }
    : contestants(server);
  // Two requests share this function, and each gets an empty list while the contest belongs to the
  // other.
  if ((contest === Contest.FOUR_SERVERS) !== isOfFour) return [];
  const ofLegions = contest === Contest.LEGIONS;
  const powers = ofLegions ? legionPowers(server) : {};
  // A side without a legion power is rated by its strength among the rivals, times 1000, or plain
  // 1000 if it has no entry. A missing area is counted from the first of four: the third realm
  // gets 1203.
  return sides.map(({ legion, area }, i) => ({
    ...{ factionUid: legion, baseRank: i + 1, groupId: KING_WAR, stage: isOfFour ? 1 : FINAL },
    basePower: Math.floor(powers[legion] ?? 1000 * (RIVALS[legion]?.strength ?? 1)),
    serverId: ofLegions ? OWN_REALM : legion,
    ...(isOfFour && { areaId: area || FIRST_OF_FOUR + REALMS.indexOf(legion) }),
    lastRank: isOver ? i + 1 : 0,
  }));
}

/**
 * groupsOf reads this only when a request comes, long after the module has loaded, so it may stand
 * below.
 */
const FIRST_OF_FOUR = 1201;

on('ProtoFactionKing_FactionKingGetFactionsInfoReq', (_request, { server }) => {
  const groupInfo = groupsOf(server, false);
  return groupInfo.length ? { factions: { [KING_WAR]: { groupInfo } } } : {};
});

/** The war of four servers is told of from the morning on. */
on('ProtoCrossFactionKing_CrossFactionKingGetFactionsInfoReq', (_request, { server, now }) => {
  const groupInfo = groupsOf(server, true);
  // Start of the current day plus the turn of the day. Before that moment the reply is empty. The
  // reply wants milliseconds, while the server counts in seconds.
  const morning = Math.floor(now / DAY) * DAY + DAY_TURN;
  return groupInfo.length && now >= morning
    ? { factions: { [KING_WAR]: { groupInfo } }, activityStartTime: morning * 1000 }
    : {};
});

on('ProtoCrossFactionKing_CrossFactionKingGetStartAreaDetailInfoReq', ({ areaId }, { server }) => {
  const side = warOf(server).sides.find(({ area }) => area === areaId);
  need(side, Text.NO_TARGET);
  const { legion } = side;
  const factionName = RIVALS[legion]?.name ?? '';
  return { factionKingAreaIndex: mapIndex(server), areaId, serverId: legion, factionUid: legion, factionName };
});

/** Nobody asks how the last war of legions has ended: it is told at the login, and when a war is over. */
const history = (server: GameServer) => ({
  nextTime: nextStart(server.now),
  groupInfo: (lastOfLegions(server)?.ranks ?? []).map((legion, i) => ({ factionUid: legion, lastRank: i + 1 })),
});

onLogin((context) => context.pushAfter('ProtoFactionKing_FactionKingHistoryInfoReq', history(context.server)));

// The map

on('ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq', ({ screenCoordinate }, { server }) => {
  need(screenCoordinate);
  // All four edges belong to the screen, so a thing lying exactly on one is sent.
  const { XLeft, XRight, YLeft, YRight } = screenCoordinate;
  const destinationInfo = Object.entries(warOf(server).things)
    .map(([key, thing]) => thingRecord(key, thing))
    .filter(({ destinationCoordinateInfo: { X, Y } }) => X >= XLeft && X <= XRight && Y >= YLeft && Y <= YRight);
  return { factionKingAreaIndex: mapIndex(server), destinationInfo };
});

/**
 * The record for the thing on a cell; an empty cell is refused, so callers need no check.
 */
const thingOf = ({ server }: Context, cell: Point) => {
  const thing = warOf(server).things[cellKey(cell.x, cell.y)];
  need(thing, Text.NO_TARGET);
  return thingRecord(String(cellKey(cell.x, cell.y)), thing);
};

on('ProtoFactionKing_FactionKingGetCollectResourceInfoReq', ({ resourceCoordinate }, context) => {
  const { resourceId, destinationCoordinateInfo } = thingOf(context, cellOf(resourceCoordinate));
  return {
    resourceInfo: {
      resourceId,
      destinationCoordinateInfo,
      remainderResource: 1,
      factionKingAreaIndex: mapIndex(context.server),
    },
  };
});

on('ProtoFactionKing_FactionKingGetWildMonsterInfoReq', ({ wildMonsterCoordinate }, context) => ({
  resourceInfo: { ...thingOf(context, cellOf(wildMonsterCoordinate)), factionKingAreaIndex: mapIndex(context.server) },
}));

// Nothing is looked up for an empty space; the client gets its own coordinates back with the map
// index.
on('ProtoFactionKing_FactionKingGetSpaceInfoReq', ({ resourceCoordinate }, { server }) => ({
  resourceInfo: { destinationCoordinateInfo: resourceCoordinate, factionKingAreaIndex: mapIndex(server) },
}));

on('ProtoFactionKing_FactionKingGetFactionKingAreaFogInfoReq', (_request, { server, player }) => ({
  pointFogInfo: Object.entries(warOf(server).fog[sideOf(server, membership(player).legion)?.legion ?? 0] ?? {}).map(
    ([y, x]) => ({
      y: Number(y),
      x,
    }),
  ),
}));

// Teams

on('ProtoFactionKing_FactionKingGetAllMarchRouteInfoReq', (_request, { server, player }) => {
  // Asking for all marches also signs the player up as a watcher of this map, until the exit
  // request calls lookAway.
  watch(player, KING_WAR);
  return { marchRouteInfos: Object.values(marchesOn(server, KING_WAR)).map((march) => recordOf(server, march)) };
});

on('ProtoFactionKing_FactionKingExitFactionKingReq', (_request, { player }) => lookAway(player));

on('ProtoFactionKing_FactionKingGetMarchInfoReq', (_request, { server, player }) => ({
  marchInfos: (warOf(server).teams[player.uid] ?? []).map(({ name, key, created, figures }) => ({
    name,
    heroUidStr: key,
    createTime: created,
    marchRouteViewStr: figures,
  })),
}));

/**
 * Gate for every order to an existing team: it must be on this map, be led by the player, have
 * health left and not be in a fight.
 */
function ownMarch({ server, player }: Context, key: string): March {
  const march = marchByKey(server, key, KING_WAR);
  need(
    march && march.leader.uid === player.uid && march.status !== Status.FIGHTS && healthOf(march) > 0,
    Text.NO_TARGET,
  );
  return march;
}

interface Team {
  key: string;
  name: string;
  figures: string;
  cell: Point;
}

/** Puts up a new team in the player's start area. */
function putUp(context: Context, { key, name, figures, cell }: Team): void {
  const { server, player, now } = context;
  const side = ownSide(context);
  need(isOn(server) && side && canStand(cell, KING_WAR), Text.NO_TARGET);
  const home = homeOfSide(side.area);
  // The area is written left:top:width:height. Both borders count as inside, so 10:20:5:5 takes x
  // from 10 to 15 and y from 20 to 25.
  const [left, top, width, height] = row('HLMAPFACTIONKINGAREA', side.area)!.area.split(':').map(Number);
  need(cell.x >= left && cell.x <= left + width && cell.y >= top && cell.y <= top + height, Text.NO_TARGET);
  // The key ends with a comma, and the slice drops the empty piece behind it: '12,7,' gives '12'
  // and '7'. Without that comma the last hero would be lost.
  const uids = key.split(',').slice(0, -1);
  // Heroes of the player's other marches on this map. Their uids are made strings, because those
  // cut from the key are strings too.
  const busy = new Set(marchesOf(server, player, KING_WAR).flatMap(({ team }) => team.map(({ uid }) => String(uid))));
  const own = heroes(player);
  // Between one hero and MOST_HEROES, and none twice.
  need(uids.length > 0 && uids.length <= MOST_HEROES && new Set(uids).size === uids.length, Text.NO_TARGET);
  need(
    uids.every((uid) => own[uid] && !busy.has(uid)),
    Text.NO_TARGET,
  );
  const teams = (changeWar(server).teams[player.uid] ??= []);
  // Counts the teams listed in the war state, not the marches now on the map.
  need(teams.length < numberSetting(MOST_TEAMS), Text.NO_TARGET);
  const march = newMarch(player, { uid: 0, heroes: uids.join(','), figures: [0, 0] }, home, now);
  march.leader.side = side.legion;
  const shown = figuresOf(player, (figures || '0,0').split(',').map(Number));
  // The march takes the client's key, under which all later orders look for it. It stands on the
  // chosen cell from the start, with target and position agreeing.
  Object.assign(march, { key, map: KING_WAR, figures: shown, target: cell, at: cellCentre(cell.x, cell.y) });
  teams.push({ name, key, created: Math.floor(now), figures });
  saveMarch(server, march);
  lift(server, march);
}

on('ProtoFactionKing_FactionKingMarchSetOffReq', (request, context) => {
  const { ownHeroUidStr: key, marchName: name, marchRouteViewStr: figures, followHeroUidStr, status } = request;
  const { server, now } = context;
  const cell = cellOf(request.destinationCoordinateInfo);
  // An unknown key means a new team, which is only put up by this request. A second request with
  // the same key makes it march.
  if (!marchByKey(server, key, KING_WAR)) {
    putUp(context, { key, name, figures, cell });
    return;
  }
  const march = ownMarch(context, key);
  need(now >= phases(warOf(server))[0], NOT_YET);
  const other = followHeroUidStr ? marchByKey(server, followHeroUidStr, KING_WAR) : undefined;
  // A team to follow must exist on this map and be an enemy; without one the given cell is the
  // goal.
  need(!followHeroUidStr || (other && areEnemies(march, other)), Text.NO_TARGET);
  // Any status other than an ambush counts as a plain march.
  const errand = status === Errand.AMBUSH ? Errand.AMBUSH : Errand.GO;
  // A moving enemy is chased, a standing one is marched at where it stands. Either call may report
  // that it cannot be done, and then the order is refused.
  need(
    other && isMoving(other)
      ? chase(server, march, other, now)
      : sendInWar(server, march, other?.target ?? cell, errand),
    Text.NO_TARGET,
  );
});

on('ProtoFactionKing_FactionKingRecallMarchReq', ({ heroUidStr }, context) =>
  turnBack(context.server, ownMarch(context, heroUidStr), context.now),
);

on('ProtoFactionKing_FactionKingSpeedMarchingReq', ({ heroUidStr, shopId }, context) =>
  hasten(context, ownMarch(context, heroUidStr), shopId),
);

on('ProtoFactionKing_FactionKingGetMarchDeadCoordinateReq', (_request, { server }) => ({
  marchDeadCoordinates: (warOf(server).fallen ?? []).map(({ x, y }) => ({ X: x, Y: y })),
}));

/** What has happened in this war. */
on('ProtoChat_ChatGetChatPushNoticeInfoReq', ({ noticeType }, { server }) => ({
  notices: noticeType === TICKER ? (warOf(server).notices ?? []) : [],
}));

on('ProtoFactionKing_FactionKingAmbushReq', ({ heroUidStr }, context) => {
  const march = ownMarch(context, heroUidStr);
  // Only a team that stands still, carries no grail and shares its cell with no thing of the map
  // may hide.
  need(march.status === Status.STATIONED && !march.grail && !thingAt(context.server, march.target), Text.NO_TARGET);
  saveMarch(context.server, march, { status: Status.AMBUSHES });
});

on('ProtoFactionKing_FactionKingRemoveAmbushReq', ({ heroUidStr }, context) => {
  const march = ownMarch(context, heroUidStr);
  need(march.status === Status.AMBUSHES, Text.NO_TARGET);
  saveMarch(context.server, march, { status: Status.STATIONED });
});

// Scores

/** Whoever takes part has a row, also before his first point. */
on('ProtoFactionKing_FactionKingScoreInfoReq', (_request, context) => {
  const { server, player } = context;
  const own = ownSide(context) && marchesOf(server, player, KING_WAR)[0];
  // Called for its effect: it makes the missing row, so it must come before the scores are read.
  if (own) scoreOf(server, own);
  return { playerScoreInfo: Object.values(warOf(server).scores).map((one) => scoreRow(one, mapIndex(server))) };
});

/** Rounds of one contest: the numbers of legions and of servers mean different things. */
const scoresOf = (server: GameServer, wanted: Contest) => ({
  scoreData: Object.fromEntries(
    warOf(server)
      .rounds.filter(({ contest = Contest.LEGIONS }) => contest === wanted)
      .map(({ scores }, i) => [
        i + 1,
        { groupData: { [KING_WAR]: { scoreData: scores.map((one) => scoreRow(one)) } } },
      ]),
  ),
});

// While the season runs the rounds between servers are shown, otherwise those between legions.
// scoresOf numbers them from 1 within the chosen contest.
on('ProtoFactionKing_FactionKingGetHisScoreDataReq', (_request, { server }) =>
  scoresOf(server, runs(server) ? Contest.SERVERS : Contest.LEGIONS),
);

on('ProtoCrossFactionKing_CrossFactionKingGetHisScoreDataReq', (_request, { server }) =>
  scoresOf(server, Contest.FOUR_SERVERS),
);

on('ProtoFactionKing_FactionKingGetScoreAwardReq', ({ awardId }, context) => {
  const { server, player } = context;
  const own = warOf(server).scores[player.uid];
  const award = row('DYNASTY_AWARD', awardId);
  // The player needs a row of scores, an award of type 1, at least its points and no earlier
  // claim. With 500 points asked, a total of 500 is enough.
  need(own && award?.type === 1 && totalOf(own) >= award.integral && !own.awarded.includes(awardId));
  changeWar(server).scores[player.uid].awarded.push(awardId);
  give(context, award.rewards);
  return { awardId, rewardStr: award.rewards };
});

// The war of four servers is asked for with requests of its own.

const ALIKE = [
  'GetAreaQinHuangTreasureInfo',
  'GetCollectResourceInfo',
  'GetWildMonsterInfo',
  'GetSpaceInfo',
  'GetStartAreaInfo',
  'GetAllMarchRouteInfo',
  'GetFactionKingActivityInfo',
  'GetFactionKingAreaFogInfo',
  'GetMarchInfo',
  'GetMarchDeadCoordinate',
  'ScoreInfo',
  'MarchSetOff',
  'SpeedMarching',
  'RecallMarch',
  'Ambush',
  'RemoveAmbush',
  'ExitFactionKing',
] as const;
// Must stay below the handlers above, since handlerOf looks them up at load time. Requests that
// the war of four servers answers differently, such as GetFactionsInfo and GetHisScoreData, are
// not in the list because they have handlers of their own.
for (const name of ALIKE)
  on(`ProtoCrossFactionKing_CrossFactionKing${name}Req`, handlerOf(`ProtoFactionKing_FactionKing${name}Req`) as never);
