import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { cellKey, type Point } from '../../src/fieldmap/grid';
import type { Context } from '../core/Context';
import { sendAlarms } from './alarms';
import { hasten } from './helps';
import { canStand, KING_WAR, WAR_MAPS, isInArea } from './land';
import { Errand, healthOf, isMoving, speedOnNewWay, Status, type March } from './March';
import { cellOf } from './marchRecord';
import './warriors';
import { encodedMarchList, unwatchField, marchByKey, marchesOf, saveMarch, watchField } from './marches';
import { runDueSteps } from './marchSteps';
import { areEnemies } from './encounters';
import { chase, turnBack } from './marchWays';
import { newMarch, speedOf, keyOf } from './marchTeams';
import { runWar, warSideOf } from './war';
import { nextStart } from './warSchedule';
import { isWarOn, changeWar, mapIndex, phases, type Round, type War, warOf } from './warState';
import { isSeasonOn } from '../core/season';
import { Contest, FINAL_STAGE } from '../core/warCalendar';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import type { GameServer } from '../core/GameServer';
import { handlerOf, on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { membersOf } from '../troops/groups';
import { membershipOf } from '../legion/legions';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row } from '../core/tables';
import { ONLOOKERS } from './warFog';
import { homeOfSide, enterWar, hasBanner, BANNER, sendInWar } from './warEntry';
import { sendScores, scoreOf, scoreRows, scoreRow, awardsFor } from './warScores';
import { thingRecord, amountAt, thingAt } from './warThings';

// Requests of players in the king war: its maps, their teams and marches there, and the scores. `war` runs the war
// itself, and `kingWarGroups` says who takes part.

const MOST_TEAMS = Setting.KING_WAR_TEAMS;
const NOT_YET_TEXT = 800298;
const FOUGHT_FOR_OTHERS_TEXT = 800301;
/** `noticeType` of the events that clients show in the ticker of the king war. */
const TICKER_NOTICES = 4;

everySecond((server) => {
  runWar(server);
  for (const map of WAR_MAPS) {
    runDueSteps(server, map);
    sendAlarms(server, map);
  }
  sendScores(server);
});

/** The side for which the player fights, and its map. Undefined for onlookers. */
const ownSide = ({ server, player }: Pick<Context, 'server' | 'player'>) =>
  warSideOf(server, membershipOf(player).legion);
/** The map on which the player's side fights; for onlookers the first map. */
const mapOf = (place: Pick<Context, 'server' | 'player'>): number => ownSide(place)?.map ?? KING_WAR;
/** The map on which the player has a score, even if he has left his legion since. */
const scoreMap = ({ server, player }: Pick<Context, 'server' | 'player'>): number | undefined =>
  WAR_MAPS.find((map) => warOf(server, map).scores[player.uid]);
const ownWar = (context: Context): Readonly<War> => warOf(context.server, mapOf(context));
const indexOf = (context: Context): number => mapIndex(context.server, mapOf(context));

/** The times of the current war, or else of the next one. */
on('ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq', (_request, { server }) => {
  const { start, stage = FINAL_STAGE } = isWarOn(server) ? warOf(server) : { start: nextStart(server) };
  return { startTime: start, endTime: phases({ start }).mapCloses, showTime: start, stage };
});

/**
 * Clients rank sides with equal points in the order of `pointOfDepartureInfo`, so all players must receive the same
 * order.
 */
on('ProtoFactionKing_FactionKingGetStartAreaInfoReq', (_request, context) => ({
  factionKingAreaIndex: indexOf(context),
  pointOfDepartureInfo: ownWar(context).sides.map(({ area, legion }) => ({ areaId: area, factionUid: legion })),
}));

// Monsters, chests and other targets on the map, and the fog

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
      remainderResource: amountAt(context.server, cell, mapOf(context)),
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

// Teams of the players, and their marches

on('ProtoFactionKing_FactionKingGetAllMarchRouteInfoReq', (_request, context) => {
  const { server, player } = context;
  const map = mapOf(context);
  watchField(player, map);
  return encodedMarchList(server, map);
});

on('ProtoFactionKing_FactionKingExitFactionKingReq', (_request, { player }) => unwatchField(player));

on('ProtoFactionKing_FactionKingGetMarchInfoReq', (_request, context) => ({
  marchInfos: (ownWar(context).teams[context.player.uid] ?? []).map(({ name, key, created, figures }) => ({
    name,
    heroUidStr: key,
    createTime: created,
    marchRouteViewStr: figures,
  })),
}));

/** The player's march with this key. Refuses the request if the march cannot take orders now. */
function needOwnMarch(context: Context, key: string): March {
  const { server, player } = context;
  const march = marchByKey(server, key, mapOf(context));
  need(march && march.leader.uid === player.uid && march.status !== Status.FIGHTS, Text.NO_TARGET);
  need(healthOf(march) > 0, Text.BEATEN_CANNOT_MARCH);
  return march;
}

