import { Setting, type SettingId } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { cellAt, cellCentre, cellKey, cellOfKey, cellOfText, KING_WAR_MAP, type Point } from '../../src/fieldmap/grid';
import { type Rows, setPlot } from '../../src/fieldmap/plotRows';
import { readProps } from '../../src/core/readProps';
import { monsterPower, PER_10000, scoreAwardKind } from '../../src/fieldmap/rules';
import { DAY, midnight } from '../../src/core/day';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { victoryWorth } from '../contests/victories';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { courtOf } from '../court/court';
import { nextFounders } from '../lords/founders';
import { isComputerPlayer } from '../core/uids';
import { payRankPrize } from '../social/rankPrizes';
import { changePlayer } from '../core/reach';
import { give } from '../player/rewards';
import { Contest, contestAt, FINAL_STAGE, WAR_MAPS_OPEN_AT, throneWar, warAt } from '../core/season';
import { addOwed } from '../core/records';
import { numberSetting, row, type Row, setting, table } from '../core/tables';
import { canStand, KING_WAR, placeOfArea, WAR_MAPS } from './land';
import { Errand, FightKind, isMoving, type March, Next, placeAt, Status, FULL_HEALTH } from './March';
import { OWN_REALM, REALMS } from './realms';
import { onMembers } from '../legion/legions';
import { marchesOf, marchesOn, removeMarch, saveMarch, showSpoils, sendToWatchers } from './marches';
import { goneRecord, SPEED_UP } from './sites';
import { endEvening, groupLegions, throneOf } from './throne';
import {
  changeWar,
  contestOf,
  type ScoreKind,
  mapIndex,
  newWar,
  phases,
  type Round,
  type Score,
  SCORES,
  type Thing,
  type War,
  warOf,
  decidedThrone,
} from './warState';
import {
  FIGHT_SECONDS,
  hurt,
  luck,
  meetOthers,
  setMarchRules,
  showFight,
  strengthOf,
  walk,
  ALL_HEALTH,
} from './marchSteps';
import { translate } from '../core/translation';

// The king war: legions, or in a season servers, fight for points on maps of their own.

/** Values of `type` in `HLMAPFACTIONKINGELEMENT`, the table of all things on war maps. */
enum ThingType {
  MONSTER = 2,
  CHEST = 6,
  GRAIL = 7,
  /** A beacon gives points to the team that holds it. */
  BEACON = 8,
}

const GRAIL_TIMES = Setting.WAR_GRAILS;
const CHEST_TIMES = Setting.WAR_CHESTS;
/** Number of things on a new map: all beacons, the grail, and monsters up to this number. */
const THINGS_AT_START = 24;
/** The land between the start areas, in which monsters appear. */
const MONSTER_LAND = { left: 6, top: 70, width: 52, height: 148 };
/** A monster of level n on a war map is as strong as one of 5n on the treasure map. */
const STRENGTH_OF_LEVEL = 5;
/** Largest share of its health that a team loses when it beats a monster. */
const LARGEST_LOSS_AGAINST_MONSTER = 0.5;
/** Width and height of a fog cell, in pixels. */
const FOG_CELL = 64;
/** Number of the side to which onlookers belong. */
export const ONLOOKERS = 0;
const KEPT_ROUNDS = 10;
/** Seconds that a team needs to take a chest or the grail. */
const SECONDS_TO_TAKE = 10;
/** Seconds until a defeated team has recovered. */
const SECONDS_TO_RECOVER = 60;
const KEPT_NOTICES = 30;
const KEPT_DEFEATS = 30;
/** Rank prizes and the name of the war in their mails, by contest and group. */
const PRIZES = {
  [Contest.LEGIONS]: [
    { awards: 23, name: translate('King War') },
    { awards: 26, name: translate('King War of the Second Group') },
  ],
  [Contest.SERVERS]: [{ awards: 116, name: translate('War of Servers') }],
  [Contest.FOUR_SERVERS]: [{ awards: 49, name: translate('War of Four Servers') }],
};
/** Id of the buff that the teams of the king's legion have. */
export const BANNER = 2001;
/** Ids in `NOTICE` of the news that the ticker of the king war shows. */
enum WarNotice {
  BEATEN = 4001,
  GRAIL_TAKEN,
  GRAIL_LOST,
  CHEST,
}
/** Id in `NOTICE` of the message that a team has won many fights. All players who have the map open receive it. */
const MANY_KILLS_NOTICE = 3002;
const FOOD_PER_LEVEL = 500;
/**
 * Points that players earn: `beacon` for each second on a beacon, `grail` for each second with the grail, `hunt` for
 * each level of a beaten monster.
 */
