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
import { Errand, FightKind, isMoving, type March, Next, placeAt, Status } from './March';
import { OWN_REALM, REALMS } from './realms';
import { onMembers } from '../legion/legions';
import { marchesOf, marchesOn, removeMarch, saveMarch, showSpoils, sendToWatchers } from './marches';
import { goneRecord } from './sites';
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
import { FIGHT_SECONDS, hurt, luck, meetOthers, setMarchRules, showFight, strengthOf, walk } from './marchSteps';
import { translate } from '../core/translation';

// The king war: legions, or in a season servers, fight for points on maps of their own.

/** Values of `type` in `HLMAPFACTIONKINGELEMENT`, the table of all things on war maps. */
enum ThingType {
  MONSTER = 2,
  CHEST = 6,
  GRAIL = 7,
  /** A place that gives points to the team that holds it. */
  POINT = 8,
}

const GRAIL_TIMES = Setting.WAR_GRAILS;
const CHEST_TIMES = Setting.WAR_CHESTS;
/** Number of things on a new map: all places of type `POINT`, the grail, and monsters up to this number. */
const THINGS_AT_START = 24;
/** Width and height of a fog cell, in pixels. */
const FOG_CELL = 64;
/** Number of the side to which onlookers belong. */
export const NO_SIDE = 0;
const KEPT_ROUNDS = 10;
/** Seconds that a team needs to take a chest or the grail. */
const SECONDS_TO_TAKE = 10;
/** Seconds until a defeated team has recovered. */
const SECONDS_TO_RECOVER = 60;
const KEPT_NOTICES = 30;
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
const SPEED_UP = '3:40023:1';
/**
 * Points that players earn: `second` for each second on a place of type `POINT`, `grail` for each second with the
 * grail, `hunt` for each level of a beaten monster.
 */
const POINTS = { second: 1, grail: 3, kill: 50, chest: 100, hunt: 20 };

const numbersOf = (id: SettingId) => setting(id).split(',').map(Number);