/** Form of `figures`: "hero,troop", the player's phantom cards whose skins the map shows for the team; 0 for none. */
const FIGURES = /^(-?\d{1,20},-?\d{1,20})?$/;

/** The phantom cards in a text of the form `FIGURES`. */
const cardsOf = (figures: string) => (figures || '0,0').split(',').map(Number) as [hero: number, troop: number];

/** A team as its player has put it together. */
interface Team {
  /** Key of the team's march. */
  key: string;
  name: string;
  figures: string;
  cell: Point;
}

/** Puts a new team into the player's start area on the map of the king war. */
function putUpTeam(context: Context, { key, name, figures, cell }: Team): void {
  const { server, player, now } = context;
  const side = needStartCell(context, cell);
  const heroes = needFreeHeroes(context, key, side.map);
  // All players on the map receive both texts, so only the usual form is accepted.
  const areTextsValid = key === keyOf({ heroes }) && FIGURES.test(figures);
  need(areTextsValid, Text.NO_TARGET);
  const teams = (changeWar(server, side.map).teams[player.uid] ??= []);
  need(teams.length < numberSetting(MOST_TEAMS), Text.NO_TARGET);
  // Teams of the king war are none of the player's saved groups, so they have no uid.
  const group = { uid: 0, heroes, figures: cardsOf(figures) };
  const march = newMarch(player, group, homeOfSide(side.area), now, side.map);
  teams.push({ name, key, created: Math.floor(now), figures });
  enterWar(server, march, side, cell);
  // The new team has a banner, too.
  if (hasBanner(server, side.legion)) context.push('ProtoBuff_BuffGetPlayerBuffsReq', bannersOf(context));
}

/**
 * The player's side in the war. Refuses the request if he cannot put a team on this cell: it must be in the start area
 * of his side, and he must not have scored for another legion, which he has left since.
 */
function needStartCell(context: Context, cell: Point) {
  const { server, player } = context;
  const side = ownSide(context);
  need(isWarOn(server) && side && canStand(cell, side.map), Text.NO_TARGET);
  // The other legion may fight on the other map.
  const mapWithScore = scoreMap(context);
  const ownScore = mapWithScore === undefined ? undefined : warOf(server, mapWithScore).scores[player.uid];
  need(!ownScore || ownScore.legion === side.legion, FOUGHT_FOR_OTHERS_TEXT);
  const startArea = row('HLMAPFACTIONKINGAREA', side.area)!.area;
  need(isInArea(cell, startArea), Text.NO_TARGET);
  return side;
}

/**
 * The hero uids in the key of a new team. Refuses the request if the player lacks a hero or has already sent him out.
 */
function needFreeHeroes({ server, player }: Context, key: string, map: number): string {
  const uids = membersOf(key);
  const hasDuplicates = new Set(uids).size < uids.length;
  need(uids.length > 0 && uids.length <= MAX_TEAM_HEROES && !hasDuplicates, Text.NO_TARGET);
  const heroesOnMap = new Set(marchesOf(server, player, map).flatMap(({ team }) => team.map(({ uid }) => String(uid))));
  const heroes = heroesOf(player);
  need(
    uids.every((uid) => heroes[uid] && !heroesOnMap.has(uid)),
    Text.NO_TARGET,
  );
  return uids.join(',');
}

/**
 * Message with the buff `BANNER` for each of the player's teams; without buffs if his legion does not hold the throne.
 */
function bannersOf(context: Context) {
  const { server, player } = context;
  const side = ownSide(context);
  const endTime = phases(warOf(server)).mapCloses;
  const teams = side && hasBanner(server, side.legion) ? marchesOf(server, player, side.map) : [];
  const buffs = teams.map(({ key }) => [key, { buff: [{ id: BANNER, endTime, heroUidStr: key }] }]);
  return { funcId: FunctionManageIdx.DYNASTY_HEGMONY, buffs: Object.fromEntries(buffs) };
}

on('ProtoBuff_BuffGetPlayerBuffsReq', ({ funcId }, context) =>
  funcId === FunctionManageIdx.DYNASTY_HEGMONY ? bannersOf(context) : { funcId },
);

/** Puts a new team on the map, or sends one that is there to a cell or after an enemy march. */
on('ProtoFactionKing_FactionKingMarchSetOffReq', (request, context) => {
  const {
    ownHeroUidStr: key,
    marchName: name,
    marchRouteViewStr: figures,
    followHeroUidStr: pursued,
    status,
  } = request;
  const { server, now } = context;
  const cell = cellOf(request.destinationCoordinateInfo);
  const map = mapOf(context);

  const isNew = !marchByKey(server, key, map);
  if (isNew) {
    putUpTeam(context, { key, name, figures, cell });
    return;
  }

  const march = needOwnMarch(context, key);
  need(!march.grail, Text.GRAIL_BEARER_STAYS);
  need(now >= phases(warOf(server)).fightBegins, NOT_YET_TEXT);
  const enemy = pursued ? marchByKey(server, pursued, map) : undefined;
  need(!pursued || (enemy && areEnemies(march, enemy)), Text.NO_TARGET);

  const errand = status === Errand.AMBUSH ? Errand.AMBUSH : Errand.GO;
  const isHunt = !enemy && !!ownWar(context).things[cellKey(cell.x, cell.y)];
  const pace = speedOnNewWay(march, speedOf(context.player, { heroes: key }, { isHunt, map }));
  const isOnTheWay =
    enemy && isMoving(enemy)
      ? chase(server, march, enemy, now, pace)
      : sendInWar(server, march, enemy?.target ?? cell, { errand, ...pace });
  need(isOnTheWay, Text.NO_TARGET);
});