const POINTS = { beacon: 1, grail: 3, kill: 50, chest: 100, hunt: 20 };

const numbersOf = (id: SettingId) => setting(id).split(',').map(Number);

/** Whether the war maps are open. */
export const isWarOn = (server: GameServer): boolean => {
  const war = warOf(server);
  return war.start > 0 && server.now >= war.start && server.now < phases(war).mapCloses;
};

const openingTime = (now: number): number => midnight(now) + WAR_MAPS_OPEN_AT;

/** When the next war opens its maps. */
export function nextStart(server: GameServer): number {
  let start = openingTime(server.now);
  while (start <= server.now || !warAt(server, start)) start += DAY;
  return start;
}

/** When the next war for the throne begins, with its first evening. */
export function nextThroneWar(server: GameServer): number {
  const start = throneWar(server) + WAR_MAPS_OPEN_AT;
  return start > server.now ? start : throneWar(server, start + FINAL_STAGE * DAY) + WAR_MAPS_OPEN_AT;
}

/**
 * The side and map of a player's legion, in a season those of his server. Undefined for onlookers, who see the first
 * map.
 */
export function warSideOf(server: GameServer, legion: number) {
  const ownUid = contestOf(server) === Contest.LEGIONS ? legion : OWN_REALM;
  for (const map of WAR_MAPS) {
    const side = warOf(server, map).sides.find((one) => one.legion === ownUid);
    if (side) return { ...side, map };
  }
  return undefined;
}

// Opening, running and closing the war

const areasOf = (contest: Contest) =>
  [...table('HLMAPFACTIONKINGAREA').values()].filter(({ type }) => type === contest);

/** The legions or servers that fight on each map, with their start areas. */
function sidesOf(server: GameServer, contest: Contest): War['sides'][] {
  const areas = areasOf(contest);
  const groups =
    contest === Contest.LEGIONS ? throneOf(server).groups.map((group) => group.map(({ uid }) => uid)) : [REALMS];
  return groups.map((group) => group.slice(0, areas.length).map((legion, i) => ({ area: areas[i].id, legion })));
}

/**
 * The current king war, or else the next one: its kind of contest, and the sides of its first map. `sides` is empty for
 * a coming war of legions.
 */
export function contestants(server: GameServer): { contest: Contest; sides: War['sides'] } {
  const war = warOf(server);
  if (isWarOn(server)) return { contest: contestOf(server), sides: war.sides };
  const contest = warAt(server, nextStart(server))!.contest;
  return { contest, sides: contest === Contest.LEGIONS ? [] : sidesOf(server, contest)[0] };
}

/** Opens the maps for the war that begins at `start`. Without a war or without fighters they stay closed. */
export function openWar(server: GameServer, start: number): void {
  const plan = warAt(server, start);
  const sidesOfMaps = plan ? sidesOf(server, plan.contest) : [];
  if (!sidesOfMaps.length) return;
  WAR_MAPS.forEach((map, i) => {
    const war = changeWar(server, map);
    const { rounds: resultsOfEarlierWars } = war;
    const sides = sidesOfMaps[i] ?? [];
    const isMapUsed = sides.length > 0;
    const things = isMapUsed ? thingsAtStart(start, map) : {};
    Object.assign(war, { ...newWar(), ...plan, rounds: resultsOfEarlierWars, start, sides, things });
    uncoverStartAreas(war);
  });
}

/** Shows news in the ticker of the players who have the map open, and keeps it for those who open the map later. */
function announce(server: GameServer, map: number, noticeId: WarNotice, ...textParams: string[]): void {
  const war = changeWar(server, map);
  const notice = { noticeId, textParams, noticeTime: Math.floor(server.now) };
  war.notices = [...(war.notices ?? []), notice].slice(-KEPT_NOTICES);
  sendToWatchers(server, [map], 'ProtoChat_ChatPushNoticeReq', notice);
}

/** Removes the thing that a march has taken or beaten. `fightEnd`: when the fight for it is over, in server seconds. */
function removeThing(server: GameServer, { map, target }: March, fightEnd = 0): void {
  const key = cellKey(target.x, target.y);
  delete changeWar(server, map).things[key];
  sendToWatchers(server, [map], 'ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq', {
    factionKingAreaIndex: mapIndex(server, map),
    destinationInfo: [{ ...goneRecord(key), battleTime: Math.round(fightEnd * 1000) }],
  });
}

/** The table rows of all things of a type. */
const elements = (type: ThingType) =>
  [...table('HLMAPFACTIONKINGELEMENT').values()].filter((element) => element.type === type);

