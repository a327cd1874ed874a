import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { cellKey, type Point } from '../../src/fieldmap/grid';
import type { Context } from '../core/Context';
import { hasten } from './helps';
import { canStand, isInArea } from './land';
import { healthOf, isMoving, speedOnNewWay, type March } from './March';
import { Errand, MarchStatus } from '../../src/fieldmap/rules';
import { cellOf } from './marchRecord';
import { marchByKey, marchesOf } from './marches';
import { saveMarch } from './marchUpdates';
import { areEnemies } from './encounters';
import { chase, turnBack } from './marchWays';
import { newMarch, speedOf, keyOf } from './marchTeams';
import { isWarOn, changeWar, phases, warOf } from './warState';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { membersOf } from '../troops/groups';
import { need } from '../core/Refusal';
import { existingRow, numberSetting } from '../core/tables';
import { homeOfSide, enterWar, sendInWar, bannersOf, hasBanner } from './warEntry';
import { thingAt } from './warThings';
import { ownSide, mapOf, scoreMap, ownWar } from './kingWarPlace';

// Requests for the player's teams in the king war. He puts a team together in the start area of his side, then sends it
// to cells and after enemies. Each team is a march, whose key lists its heroes. A team that has taken the grail bears it
// for points, and cannot move.
//
// `figures` say which phantom cards change how the team's leading hero and troop look on the map: "hero,troop", with 0
// for none.

on('ProtoFactionKing_FactionKingGetMarchInfoReq', (_request, context) => ({
  marchInfos: (ownWar(context).teams[context.player.uid] ?? []).map(({ name, key, created, figures }) => ({
    name,
    heroUidStr: key,
    createTime: created,
    marchRouteViewStr: figures,
  })),
}));

const NOT_YET_TEXT = 800298;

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
  // Any thing on the cell counts as prey for the speed of the march: a monster, a chest, a beacon or the grail.
  const isHunt = !enemy && !!ownWar(context).things[cellKey(cell.x, cell.y)];
  const pace = speedOnNewWay(march, speedOf(context.player, { heroes: key }, { isHunt, map }));
  const isOnTheWay =
    enemy && isMoving(enemy)
      ? chase(server, march, enemy, now, pace)
      : sendInWar(server, march, enemy?.target ?? cell, { errand, ...pace });
  need(isOnTheWay, Text.NO_TARGET);
});

// New teams

/** A team as its player has put it together. */
interface Team {
  /** Key of the team's march. */
  key: string;
  name: string;
  figures: string;
  cell: Point;
}

/** Valid `figures`. */
const FIGURES = /^(-?\d{1,20},-?\d{1,20})?$/;

/** Puts a new team into the player's start area on the map of the king war. */
function putUpTeam(context: Context, { key, name, figures, cell }: Team): void {
  const { server, player, now } = context;
  const side = needStartCell(context, cell);
  const heroes = needFreeHeroes(context, key, side.map);
  // All players on the map receive both texts, so only the usual form is accepted.
  const areTextsValid = key === keyOf({ heroes }) && FIGURES.test(figures);
  need(areTextsValid, Text.NO_TARGET);
  const teams = (changeWar(server, side.map).teams[player.uid] ??= []);
  need(teams.length < numberSetting(Setting.KING_WAR_TEAMS), Text.NO_TARGET);
  // Teams of the king war are none of the player's saved groups, so they have no uid.
  const group = { uid: 0, heroes, figures: (figures || '0,0').split(',').map(Number) as [hero: number, troop: number] };
  const march = newMarch(player, group, homeOfSide(side.area), now, side.map);
  teams.push({ name, key, created: Math.floor(now), figures });
  enterWar(server, march, side, cell);
  // The buff of the legion that holds the throne.
  if (hasBanner(server, side.legion)) context.push('ProtoBuff_BuffGetPlayerBuffsReq', bannersOf(context));
}

const FOUGHT_FOR_OTHERS_TEXT = 800301;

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
  const startArea = existingRow('HLMAPFACTIONKINGAREA', side.area).area;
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

// Orders for teams on the map

on('ProtoFactionKing_FactionKingRecallMarchReq', ({ heroUidStr }, context) => {
  const march = needOwnMarch(context, heroUidStr);
  need(!march.grail, Text.GRAIL_BEARER_STAYS);
  turnBack(context.server, march, context.now);
});

on('ProtoFactionKing_FactionKingSpeedMarchingReq', ({ heroUidStr, shopId }, context) =>
  hasten(context, needOwnMarch(context, heroUidStr), shopId),
);

on('ProtoFactionKing_FactionKingAmbushReq', ({ heroUidStr }, context) => {
  const march = needOwnMarch(context, heroUidStr);
  const isOnThing = !!thingAt(context.server, march.target, march.map);
  need(march.status === MarchStatus.STATIONED && !march.grail && !isOnThing, Text.NO_TARGET);
  saveMarch(context.server, march, { status: MarchStatus.AMBUSHES });
});

on('ProtoFactionKing_FactionKingRemoveAmbushReq', ({ heroUidStr }, context) => {
  const march = needOwnMarch(context, heroUidStr);
  need(march.status === MarchStatus.AMBUSHES, Text.NO_TARGET);
  saveMarch(context.server, march, { status: MarchStatus.STATIONED });
});

/** The player's march with this key. Refuses the request if the march cannot take orders now. */
function needOwnMarch(context: Context, key: string): March {
  const { server, player } = context;
  const march = marchByKey(server, key, mapOf(context));
  need(march && march.leader.uid === player.uid && march.status !== MarchStatus.FIGHTS, Text.NO_TARGET);
  need(healthOf(march) > 0, Text.BEATEN_CANNOT_MARCH);
  return march;
}