on('ProtoFactionKing_FactionKingRecallMarchReq', ({ heroUidStr }, context) => {
  const march = needOwnMarch(context, heroUidStr);
  need(!march.grail, Text.GRAIL_BEARER_STAYS);
  turnBack(context.server, march, context.now);
});

on('ProtoFactionKing_FactionKingSpeedMarchingReq', ({ heroUidStr, shopId }, context) =>
  hasten(context, needOwnMarch(context, heroUidStr), shopId),
);

on('ProtoFactionKing_FactionKingGetMarchDeadCoordinateReq', (_request, context) => ({
  marchDeadCoordinates: (ownWar(context).fallen ?? []).map(({ x, y }) => ({ X: x, Y: y })),
}));

/** The notices of the current war. */
on('ProtoChat_ChatGetChatPushNoticeInfoReq', ({ noticeType }, context) => ({
  notices: noticeType === TICKER_NOTICES ? (ownWar(context).notices ?? []) : [],
}));

on('ProtoFactionKing_FactionKingAmbushReq', ({ heroUidStr }, context) => {
  const march = needOwnMarch(context, heroUidStr);
  const isOnThing = !!thingAt(context.server, march.target, march.map);
  need(march.status === Status.STATIONED && !march.grail && !isOnThing, Text.NO_TARGET);
  saveMarch(context.server, march, { status: Status.AMBUSHES });
});

on('ProtoFactionKing_FactionKingRemoveAmbushReq', ({ heroUidStr }, context) => {
  const march = needOwnMarch(context, heroUidStr);
  need(march.status === Status.AMBUSHES, Text.NO_TARGET);
  saveMarch(context.server, march, { status: Status.STATIONED });
});

// Scores of the players, and the rewards for them

/** A player who has a team in the war is listed even before his first point. */
on('ProtoFactionKing_FactionKingScoreInfoReq', (_request, context) => {
  const { server, player } = context;
  const ownTeam = ownSide(context) && marchesOf(server, player, mapOf(context))[0];
  if (ownTeam) scoreOf(server, ownTeam);
  return { playerScoreInfo: scoreRows(server) };
});

/** The scores of a past war, by group. */
const groupsOfRound = ({ groups, ranks, scores }: Round) =>
  (groups ?? [ranks]).map((sides, i) => ({
    scoreData: scores.filter(({ legion }) => sides.includes(legion)).map((score) => scoreRow(score, i + 1)),
  }));

/**
 * Scores of the past wars of one contest. Contests are never mixed: `legion` is a legion's uid in wars of legions, but
 * a server's id in wars of servers.
 */
const scoresOf = (server: GameServer, wanted: Contest) => {
  const rounds = warOf(server).rounds.filter(({ contest = Contest.LEGIONS }) => contest === wanted);
  // Clients count both rounds and groups from 1.
  const numbered = <T>(list: T[]) => Object.fromEntries(list.map((entry, i) => [i + 1, entry]));
  return { scoreData: numbered(rounds.map((round) => ({ groupData: numbered(groupsOfRound(round)) }))) };
};

on('ProtoFactionKing_FactionKingGetHisScoreDataReq', (_request, { server }) =>
  scoresOf(server, isSeasonOn(server) ? Contest.SERVERS : Contest.LEGIONS),
);

on('ProtoCrossFactionKing_CrossFactionKingGetHisScoreDataReq', (_request, { server }) =>
  scoresOf(server, Contest.FOUR_SERVERS),
);

/** Gives the player a reward for his points in the current war. */
on('ProtoFactionKing_FactionKingGetScoreAwardReq', ({ awardId }, context) => {
  const { server, player } = context;
  const map = scoreMap(context);
  const playerScore = map === undefined ? undefined : changeWar(server, map).scores[player.uid];
  const award = playerScore && awardsFor(server, playerScore).find(({ id }) => id === awardId);
  need(award);
  playerScore.awarded.push(awardId);
  give(context, award.rewards);
  return { awardId, rewardStr: award.rewards };
});

// Requests that have a second name for the war of four servers. Both names use the same handler.

const SHARED_REQUESTS = [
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
for (const name of SHARED_REQUESTS)
  on(`ProtoCrossFactionKing_CrossFactionKing${name}Req`, handlerOf(`ProtoFactionKing_FactionKing${name}Req`) as never);