/** What stands on a new map of the king war: beacons and the grail on fixed cells, monsters on random ones. */
function thingsAtStart(start: number, map: number): War['things'] {
  const { fightBegins } = phases({ start });
  const things: War['things'] = {};
  const putUp = ({ id, data: cell }: Row<'HLMAPFACTIONKINGELEMENT'>, from: number) => {
    const { x, y } = cellOfText(cell);
    things[cellKey(x, y)] = { id, from };
  };
  for (const beacon of elements(ThingType.BEACON)) putUp(beacon, fightBegins);
  // The grail appears some time after the fight has begun.
  for (const grail of elements(ThingType.GRAIL)) putUp(grail, fightBegins + numbersOf(GRAIL_TIMES)[0]);
  addMonsters(things, start, map);
  return things;
}

/** Puts random monsters on random cells until `THINGS_AT_START` things stand on the map. */
function addMonsters(things: War['things'], warStart: number, map: number): void {
  const monsters = elements(ThingType.MONSTER);
  const random = seeded(warStart + map);
  const { left, top, width, height } = MONSTER_LAND;
  while (Object.keys(things).length < THINGS_AT_START) {
    const cell = { x: left + Math.floor(width * random()), y: top + Math.floor(height * random()) };
    const key = cellKey(cell.x, cell.y);
    const isFree = canStand(cell, KING_WAR) && !things[key];
    if (!isFree) continue;
    const { id } = monsters[Math.floor(monsters.length * random())];
    things[key] = { id, from: warStart };
  }
}

/** Puts up the next chest when its time has come. */
function putUpNextChest(server: GameServer, map: number): void {
  const war = warOf(server, map);
  const { chests: chestsSoFar = 0 } = war;
  const secondsOfFight = numbersOf(CHEST_TIMES)[chestsSoFar] ?? Infinity;
  if (server.now < phases(war).fightBegins + secondsOfFight) return;
  changeWar(server, map).chests = chestsSoFar + 1;
  const chest = elements(ThingType.CHEST)[chestsSoFar];
  if (chest) putUpThing(server, map, chest);
}

/** Puts a chest or the grail on its cell, and shows it to the players who have the map open. */
function putUpThing(server: GameServer, map: number, { id, data: cell }: Row<'HLMAPFACTIONKINGELEMENT'>): void {
  const { x, y } = cellOfText(cell);
  const key = cellKey(x, y);
  const thing = (changeWar(server, map).things[key] = { id, from: Math.floor(server.now) });
  sendToWatchers(server, [map], 'ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq', {
    factionKingAreaIndex: mapIndex(server, map),
    destinationInfo: [thingRecord(String(key), thing)],
  });
}

/** Runs the king war, every second: opens and closes its maps, counts points and decides who has won. */
export function runWar(server: GameServer): void {
  runThroneWar(server);
  const { now } = server;
  const war = warOf(server);
  const { fightBegins, fightEnds, mapCloses } = phases(war);
  // `closeWar` removes the sides.
  const isInProgress = () => war.sides.length > 0;
  const isDecided = war.rounds.at(-1)?.start === war.start;
  if (isInProgress() && now >= fightEnds && !isDecided) decideWar(server);
  const areMapsOpen = war.start > 0 && now < mapCloses;
  if (areMapsOpen) {
    const hasFightBegun = now >= fightBegins;
    for (const map of WAR_MAPS) runMap(server, map, hasFightBegun);
    return;
  }
  if (isInProgress()) closeWar(server);
  openDueWar(server);
}

/** Runs an open map of the king war for a second: its chests, its fog and the points of its teams. */
function runMap(server: GameServer, map: number, hasFightBegun: boolean): void {
  const isUsed = warOf(server, map).sides.length > 0;
  if (isUsed) putUpNextChest(server, map);
  for (const march of Object.values(marchesOn(server, map))) {
    if (isMoving(march)) liftFog(server, march);
    if (hasFightBegun) countSecond(server, march);
  }
}

/** Opens the war of this evening, also late if the server was stopped at its beginning. */
function openDueWar(server: GameServer): void {
  const { now } = server;
  const today = openingTime(now);
  const lastOpening = now < today ? today - DAY : today;
  const isNew = lastOpening > warOf(server).start;
  if (isNew && now < phases({ start: lastOpening }).fightEnds) openWar(server, lastOpening);
}

/**
 * Lets a waiting team take the thing on its cell, and adds the points that a team earns in this second for holding a
 * beacon or the grail.
 */
