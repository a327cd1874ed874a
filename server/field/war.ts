import { Setting, type SettingId } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { cellAt, cellCentre, cellKey, cellOfKey, cellOfText, type Point } from '../../src/fieldmap/grid';
import { type Rows, setPlot } from '../../src/fieldmap/plotRows';
import { monsterPower } from '../../src/fieldmap/rules';
import { DAY } from '../../src/core/day';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/proto/gen/messages';
import type { Reply, RequestName } from '../../src/proto/Proto';
import type { GameServer } from '../GameServer';
import { everyLegion } from '../legions';
import { isLord } from '../lords/lords';
import { sendPrize } from '../rankPrizes';
import { Contest, contestAt, OPENS_AT } from '../season';
import { row, setting, table } from '../tables';
import { canStand, KING_WAR, placeOfArea } from './land';
import { Errand, isMoving, type March, Next, placeAt, Status } from './March';
import { OWN_REALM, REALMS } from './realms';
import { isWatching, marchesOn, removeMarch, saveMarch } from './marches';
import { goneRecord } from './sites';
import {
  changeWar,
  contestOf,
  type Kind,
  mapIndex,
  none,
  type Score,
  SCORES,
  type Thing,
  type War,
  warOf,
} from './warState';
import { FIGHT, FightKind, hurt, luck, meetOthers, playBy, showFight, strengthOf, walk } from './steps';

// The king war: legions fight for points on a map of their own, once a day.

enum Type {
  MONSTER = 2,
  CHEST = 6,
  GRAIL = 7,
  POINT = 8,
}

const GRAILS = Setting.WAR_GRAILS;
const CHESTS = Setting.WAR_CHESTS;
const MONSTERS = 24;
const CLOUD = 64;
const KEPT_ROUNDS = 10;
const [TAKING, RESTING] = [10, 60];
const KEPT_NOTICES = 30;
/** By contest: its prizes, and what letters call it. */
const PRIZES = { [Contest.LEGIONS]: 23, [Contest.SERVERS]: 116, [Contest.FOUR_SERVERS]: 49 };
const NAMES = {
  [Contest.LEGIONS]: 'King War',
  [Contest.SERVERS]: 'War of Servers',
  [Contest.FOUR_SERVERS]: 'War of Four Servers',
};
/** Lines of the ticker. */
enum News {
  BEATEN = 4001,
  GRAIL_TAKEN,
  GRAIL_LOST,
  CHEST,
}
const WORTH = { second: 1, grail: 3, kill: 50, chest: 100, hunt: 20 };

const numbers = (id: SettingId) => setting(id).split(',').map(Number);

/** When preparation, fight and closing end. */
export function phases({ start }: Pick<War, 'start'>): [fight: number, closing: number, end: number] {
  const [preparation, fight, closing] = numbers(Setting.KING_WAR_PHASES);
  return [start + preparation, start + preparation + fight, start + preparation + fight + closing];
}

export const isOn = (server: GameServer): boolean => {
  const war = warOf(server);
  return war.start > 0 && server.now >= war.start && server.now < phases(war)[2];
};

export const nextStart = (now: number): number => {
  const today = Math.floor(now / DAY) * DAY + OPENS_AT;
  return today > now ? today : today + DAY;
};

/** Whom a player fights for: his legion, in a season his server. */
export const sideOf = (server: GameServer, legion: number) => {
  const own = contestOf(server) === Contest.LEGIONS ? legion : OWN_REALM;
  return warOf(server).sides.find((side) => side.legion === own && legion > 0);
};

// Its course

/** The largest legions, or the servers. */
function chooseSides(server: GameServer, contest: Contest): War['sides'] {
  const areas = [...table('HLMAPFACTIONKINGAREA').values()].filter(({ type }) => type === contest);
  const legions = everyLegion(server)
    .sort((a, b) => b.level - a.level || Object.keys(b.members).length - Object.keys(a.members).length)
    .map(({ uid }) => uid);
  return (contest === Contest.LEGIONS ? legions : REALMS)
    .slice(0, areas.length)
    .map((legion, i) => ({ area: areas[i].id, legion }));
}

/** Who meets now, or will tonight. */
export function contestants(server: GameServer): { contest: Contest; start: number; sides: War['sides'] } {
  const war = warOf(server);
  if (isOn(server)) return { contest: contestOf(server), start: war.start, sides: war.sides };
  const start = nextStart(server.now);
  const contest = contestAt(server.season, start);
  return { contest, start, sides: chooseSides(server, contest) };
}

export function open(server: GameServer, start: number): void {
  const contest = contestAt(server.season, start);
  const war = changeWar(server);
  const sides = chooseSides(server, contest);
  Object.assign(war, { ...none(), rounds: war.rounds, start, contest, sides, things: furnish(start) });
  uncoverHomes(war);
}

/** To all who look at the map. */
function tellWatchers<N extends RequestName>(server: GameServer, name: N, body: Init<Reply<N>>): void {
  const watching = [...server.everyone].filter(({ player }) => isWatching(player, KING_WAR));
  if (watching.length) server.tell(watching, name, body);
}