export const isWarOn = (server: GameServer): boolean => {
  const war = warOf(server);
  return war.start > 0 && server.now >= war.start && server.now < phases(war)[2];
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

export function openWar(server: GameServer, start: number): void {
  const contestPlan = warAt(server, start);
  const sides = contestPlan ? sidesOf(server, contestPlan.contest) : [];
  if (!sides.length) return;
  WAR_MAPS.forEach((map, i) => {
    const war = changeWar(server, map);
    const sidesOfMap = sides[i] ?? [];
    const things = sidesOfMap.length ? thingsAtStart(start, map) : {};
    Object.assign(war, { ...newWar(), ...contestPlan, rounds: war.rounds, start, sides: sidesOfMap, things });
    uncoverStartAreas(war);
  });
}

function announce(server: GameServer, map: number, noticeId: WarNotice, ...textParams: string[]): void {
  const war = changeWar(server, map);
  const notice = { noticeId, textParams, noticeTime: Math.floor(server.now) };
  war.notices = [...(war.notices ?? []), notice].slice(-KEPT_NOTICES);
  sendToWatchers(server, [map], 'ProtoChat_ChatPushNoticeReq', notice);
}

/** Removes the thing that a march has taken or beaten. `end`: when the fight for it is over, in server seconds. */
function removeThing(server: GameServer, { map, target }: March, end = 0): void {
  const key = cellKey(target.x, target.y);
  delete changeWar(server, map).things[key];
  sendToWatchers(server, [map], 'ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq', {
    factionKingAreaIndex: mapIndex(server, map),
    destinationInfo: [{ ...goneRecord(key), battleTime: Math.round(end * 1000) }],
  });
}

const elements = (type: ThingType) =>
  [...table('HLMAPFACTIONKINGELEMENT').values()].filter((element) => element.type === type);

function thingsAtStart(start: number, map: number): War['things'] {
  const [fight] = phases({ start });
  const random = seeded(start + map);
  const things: War['things'] = {};
  const put = ({ id, data }: Row<'HLMAPFACTIONKINGELEMENT'>, from: number) => {
    const { x, y } = cellOfText(data);
    things[cellKey(x, y)] = { id, from };
  };
  for (const point of elements(ThingType.POINT)) put(point, fight);
  for (const grail of elements(ThingType.GRAIL)) put(grail, fight + numbersOf(GRAIL_TIMES)[0]);
  const monsters = elements(ThingType.MONSTER);
  while (Object.keys(things).length < THINGS_AT_START) {
    const cell = { x: 6 + Math.floor(52 * random()), y: 70 + Math.floor(148 * random()) };
    if (canStand(cell, KING_WAR))
      things[cellKey(cell.x, cell.y)] ??= { id: monsters[Math.floor(monsters.length * random())].id, from: start };
  }
  return things;
}

/** Puts up the next chest when its time has come. */
function putUpNextChest(server: GameServer, map: number): void {
  const war = warOf(server, map);
  const { chests = 0 } = war;
  const from = phases(war)[0] + (numbersOf(CHEST_TIMES)[chests] ?? Infinity);
  if (server.now < from) return;
  changeWar(server, map).chests = chests + 1;
  const chest = elements(ThingType.CHEST)[chests];
  if (chest) putUpThing(server, map, chest);
}

function putUpThing(server: GameServer, map: number, { id, data }: Row<'HLMAPFACTIONKINGELEMENT'>): void {
  const { x, y } = cellOfText(data);
  const key = cellKey(x, y);
  const thing = (changeWar(server, map).things[key] = { id, from: Math.floor(server.now) });
  sendToWatchers(server, [map], 'ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq', {
    factionKingAreaIndex: mapIndex(server, map),
    destinationInfo: [thingRecord(String(key), thing)],
  });
}

/** Runs the war, every second: opens and closes its maps, counts points and decides who has won. */
export function runWar(server: GameServer): void {
  runThroneWar(server);
  const { now } = server;
  const war = warOf(server);
  const [fight, closing, end] = phases(war);
  if (war.sides.length && now >= closing && war.rounds.at(-1)?.start !== war.start) decideWar(server);
  if (!war.start || now >= end) {
    if (war.sides.length) closeWar(server);
    const opened = openingTime(now) - (now < openingTime(now) ? DAY : 0);
    if (opened > war.start && now < phases({ start: opened })[1]) openWar(server, opened);
    return;
  }
  for (const map of WAR_MAPS) {
    if (warOf(server, map).sides.length) putUpNextChest(server, map);
    for (const march of Object.values(marchesOn(server, map))) {
      if (isMoving(march)) liftFog(server, march);
      if (now >= fight) countSecond(server, march);
    }
  }
}

/**
 * Lets a waiting team take the thing on its cell, and adds the points that a team earns in this second for holding a
 * place or the grail.
 */
function countSecond(server: GameServer, march: March): void {
  const { map, target } = march;
  const isReady = march.status === Status.STATIONED && !march.until && !march.grail;
  const thing = isReady ? thingAt(server, target, map) : undefined;
  if (thing && thing.type !== ThingType.MONSTER) takeThing(server, march, thing.type, server.now);
  if (march.grail) addPoints(server, march, 'holyGrailScore', POINTS.grail);
  if (march.status === Status.COLLECTS && thingAt(server, target, map)?.type === ThingType.POINT)
    addPoints(server, march, 'collectScore', POINTS.second);
}

/** Sends the scores that have changed in this second. Players on either map receive the scores of both groups. */
export function sendScores(server: GameServer): void {
  const changed = scoreRows(server, ({ time }) => time === Math.floor(server.now));
  if (changed.length)
    sendToWatchers(server, WAR_MAPS, 'ProtoFactionKing_FactionKingScoreInfoReq', { playerScoreInfo: changed });
}

export const scoreRows = (server: GameServer, isWanted: (score: Score) => boolean = () => true) =>
  WAR_MAPS.flatMap((map) =>
    Object.values(warOf(server, map).scores)
      .filter(isWanted)
      .map((one) => scoreRow(one, mapIndex(server, map))),
  );

/**
 * Chooses the legions a day before the war for the throne. An evening that passed while the server was stopped is won
 * by the strongest legions.
 */
function runThroneWar(server: GameServer): void {
  const throne = throneOf(server);
  // If the server was stopped during the last war for the throne, that war has no result yet and is decided now. It is
  // skipped if a season took its place, because servers fought on those evenings instead of legions.
  const isUndecided =
    throne.groups.length > 0 &&
    !throne.ranks.length &&
    server.now >= throne.start + FINAL_STAGE * DAY &&
    contestAt(server.season, throne.start + WAR_MAPS_OPEN_AT) === Contest.LEGIONS;
  const start = isUndecided ? throne.start : throneWar(server);
  // In a new world the strongest legions are known only after the computer players have founded their legions.
  if (server.now < start - DAY || nextFounders(server).length) return;
  if (throne.start !== start || !throne.groups.length) groupLegions(server);
  const { stage, groups, ranks } = throneOf(server);
  const opened = start + (stage - 1) * DAY + WAR_MAPS_OPEN_AT;
  const isFought = warOf(server).start === opened;
  if (isFought || !groups.length || ranks.length || server.now < phases({ start: opened })[1]) return;
  saveRound(
    server,
    { contest: Contest.LEGIONS, stage, start: opened, scores: [] },
    groups.map((group) => group.map(({ uid }) => uid)),
  );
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

function decideWar(server: GameServer): void {
  const { contest = Contest.LEGIONS, stage, start } = warOf(server);
  const fronts = WAR_MAPS.map((map) => warOf(server, map)).filter(({ sides }) => sides.length);
  // Copies the scores for the result of the war: the current scores still change when players claim rewards.
  const scores: Score[] = JSON.parse(JSON.stringify(fronts.flatMap((front) => Object.values(front.scores))));
  const total = (legion: number) =>
    scores.filter((one) => one.legion === legion).reduce((sum, one) => sum + totalOf(one), 0);
  const places = fronts.map(({ sides }) => sides.map(({ legion }) => legion).sort((a, b) => total(b) - total(a)));
  saveRound(server, { contest, stage, start, scores }, places);
}

/**
 * Saves the result of an evening. After the last evening it also pays the prizes. `places` holds the sides of each
 * group, the best first.
 */
function saveRound(server: GameServer, evening: Omit<Round, 'ranks'>, places: number[][]): void {
  const war = changeWar(server);
  const before = war.rounds.at(-1);
  const round = { ...evening, ranks: places.flat(), groups: places };
  // Wars that decide the throne have a limit of their own. Otherwise the many wars between servers in a season would
  // push them out of the list.
  const alike = war.rounds.filter((one) => decidedThrone(one) === decidedThrone(round));
  const forgotten = alike.length < KEPT_ROUNDS ? null : alike[0];
  war.rounds = [...war.rounds.filter((one) => one !== forgotten), round];
  const { contest = Contest.LEGIONS, stage = FINAL_STAGE, start = 0, scores } = evening;
  if (contest === Contest.LEGIONS && evening.stage) endEvening(server, places);
  if (stage !== FINAL_STAGE) return;
  // Players who have scored on only one of the two evenings get a prize, too.
  const isOfThisWar = contest === Contest.LEGIONS && before?.stage === 1 && start - (before.start ?? 0) === DAY;
  const all = [...(isOfThisWar ? before.scores : []), ...scores].filter((one) => totalOf(one) > 0);
  const fighters = new Map(all.map((one) => [one.uid, one]));
  for (const one of fighters.values())
    places.forEach((legions, group) => {
      const { awards, name } = PRIZES[contest][group];
      const place = legions.indexOf(one.legion) + 1;
      if (place) payRankPrize(server, one.uid, awards, name, place);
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

/** Closes the maps. Players receive unclaimed rewards by mail. */
function closeWar(server: GameServer): void {
  for (const map of WAR_MAPS) {
    for (const playerScore of Object.values(warOf(server, map).scores)) {
      const player = isComputerPlayer(playerScore.uid) ? null : server.playerByUid(playerScore.uid);
      const left = awardsFor(server, playerScore).map(({ rewards }) => rewards);
      if (player)
        changePlayer(server, player, (context) => addOwed(context, { [translate('Points of the King War')]: left }));
    }
    for (const march of Object.values(marchesOn(server, map))) removeMarch(server, march);
    Object.assign(changeWar(server, map), { sides: [], scores: {}, victories: {}, teams: {}, things: {}, fog: {} });
  }
}

export const totalOf = (score: Score): number => SCORES.reduce((sum, kind) => sum + score[kind], 0);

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
  if (!points || server.now >= phases(warOf(server))[1]) return;
  const playerScore = scoreOf(server, march);
  playerScore[kind] += points;
  playerScore.time = Math.floor(server.now);
}

/** Removes the fog around a march, for its side. */
export function liftFog(server: GameServer, march: March): void {
  const [left, right, top, bottom] = setting(Setting.CLOUD_LIFTED).split(':').map(Number);
  const { x, y } = placeAt(march, server.now);
  const column = Math.round(x / FOG_CELL);
  const line = Math.round(y / FOG_CELL);
  uncoverFog(changeWar(server, march.map), march.leader.side, [
    column + left,
    line + top,
    column + right,
    line + bottom,
  ]);
}

function uncoverFog(war: War, legion: number, [left, top, right, bottom]: number[]): void {
  const fogRows = (war.fog[legion] ??= {});
  for (let down = Math.max(0, top); down <= bottom; down++) {
    const rows: Rows = new Map([[down, (fogRows[down] ??= [])]]);
    for (let across = Math.max(0, left); across <= right; across++) setPlot(rows, across, down, true);
  }
}

/** Each side sees its own start area from the beginning. Onlookers see the whole map. */
function uncoverStartAreas(war: War): void {
  const { x: right, y: bottom } = cellCentre(KING_WAR_MAP.columns, KING_WAR_MAP.rows);
  uncoverFog(war, NO_SIDE, [0, 0, Math.ceil(right / FOG_CELL), Math.ceil(bottom / FOG_CELL)]);
  for (const { area, legion } of war.sides) {
    const [x, y, width, height] = row('HLMAPFACTIONKINGAREA', area)!.area.split(':').map(Number);
    const from = cellCentre(x, y);
    const to = cellCentre(x + width, y + height);
    uncoverFog(
      war,
      legion,
      [from.x, from.y, to.x, to.y].map((at) => Math.round(at / FOG_CELL)),
    );
  }
}

// What marches do on the war maps

/**
 * The monster, chest, grail or place for points on a cell. Undefined if there is none, or if it has not appeared yet.
 */
export function thingAt(server: GameServer, { x, y }: Point, map: number) {
  const thing = warOf(server, map).things[cellKey(x, y)];
  const element = thing && thing.from <= server.now ? row('HLMAPFACTIONKINGELEMENT', thing.id) : undefined;
  return element && { ...element, from: thing.from };
}

/** Rewards for taking or beating a thing, besides its points. */
function spoilsOf({ type, lv }: { type: number; lv: number }): string {
  if (type === ThingType.MONSTER) return `3:10003:${FOOD_PER_LEVEL * lv}`;
  return type === ThingType.CHEST ? SPEED_UP : '';
}

function giveReward(server: GameServer, march: March, goods: string): void {
  const owner = server.playerByUid(march.leader.uid);
  if (owner) changePlayer(server, owner, (context) => give(context, goods));
  showSpoils(server, march, goods);
}

export const thingRecord = (key: string, { id, from }: Thing) => {
  const { x, y } = cellOfKey(Number(key));
  const { type, name, lv, leader } = row('HLMAPFACTIONKINGELEMENT', id)!;
  const cell = { resourceId: id, elementType: type, destinationCoordinateInfo: { X: x, Y: y } };
  const dropItem = spoilsOf({ type, lv });
  if (type !== ThingType.MONSTER) return { ...cell, dropItem, wildMonsterRefreshTime: from, remainderResource: 1 };
  return { ...cell, dropItem, name, npcLv: lv, leader, power: monsterPower(5 * lv), wildMonsterHPRate: '10000' };
};

/**
 * What a march can still take on a cell: on a place of type `POINT`, one unit for each second until the fighting ends;
 * elsewhere 1.
 */
export function amountAt(server: GameServer, { x, y }: Point, map: number): number {
  const thing = warOf(server, map).things[cellKey(x, y)];
  if (!thing || row('HLMAPFACTIONKINGELEMENT', thing.id)!.type !== ThingType.POINT) return 1;
  const holder = Object.values(marchesOn(server, map)).find(
    ({ status, target }) => status === Status.COLLECTS && target.x === x && target.y === y,
  );
  const from = holder?.since ?? Math.max(server.now, thing.from);
  return Math.max(0, Math.floor(POINTS.second * (phases(warOf(server))[1] - from)));
}

const stayAtTarget = (march: March, now: number, until: number, status: Status): Partial<March> => {
  const { x, y } = march.target;
  return { status, at: cellCentre(x, y), way: [], since: now, until, fight: null };
};

function takeThing(server: GameServer, march: March, type: number, now: number): void {
  const [until, rate] =
    type === ThingType.POINT ? [phases(warOf(server))[1], POINTS.second] : [now + SECONDS_TO_TAKE, 1 / SECONDS_TO_TAKE];
  saveMarch(server, march, { ...stayAtTarget(march, now, until, Status.COLLECTS), rate });
}

/** Median power of the teams on a map. */
function medianPower(server: GameServer, map: number): number {
  const powers = Object.values(marchesOn(server, map)).map(({ power }) => power);
  return powers.sort((a, b) => a - b)[(powers.length - 1) >> 1];
}

const RULES: Parameters<typeof setMarchRules>[1] = {
  arrive(server, march, now) {
    if (meetOthers(server, march, now)) return;
    const thing = thingAt(server, march.target, march.map);
    if (!thing) {
      saveMarch(
        server,
        march,
        stayAtTarget(march, now, 0, march.errand === Errand.AMBUSH ? Status.AMBUSHES : Status.STATIONED),
      );
    } else if (thing.type === ThingType.MONSTER) {
      const teamStrength = strengthOf(march) * luck();
      const theirs = monsterPower(5 * thing.lv);
      const won = teamStrength >= theirs;
      hurt(server, march, won ? theirs / teamStrength / 2 : 1);
      if (won) {
        addPoints(server, march, 'hunterScore', POINTS.hunt * thing.lv);
        removeThing(server, march, now + FIGHT_SECONDS);
      }
      showFight(server, march, now, { kind: FightKind.MONSTER, won, against: '' }, Next.CONTINUE);
      if (won) giveReward(server, march, spoilsOf(thing));
    } else takeThing(server, march, thing.type, now);
  },

  /** Defeated teams recover at home. */
  comeHome(server, march, now) {
    saveMarch(server, march, {
      ...stayAtTarget(march, now, now + SECONDS_TO_RECOVER, Status.STATIONED),
      target: march.homeCell,
    });
  },

  finish(server, march, now) {
    const thing = march.status === Status.COLLECTS ? thingAt(server, march.target, march.map) : undefined;
    if (thing && thing.type !== ThingType.POINT) {
      removeThing(server, march);
      if (thing.type === ThingType.GRAIL) {
        march.grail = true;
        announce(server, march.map, WarNotice.GRAIL_TAKEN, march.leader.name);
      } else {
        scoreOf(server, march).boxes++;
        addPoints(server, march, 'collectScore', POINTS.chest);
        announce(server, march.map, WarNotice.CHEST, march.leader.name);
      }
    }
    if (march.status === Status.STATIONED) for (const member of march.team) member.health = 10000;
    saveMarch(server, march, stayAtTarget(march, now, 0, Status.STATIONED));
    if (thing?.type === ThingType.CHEST) giveReward(server, march, spoilsOf(thing));
  },

  beaten(server, loser, winner) {
    const victories = (changeWar(server, winner.map).victories ??= {});
    const worth = victoryWorth(
      victories,
      winner.leader.uid,
      loser.leader.uid,
      loser.power / medianPower(server, winner.map),
    );
    addPoints(server, winner, 'battleScore', Math.round(POINTS.kill * worth));
    announce(
      server,
      loser.map,
      loser.grail ? WarNotice.GRAIL_LOST : WarNotice.BEATEN,
      winner.leader.name,
      loser.leader.name,
    );
    if (winner.kills % numberSetting(Setting.KILLS_MARKED) === 0)
      sendToWatchers(server, [winner.map], 'ProtoChat_ChatPushNoticeReq', {
        noticeId: MANY_KILLS_NOTICE,
        textParams: [winner.leader.name, String(winner.kills)],
      });
    const { x, y } = placeAt(loser, server.now);
    const war = changeWar(server, loser.map);
    war.fallen = [...(war.fallen ?? []), cellAt(x, y)].slice(-KEPT_NOTICES);
    if (loser.grail) [loser.grail, winner.grail] = [false, true];
  },
};
for (const map of WAR_MAPS) setMarchRules(map, RULES);

/** The teams of a player who leaves his legion leave the war. */
onMembers({
  left(server, _legion, player) {
    for (const map of contestOf(server) === Contest.LEGIONS ? WAR_MAPS : []) {
      const teams = marchesOf(server, player, map);
      for (const march of teams) {
        if (march.grail) putUpThing(server, map, elements(ThingType.GRAIL)[0]);
        removeMarch(server, march);
      }
      if (teams.length) delete changeWar(server, map).teams[player.uid];
    }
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