function countSecond(server: GameServer, march: March): void {
  const thing = thingAt(server, march.target, march.map);
  const canBeTaken = thing && thing.type !== ThingType.MONSTER;
  if (canBeTaken && isReadyToTake(march)) takeThing(server, march, thing.type, server.now);
  if (march.grail) addPoints(server, march, 'holyGrailScore', POINTS.grail);
  // A team that has just occupied the beacon already gets its first point.
  const holdsBeacon = march.status === Status.COLLECTS && thing?.type === ThingType.BEACON;
  if (holdsBeacon) addPoints(server, march, 'collectScore', POINTS.beacon);
}

/** Whether a team stands on a cell, is not recovering from a defeat and does not bear the grail. */
function isReadyToTake({ status, until: recoversUntil, grail }: March): boolean {
  return status === Status.STATIONED && !recoversUntil && !grail;
}

/** Sends the scores that have changed in this second. Players on either map receive the scores of both groups. */
export function sendScores(server: GameServer): void {
  const changed = scoreRows(server, ({ time }) => time === Math.floor(server.now));
  if (changed.length)
    sendToWatchers(server, WAR_MAPS, 'ProtoFactionKing_FactionKingScoreInfoReq', { playerScoreInfo: changed });
}

/** The scores on both maps for clients. With `isWanted`, only those for which it returns true. */
export const scoreRows = (server: GameServer, isWanted: (score: Score) => boolean = () => true) =>
  WAR_MAPS.flatMap((map) =>
    Object.values(warOf(server, map).scores)
      .filter(isWanted)
      .map((score) => scoreRow(score, mapIndex(server, map))),
  );

/** Chooses the legions a day before the war for the throne. */
function runThroneWar(server: GameServer): void {
  const throne = throneOf(server);
  const start = isThroneUndecided(server) ? throne.start : throneWar(server);
  // In a new world the strongest legions are known only after the computer players have founded their legions.
  if (server.now < start - DAY || nextFounders(server).length) return;
  if (throne.start !== start || !throne.groups.length) groupLegions(server);
  decideMissedEvening(server, start);
}

/** Whether the last war for the throne is over but has no result, because the server was stopped meanwhile. */
function isThroneUndecided(server: GameServer): boolean {
  const { start, groups, ranks } = throneOf(server);
  const hasNoResult = groups.length > 0 && !ranks.length;
  const evenings = FINAL_STAGE;
  const isOver = server.now >= start + evenings * DAY;
  if (!hasNoResult || !isOver) return false;
  // In a season, servers fought on those evenings instead of legions: there is nothing to decide.
  return contestAt(server.season, start + WAR_MAPS_OPEN_AT) === Contest.LEGIONS;
}

/** An evening that passed while the server was stopped is won by the strongest legions, which are first in their groups. */
function decideMissedEvening(server: GameServer, start: number): void {
  const { stage, groups, ranks } = throneOf(server);
  const opened = start + (stage - 1) * DAY + WAR_MAPS_OPEN_AT;
  const isFought = warOf(server).start === opened;
  const isOver = server.now >= phases({ start: opened }).fightEnds;
  if (isFought || !isOver || !groups.length || ranks.length) return;
  const places = groups.map((group) => group.map(({ uid }) => uid));
  saveRound(server, { contest: Contest.LEGIONS, stage, start: opened, scores: [] }, places);
}

export const scoreRow = (score: Score, groupId = KING_WAR): Init<Messages['ProtoFactionKing.PlayerScoreInfo']> => ({
  playerUid: score.uid,
  playerName: score.name,
  icon: score.icon,
  groupId,
  factionUid: score.legion,
  ownScore: totalOf(score),
  ...Object.fromEntries(SCORES.map((kind) => [kind, score[kind]])),
  boxNum: score.boxes,
  awardId: score.awarded.at(-1) ?? 0,
  scoreTime: score.time,
});

/** The fighting is over: ranks the sides of each map by the points of their players. */
function decideWar(server: GameServer): void {
  const { contest = Contest.LEGIONS, stage, start } = warOf(server);
  const wars = WAR_MAPS.map((map) => warOf(server, map)).filter(({ sides }) => sides.length);
  // Copies the scores for the result of the war: the current scores still change when players claim rewards.
  const scores: Score[] = JSON.parse(JSON.stringify(wars.flatMap((war) => Object.values(war.scores))));
  const pointsOf = (sideId: number) =>
    scores.filter(({ legion }) => legion === sideId).reduce((sum, score) => sum + totalOf(score), 0);
  const rankedSideIds = wars.map(({ sides }) => {
    const sideIds = sides.map(({ legion }) => legion);
    return sideIds.sort((a, b) => pointsOf(b) - pointsOf(a));
  });
  saveRound(server, { contest, stage, start, scores }, rankedSideIds);
}