function announce(server: GameServer, noticeId: News, ...textParams: string[]): void {
  const war = changeWar(server);
  const notice = { noticeId, textParams, noticeTime: Math.floor(server.now) };
  war.notices = [...(war.notices ?? []), notice].slice(-KEPT_NOTICES);
  tellWatchers(server, 'ProtoChat_ChatPushNoticeReq', notice);
}

/** What stood on a cell is gone; `end` is when the fight for it is over. */
function remove(server: GameServer, { x, y }: Point, end = 0): void {
  const key = cellKey(x, y);
  delete changeWar(server).things[key];
  tellWatchers(server, 'ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq', {
    factionKingAreaIndex: mapIndex(server),
    destinationInfo: [{ ...goneRecord(key), battleTime: Math.round(end * 1000) }],
  });
}

function furnish(start: number): War['things'] {
  const [fight] = phases({ start });
  const random = seeded(start);
  const things: War['things'] = {};
  const later = { [Type.GRAIL]: numbers(GRAILS), [Type.CHEST]: numbers(CHESTS) } as Partial<Record<Type, number[]>>;
  const monsters: number[] = [];
  for (const { id, type, data } of table('HLMAPFACTIONKINGELEMENT').values()) {
    if (type === Type.MONSTER) {
      monsters.push(id);
      continue;
    }
    const { x, y } = cellOfText(data);
    things[cellKey(x, y)] = { id, from: fight + (later[type as Type]?.shift() ?? 0) };
  }
  while (Object.keys(things).length < MONSTERS) {
    const cell = { x: 6 + Math.floor(52 * random()), y: 70 + Math.floor(148 * random()) };
    if (canStand(cell, KING_WAR))
      things[cellKey(cell.x, cell.y)] ??= { id: monsters[Math.floor(monsters.length * random())], from: start };
  }
  return things;
}