/**
 * Adds the result of a war to the list of those that players can read. Wars that decide the throne have a limit of their
 * own. Otherwise the many wars between servers in a season would push them out of the list.
 */
function addRound(rounds: readonly Round[], round: Round): Round[] {
  const alike = rounds.filter((other) => decidedThrone(other) === decidedThrone(round));
  const forgotten = alike.length < KEPT_ROUNDS ? null : alike[0];
  return [...rounds.filter((other) => other !== forgotten), round];
}

/**
 * Saves the result of an evening of the king war, and pays the prizes after the last evening. `places` holds the sides
 * on each map, the best first.
 */
function saveRound(server: GameServer, evening: Omit<Round, 'ranks'>, places: number[][]): void {
  const war = changeWar(server);
  const previousRound = war.rounds.at(-1);
  war.rounds = addRound(war.rounds, { ...evening, ranks: places.flat(), groups: places });
  const { contest = Contest.LEGIONS, stage: eveningNumber } = evening;
  // Wars that began in an older version had only this evening, without a number.
  const isOldWar = !eveningNumber;
  const isLastEvening = isOldWar || eveningNumber === FINAL_STAGE;
  if (contest === Contest.LEGIONS && !isOldWar) endEvening(server, places);
  if (isLastEvening) payPrizes(server, contest, scoresOfWar(evening, previousRound), places);
}

/**
 * The scores that count for the prizes of a war. `lastRound` is the war before this evening. If it was the first evening
 * of the same war for the throne, its scores count, too.
 */
function scoresOfWar(evening: Omit<Round, 'ranks'>, lastRound: Round | undefined): Score[] {
  const { contest = Contest.LEGIONS, start = 0, scores } = evening;
  const isSecondEvening =
    contest === Contest.LEGIONS && lastRound?.stage === 1 && start - (lastRound.start ?? 0) === DAY;
  return isSecondEvening ? [...lastRound.scores, ...scores] : scores;
}

/**
 * The side for which each player has scored. If he has fought on two evenings, his side of the second one counts, because
 * the later score replaces the earlier one.
 */
const lastSides = (scores: Score[]): Map<number, number> => new Map(scores.map(({ uid, legion: side }) => [uid, side]));

/**
 * Mails all players who have scored the prize for the place of their side. `places` holds the sides on each map, the best
 * first. Each map has prizes of its own.
 */
function payPrizes(server: GameServer, contest: Contest, scores: Score[], places: number[][]): void {
  const scoresWithPoints = scores.filter((score) => totalOf(score) > 0);
  for (const [uid, side] of lastSides(scoresWithPoints))
    places.forEach((rankedSides, map) => {
      const { awards, name } = PRIZES[contest][map];
      const place = rankedSides.indexOf(side) + 1;
      if (place) payRankPrize(server, uid, awards, name, place);
    });
}

/** Rewards for points that the player has reached and not yet claimed. */
export function awardsFor(server: GameServer, playerScore: Score): Row<'DYNASTY_AWARD'>[] {
  const kind = scoreAwardKind(contestOf(server) === Contest.FOUR_SERVERS);
  const points = totalOf(playerScore);
  return [...table('DYNASTY_AWARD').values()].filter(
    ({ id, type, integral }) => type === kind && points >= integral && !playerScore.awarded.includes(id),
  );
}

/** Closes the maps of the king war. Players receive unclaimed rewards by mail. */
function closeWar(server: GameServer): void {
  for (const map of WAR_MAPS) {
    for (const playerScore of Object.values(warOf(server, map).scores)) {
      const player = isComputerPlayer(playerScore.uid) ? null : server.playerByUid(playerScore.uid);
      const unclaimed = awardsFor(server, playerScore).map(({ rewards }) => rewards);
      if (player)
        changePlayer(server, player, (context) =>
          addOwed(context, { [translate('Points of the King War')]: unclaimed }),
        );
    }
    for (const march of Object.values(marchesOn(server, map))) removeMarch(server, march);
    Object.assign(changeWar(server, map), { sides: [], scores: {}, victories: {}, teams: {}, things: {}, fog: {} });
  }
}

export const totalOf = (score: Score): number => SCORES.reduce((sum, kind) => sum + score[kind], 0);

/** The score of a march's owner. Without one, he starts with 0 points. */
export function scoreOf(server: GameServer, { leader, map }: Pick<March, 'leader' | 'map'>): Score {
  const { uid, name, head, side } = leader;
  return (changeWar(server, map).scores[uid] ??= {
    uid,
    name,
    icon: head,
    legion: side,
    boxes: 0,
    time: 0,
    awarded: [],
    holyGrailScore: 0,
    battleScore: 0,
    collectScore: 0,
    hunterScore: 0,
  });
}

/** Adds points to a player's score, until the fighting ends. */
function addPoints(server: GameServer, march: March, kind: ScoreKind, points: number): void {
  if (!points || server.now >= phases(warOf(server)).fightEnds) return;
  const playerScore = scoreOf(server, march);
  playerScore[kind] += points;
  playerScore.time = Math.floor(server.now);
}

/** Removes the fog around a march, for its side. */
export function liftFog(server: GameServer, march: March): void {
  // Distances from the march, in fog cells.
  const [left, right, top, bottom] = setting(Setting.CLOUD_LIFTED).split(':').map(Number);
  const { x, y } = placeAt(march, server.now);
  const column = Math.round(x / FOG_CELL);
  const line = Math.round(y / FOG_CELL);
  const area = [column + left, line + top, column + right, line + bottom];
  uncoverFog(changeWar(server, march.map), march.leader.side, area);
}

/** Removes the fog for a side in an area of fog cells. */
function uncoverFog(war: War, side: number, [left, top, right, bottom]: number[]): void {
  const fogRows = (war.fog[side] ??= {});
  for (let y = Math.max(0, top); y <= bottom; y++) {
    const row: Rows = new Map([[y, (fogRows[y] ??= [])]]);
    for (let x = Math.max(0, left); x <= right; x++) setPlot(row, x, y, true);
  }
}

/** Each side sees its own start area from the beginning. Onlookers see the whole map. */
function uncoverStartAreas(war: War): void {
  const { x: right, y: bottom } = cellCentre(KING_WAR_MAP.columns, KING_WAR_MAP.rows);
  const wholeMap = [0, 0, Math.ceil(right / FOG_CELL), Math.ceil(bottom / FOG_CELL)];
  uncoverFog(war, ONLOOKERS, wholeMap);
  for (const { area, legion: side } of war.sides) uncoverFog(war, side, fogOverStartArea(area));
}

/** The part of the fog over a start area, in fog cells: left, top, right and bottom. */
function fogOverStartArea(area: number): number[] {
  const [x, y, width, height] = row('HLMAPFACTIONKINGAREA', area)!.area.split(':').map(Number);
  const from = cellCentre(x, y);
  const to = cellCentre(x + width, y + height);
  return [from.x, from.y, to.x, to.y].map((pixel) => Math.round(pixel / FOG_CELL));
}

// What marches do on the war maps

/** The monster, chest, grail or beacon on a cell. Undefined if there is none, or if it has not appeared yet. */
export function thingAt(server: GameServer, { x, y }: Point, map: number) {
  const thing = warOf(server, map).things[cellKey(x, y)];
  const hasAppeared = thing && thing.from <= server.now;
  const element = hasAppeared ? row('HLMAPFACTIONKINGELEMENT', thing.id) : undefined;
  return element && { ...element, from: thing.from };
}

/** Power of a monster on a war map. */
export const warMonsterPower = (level: number): number => monsterPower(STRENGTH_OF_LEVEL * level);

/** Rewards for taking or beating a thing, besides its points. */
function spoilsOf({ type, lv }: { type: number; lv: number }): string {
  if (type === ThingType.MONSTER) return `3:10003:${FOOD_PER_LEVEL * lv}`;
  return type === ThingType.CHEST ? SPEED_UP : '';
}

/** Gives a march's owner a reward at once, and shows it above the march. */
function giveReward(server: GameServer, march: March, goods: string): void {
  const owner = server.playerByUid(march.leader.uid);
  if (owner) changePlayer(server, owner, (context) => give(context, goods));
  showSpoils(server, march, goods);
}

/** The record of a monster, a chest, the grail or a beacon for clients. */
export const thingRecord = (key: string, { id, from }: Thing) => {
  const { x, y } = cellOfKey(Number(key));
  const { type, name, lv: level, leader } = row('HLMAPFACTIONKINGELEMENT', id)!;
  const thing = {
    resourceId: id,
    elementType: type,
    destinationCoordinateInfo: { X: x, Y: y },
    dropItem: spoilsOf({ type, lv: level }),
  };
  return type === ThingType.MONSTER
    ? { ...thing, name, npcLv: level, leader, power: warMonsterPower(level), wildMonsterHPRate: String(FULL_HEALTH) }
    : { ...thing, wildMonsterRefreshTime: from, remainderResource: 1 };
};