export function passWar(server: GameServer): void {
  const { now } = server;
  const war = warOf(server);
  if (!war.start || now >= phases(war)[2]) {
    if (war.sides.length) close(server);
    const opened = nextStart(now) - DAY;
    if (opened > war.start && now < phases({ start: opened })[2] && (server.season || everyLegion(server).length))
      open(server, opened);
    return;
  }
  const [fight, closing] = phases(war);
  for (const march of Object.values(marchesOn(server, KING_WAR))) {
    if (isMoving(march)) lift(server, march);
    if (now < fight || now >= closing) continue;
    if (march.grail) score(server, march, 'holyGrailScore', WORTH.grail);
    if (march.status === Status.COLLECTS && thingAt(server, march.target)?.type === Type.POINT)
      score(server, march, 'collectScore', WORTH.second);
  }
  const changed = Object.values(war.scores).filter(({ time }) => time === Math.floor(now));
  if (changed.length)
    tellWatchers(server, 'ProtoFactionKing_FactionKingScoreInfoReq', {
      playerScoreInfo: changed.map((one) => scoreRow(one, mapIndex(server))),
    });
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

function close(server: GameServer): void {
  const war = changeWar(server);
  for (const march of Object.values(marchesOn(server, KING_WAR))) removeMarch(server, march);
  const scores = Object.values(war.scores);
  const total = (legion: number) =>
    scores.filter((one) => one.legion === legion).reduce((sum, one) => sum + totalOf(one), 0);
  const ranks = war.sides.map(({ legion }) => legion).sort((a, b) => total(b) - total(a));
  const contest = contestOf(server);
  war.rounds = [...war.rounds, { scores, ranks, contest, start: war.start }].slice(-KEPT_ROUNDS);
  for (const one of scores) {
    const place = ranks.indexOf(one.legion) + 1;
    const award = [...table('RANK_AWARD').values()].find(
      ({ type, rankMin }) => type === PRIZES[contest] && rankMin === place,
    );
    const winner = award && totalOf(one) > 0 && !isLord(one.uid) && server.playerByUid(one.uid);
    if (winner) sendPrize(server, winner, NAMES[contest], place, award.reward);
  }
  Object.assign(war, { sides: [], scores: {}, teams: {}, things: {}, fog: {} });
}

export const totalOf = (score: Score): number => SCORES.reduce((sum, kind) => sum + score[kind], 0);

export function scoreOf(server: GameServer, { leader }: Pick<March, 'leader'>): Score {
  const { uid, name, head, side } = leader;
  return (changeWar(server).scores[uid] ??= {
    ...{ uid, name, icon: head, legion: side, boxes: 0, time: 0, awarded: [] },
    ...{ holyGrailScore: 0, battleScore: 0, collectScore: 0, hunterScore: 0 },
  });
}

function score(server: GameServer, march: March, kind: Kind, points: number): void {
  const own = scoreOf(server, march);
  own[kind] += points;
  own.time = Math.floor(server.now);
}

/** The cloud lifts around those who walk. */
export function lift(server: GameServer, march: March): void {
  const [left, right, top, bottom] = setting(Setting.CLOUD_LIFTED).split(':').map(Number);
  const { x, y } = placeAt(march, server.now);
  const [column, line] = [Math.round(x / CLOUD), Math.round(y / CLOUD)];
  uncover(changeWar(server), march.leader.side, [column + left, line + top, column + right, line + bottom]);
}

function uncover(war: War, legion: number, [left, top, right, bottom]: number[]): void {
  const own = (war.fog[legion] ??= {});
  const rows: Rows = new Map(Object.entries(own).map(([key, words]) => [Number(key), words]));
  for (let down = Math.max(0, top); down <= bottom; down++)
    for (let across = Math.max(0, left); across <= right; across++) setPlot(rows, across, down, true);
  for (const [key, words] of rows) own[key] = words;
}

/** Everybody knows the land that he sets out from. */
function uncoverHomes(war: War): void {
  for (const { area, legion } of war.sides) {
    const [x, y, width, height] = row('HLMAPFACTIONKINGAREA', area)!.area.split(':').map(Number);
    const [from, to] = [cellCentre(x, y), cellCentre(x + width, y + height)];
    uncover(
      war,
      legion,
      [from.x, from.y, to.x, to.y].map((at) => Math.round(at / CLOUD)),
    );
  }
}

// Its marches

/** What stands on a cell by now. */
export function thingAt(server: GameServer, { x, y }: Point) {
  const thing = warOf(server).things[cellKey(x, y)];
  const element = thing && thing.from <= server.now ? row('HLMAPFACTIONKINGELEMENT', thing.id) : undefined;
  return element && { ...element, from: thing.from };
}

export const thingRecord = (key: string, { id, from }: Thing) => {
  const { x, y } = cellOfKey(Number(key));
  const { type, name, lv, leader } = row('HLMAPFACTIONKINGELEMENT', id)!;
  const cell = { resourceId: id, elementType: type, destinationCoordinateInfo: { X: x, Y: y } };
  if (type !== Type.MONSTER) return { ...cell, wildMonsterRefreshTime: from, remainderResource: 1 };
  return { ...cell, name, npcLv: lv, leader, power: monsterPower(5 * lv), wildMonsterHPRate: '10000' };
};

const stay = (march: March, now: number, until: number, status: Status): Partial<March> => {
  const { x, y } = march.target;
  return { status, at: cellCentre(x, y), way: [], since: now, until, fight: null };
};

playBy(KING_WAR, {
  arrive(server, march, now) {
    if (meetOthers(server, march, now)) return;
    const thing = thingAt(server, march.target);
    if (!thing) {
      saveMarch(
        server,
        march,
        stay(march, now, 0, march.errand === Errand.AMBUSH ? Status.AMBUSHES : Status.STATIONED),
      );
    } else if (thing.type === Type.MONSTER) {
      const [own, theirs] = [strengthOf(march) * luck(), monsterPower(5 * thing.lv)];
      const won = own >= theirs;
      hurt(server, march, won ? theirs / own / 2 : 1);
      if (won) {
        score(server, march, 'hunterScore', WORTH.hunt * thing.lv);
        remove(server, march.target, now + FIGHT);
      }
      showFight(server, march, now, { kind: FightKind.MONSTER, won, against: '' }, Next.GO_ON);
    } else {
      const until = thing.type === Type.POINT ? phases(warOf(server))[1] : now + TAKING;
      saveMarch(server, march, { ...stay(march, now, until, Status.COLLECTS), rate: 1 / TAKING });
    }
  },

  /** The beaten recover at home. */
  comeHome(server, march, now) {
    saveMarch(server, march, { ...stay(march, now, now + RESTING, Status.STATIONED), target: march.homeCell });
  },

  finish(server, march, now) {
    const thing = march.status === Status.COLLECTS ? thingAt(server, march.target) : undefined;
    if (thing && thing.type !== Type.POINT) {
      remove(server, march.target);
      if (thing.type === Type.GRAIL) {
        march.grail = true;
        announce(server, News.GRAIL_TAKEN, march.leader.name);
      } else {
        scoreOf(server, march).boxes++;
        score(server, march, 'collectScore', WORTH.chest);
        announce(server, News.CHEST, march.leader.name);
      }
    }
    if (march.status === Status.STATIONED) for (const member of march.team) member.health = 10000;
    saveMarch(server, march, stay(march, now, 0, Status.STATIONED));
  },

  beaten(server, loser, winner) {
    score(server, winner, 'battleScore', WORTH.kill);
    announce(server, loser.grail ? News.GRAIL_LOST : News.BEATEN, winner.leader.name, loser.leader.name);
    const { x, y } = placeAt(loser, server.now);
    const war = changeWar(server);
    war.fallen = [...(war.fallen ?? []), cellAt(x, y)].slice(-KEPT_NOTICES);
    if (loser.grail) [loser.grail, winner.grail] = [false, true];
  },
});

/** To a cell, or home. */
export function sendInWar(server: GameServer, march: March, target: Point, errand = Errand.GO): boolean {
  return walk(server, march, cellCentre(target.x, target.y), server.now, { target, errand });
}

export const homeOfSide = (area: number): Point => placeOfArea(area, KING_WAR);