/**
 * What a march can take on a cell: a chest or the grail only once, from a beacon the points for all seconds until the
 * fighting ends.
 */
export function amountAt(server: GameServer, { x, y }: Point, map: number): number {
  const thing = warOf(server, map).things[cellKey(x, y)];
  const isBeacon = thing && row('HLMAPFACTIONKINGELEMENT', thing.id)!.type === ThingType.BEACON;
  if (!isBeacon) return 1;
  const holder = Object.values(marchesOn(server, map)).find(
    ({ status, target }) => status === Status.COLLECTS && target.x === x && target.y === y,
  );
  const { from: appearsAt } = thing;
  // A free beacon could be occupied now, or as soon as it appears.
  const countsFrom = holder ? holder.since : Math.max(server.now, appearsAt);
  const seconds = phases(warOf(server)).fightEnds - countsFrom;
  return Math.max(0, Math.floor(POINTS.beacon * seconds));
}

/** Changes with which a march stands on its target cell. `until`: when that ends, in server seconds; 0 for no end. */
const stayAtTarget = (march: March, status: Status, now: number, until = 0): Partial<March> => {
  const { x, y } = march.target;
  return { status, at: cellCentre(x, y), way: [], since: now, until, fight: null };
};

/** A march begins to take a chest or the grail, or to hold a beacon until the fighting ends. */
function takeThing(server: GameServer, march: March, type: number, now: number): void {
  const isBeacon = type === ThingType.BEACON;
  const until = isBeacon ? phases(warOf(server)).fightEnds : now + SECONDS_TO_TAKE;
  const rate = isBeacon ? POINTS.beacon : 1 / SECONDS_TO_TAKE;
  saveMarch(server, march, { ...stayAtTarget(march, Status.COLLECTS, now, until), rate });
}

/** A march fights the monster on its target cell. If it wins, it stays there; otherwise it returns home. */
function hunt(server: GameServer, march: March, monster: { type: number; lv: number }, now: number): void {
  const teamStrength = strengthOf(march) * luck();
  const monsterStrength = warMonsterPower(monster.lv);
  const won = teamStrength >= monsterStrength;
  const shownFight = { kind: FightKind.MONSTER, won, against: '' };
  if (!won) {
    hurt(server, march, ALL_HEALTH);
    showFight(server, march, now, shownFight, Next.CONTINUE);
    return;
  }
  hurt(server, march, (monsterStrength / teamStrength) * LARGEST_LOSS_AGAINST_MONSTER);
  addPoints(server, march, 'hunterScore', POINTS.hunt * monster.lv);
  const fightEnd = now + FIGHT_SECONDS;
  removeThing(server, march, fightEnd);
  showFight(server, march, now, shownFight, Next.CONTINUE);
  giveReward(server, march, spoilsOf(monster));
}

/** A march has taken the chest or the grail on its cell. */
function removeTaken(server: GameServer, march: March, type: number): void {
  removeThing(server, march);
  if (type === ThingType.GRAIL) {
    march.grail = true;
    announce(server, march.map, WarNotice.GRAIL_TAKEN, march.leader.name);
    return;
  }
  scoreOf(server, march).boxes++;
  addPoints(server, march, 'collectScore', POINTS.chest);
  announce(server, march.map, WarNotice.CHEST, march.leader.name);
}

/** Median power of the teams on a map. */
function medianPower(server: GameServer, map: number): number {
  const powers = Object.values(marchesOn(server, map)).map(({ power }) => power);
  return powers.sort((a, b) => a - b)[(powers.length - 1) >> 1];
}

/** Points for a victory over another team. Victories over weak teams, or again over the same player, bring fewer. */
function pointsForVictory(server: GameServer, winner: March, loser: March): number {
  const victories = (changeWar(server, winner.map).victories ??= {});
  const strength = loser.power / medianPower(server, winner.map);
  return Math.round(POINTS.kill * victoryWorth(victories, winner.leader.uid, loser.leader.uid, strength));
}

const RULES: Parameters<typeof setMarchRules>[1] = {
  /** A march has reached a cell: it fights for it, takes what is there, or waits, openly or in ambush. */
  arrive(server, march, now) {
    if (meetOthers(server, march, now)) return;
    const thing = thingAt(server, march.target, march.map);
    const waits = march.errand === Errand.AMBUSH ? Status.AMBUSHES : Status.STATIONED;
    if (!thing) saveMarch(server, march, stayAtTarget(march, waits, now));
    else if (thing.type === ThingType.MONSTER) hunt(server, march, thing, now);
    else takeThing(server, march, thing.type, now);
  },

  /** Defeated teams recover at home. */
  comeHome(server, march, now) {
    const recovery = stayAtTarget(march, Status.STATIONED, now, now + SECONDS_TO_RECOVER);
    saveMarch(server, march, { ...recovery, target: march.homeCell });
  },

  /** A march has taken a chest or the grail, held a beacon until the fighting ended, or recovered at home. */
  finish(server, march, now) {
    const thing = march.status === Status.COLLECTS ? thingAt(server, march.target, march.map) : undefined;
    if (thing && thing.type !== ThingType.BEACON) removeTaken(server, march, thing.type);
    const hasRecovered = march.status === Status.STATIONED;
    if (hasRecovered) for (const member of march.team) member.health = FULL_HEALTH;
    saveMarch(server, march, stayAtTarget(march, Status.STATIONED, now));
    if (thing?.type === ThingType.CHEST) giveReward(server, march, spoilsOf(thing));
  },

  /** The winner gets points, and the grail if the loser had it. All players who have the map open receive the news. */
  beaten(server, loser, winner) {
    addPoints(server, winner, 'battleScore', pointsForVictory(server, winner, loser));
    announceVictory(server, winner, loser);
    markDefeat(server, loser);
    // Changed last, because the news say whether the loser had the grail.
    if (loser.grail) [loser.grail, winner.grail] = [false, true];
  },
};

/** Sends the news of a victory. A round number of victories of one team, such as every tenth, is also announced. */
function announceVictory(server: GameServer, winner: March, loser: March): void {
  const news = loser.grail ? WarNotice.GRAIL_LOST : WarNotice.BEATEN;
  announce(server, loser.map, news, winner.leader.name, loser.leader.name);
  const isRoundNumber = winner.kills % numberSetting(Setting.KILLS_MARKED) === 0;
  if (isRoundNumber)
    sendToWatchers(server, [winner.map], 'ProtoChat_ChatPushNoticeReq', {
      noticeId: MANY_KILLS_NOTICE,
      textParams: [winner.leader.name, String(winner.kills)],
    });
}

/** Adds the place of a defeat to the last ones, which clients show on the map. */
function markDefeat(server: GameServer, loser: March): void {
  const { x, y } = placeAt(loser, server.now);
  const war = changeWar(server, loser.map);
  war.fallen = [...(war.fallen ?? []), cellAt(x, y)].slice(-KEPT_DEFEATS);
}
for (const map of WAR_MAPS) setMarchRules(map, RULES);

/** Takes the teams of a player off a war map. If one of them bears the grail, the grail returns to its place. */
function removeTeams(server: GameServer, map: number, player: Player): void {
  const marches = marchesOf(server, player, map);
  if (!marches.length) return;
  const [grail] = elements(ThingType.GRAIL);
  for (const march of marches) {
    if (march.grail) putUpThing(server, map, grail);
    removeMarch(server, march);
  }
  const { teams } = changeWar(server, map);
  delete teams[player.uid];
}

onMembers({
  /** The teams of a player who leaves his legion leave the war. In wars between servers he still fights for his server. */
  left(server, _legion, player) {
    if (contestOf(server) !== Contest.LEGIONS) return;
    for (const map of WAR_MAPS) removeTeams(server, map, player);
  },
});

/** Puts a team into the start area of its side. */
export function enterWar(server: GameServer, march: March, side: { legion: number; map: number }, cell: Point): void {
  march.leader.side = side.legion;
  if (hasBanner(server, side.legion)) march.power = Math.floor(march.power * (1 + bannerShare()));
  saveMarch(server, Object.assign(march, { map: side.map, target: cell, at: cellCentre(cell.x, cell.y) }));
  liftFog(server, march);
}

/** Whether teams of this legion have the buff `BANNER`: the legion that holds the throne has it in wars of legions. */
export const hasBanner = (server: GameServer, legion: number): boolean =>
  contestOf(server) === Contest.LEGIONS && courtOf(server).legion === legion;

/** Share by which the banner raises a team's power: the mean of its shares of attack and defence. */
function bannerShare(): number {
  const gains = readProps(row('HBUFF', BANNER)?.prop);
  return gains.reduce((sum, { share }) => sum + share, 0) / Math.max(1, gains.length) / PER_10000;
}

/** Sends a march to a cell. Returns false if no route leads there. */
export function sendInWar(server: GameServer, march: March, target: Point, changes: Partial<March> = {}): boolean {
  return walk(server, march, cellCentre(target.x, target.y), server.now, { target, errand: Errand.GO, ...changes });
}

export const homeOfSide = (area: number): Point => placeOfArea(area, KING_WAR);
