import { byScore, LEGEND_PRIZES, Legends, PLACES_SHOWN, SERVER_PRIZES, wavesAt } from '../../src/events/godHeroRules';
import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { cellCentre, cellOfKey } from '../../src/fieldmap/grid';
import { runningActivities } from '../activities/schedule';
import { attributesOf, POWER } from '../player/attributes';
import { typicalPower } from '../contests/bossFight';
import { updateCoffers, listOfCoffers } from './coffers';
import { OWN_REALM, REALMS } from './realms';
import { bringWave, clearWave, removeLastHero, type Hunt, huntsOf, mostHealth, onStrike } from './legends';
import { marchByKey, sendToWatchers } from './marches';
import { marchOfComputerPlayer } from './others';
import { walk } from './marchSteps';
import type { GameServer } from '../core/GameServer';
import { on, onLogin } from '../core/handlers';
import { membershipOf } from '../legion/legions';
import { anyComputerPlayer } from '../lords/lords';
import { computerPlayersReady } from '../lords/presence';
import { profileOf } from '../player/profile';
import { payRankPrize, PLACE_OF_SERVER_TEMPLATE, placesWithPrize } from '../social/rankPrizes';
import { RIVALS, isSeasonOn as isSeason } from '../core/season';
import { everySecond } from '../core/seconds';
import { row, table } from '../core/tables';
import { chaptersOf, countTogether, WorldDeed } from '../tasks/serverMissions';
import { translate } from '../core/translation';

/** Chapter of the server missions in which legendary heroes appear. */
const LEGENDS_CHAPTER = 4;
const SECONDS_BETWEEN_CHECKS = 5;
/** Seconds between two marches of computer players against the heroes. */
const SECONDS_BETWEEN_MARCHES = 10;
/**
 * Health of a hero, in strikes of average power. Without computer players (`alone`) few players must be able to beat
 * him.
 */
const STRIKES_PER_HERO = { together: 600, alone: 20 };
const NAMES = {
  [Legends.MISSION]: translate('Heroes of Legend'),
  [Legends.WEEKLY]: translate('The Great Hunt'),
} as const;
const TYPES = [Legends.MISSION, Legends.WEEKLY] as const;

interface Span {
  start: number;
  end: number;
}

/** When each hunt begins and ends. Undefined while there is none. */
const huntTimes: Record<(typeof TYPES)[number], (server: GameServer) => Span | undefined> = {
  [Legends.MISSION]: (server) => chaptersOf(server).find(({ id }) => id === LEGENDS_CHAPTER),
  [Legends.WEEKLY]: (server) =>
    runningActivities({ server, now: server.now }).find(({ define }) => define.type === ActivityDefineType.GOD_HERO),
};

everySecond((server) => {
  if (Math.floor(server.now) % SECONDS_BETWEEN_CHECKS) return;
  for (const type of TYPES) updateHunt(server, type);
  updateCoffers(server);
});

function updateHunt(server: GameServer, type: (typeof TYPES)[number]): void {
  const { now } = server;
  const span = huntTimes[type](server);
  const hunts = huntsOf(server);
  const hunt = hunts[type] as Hunt | undefined;
  const runs = !!span && span.start <= now && now < span.end;
  if (hunt && removeLastHero(server, hunt)) countDefeat(server, type);
  if (hunt && (!runs || hunt.start !== span.start)) endHunt(server, type, hunt);
  if (!runs) return;
  hunts[type] ??= { start: span.start, wave: 0, came: 0, heroes: [], scores: {} };
  const [wave] = wavesAt([...table('GODHERO').values()], type, now - span.start);
  if (wave && wave.id !== hunts[type].wave && computerPlayersReady(server)) {
    const strikes = server.lords ? STRIKES_PER_HERO.together : STRIKES_PER_HERO.alone;
    bringWave(server, type, wave.id, span.start + wave.time, strikes * typicalPower(server));
    server.pushToAll('ProtoGodHero_TreasureGodHeroGetIntoReq', listOf(server, type));
  }
  if (Math.floor(now) % SECONDS_BETWEEN_MARCHES === 0) sendComputerPlayer(server, hunts[type]);
}

/** Pays the best players and removes the heroes that are left. */
function endHunt(server: GameServer, type: (typeof TYPES)[number], hunt: Hunt): void {
  const awards = LEGEND_PRIZES[type];
  ranked(hunt)
    .slice(0, placesWithPrize(awards))
    .forEach(({ uid }, place) => payRankPrize(server, uid, awards, NAMES[type], place + 1));
  if (type === Legends.WEEKLY && isSeason(server)) {
    const place = byServer(server, hunt).findIndex(({ serverId }) => serverId === OWN_REALM) + 1;
    for (const { uid } of ranked(hunt))
      payRankPrize(server, uid, SERVER_PRIZES, translate('The Great Hunt of Servers'), place, PLACE_OF_SERVER_TEMPLATE);
  }
  clearWave(server, type);
  delete huntsOf(server)[type];
  server.pushToAll('ProtoGodHero_TreasureGodHeroGetIntoReq', listOf(server, type));
}

function sendComputerPlayer(server: GameServer, hunt: Hunt): void {
  const most = mostHealth(server, hunt, server.now);
  const tooStrong = hunt.heroes.filter(({ health }) => health > most);
  const computerPlayer = tooStrong.length ? anyComputerPlayer(server, Math.random) : null;
  if (!computerPlayer || attributesOf(computerPlayer)[POWER] <= 0) return;
  const march = marchOfComputerPlayer(computerPlayer, server.now);
  if (!march.team.length || marchByKey(server, march.key)) return;
  const target = cellOfKey(tooStrong[Math.floor(Math.random() * tooStrong.length)].key);
  walk(server, march, cellCentre(target.x, target.y), server.now, { target });
}

function countDefeat(server: GameServer, type: Legends): void {
  countTogether(server, WorldDeed.LEGENDS_BEATEN);
  server.pushToAll('ProtoGodHero_TreasureGodHeroGetIntoReq', listOf(server, type));
}

onStrike((server, type, march, isBeaten) => {
  if (isBeaten) countDefeat(server, type);
  const newScore = ranked(huntsOf(server)[type]).filter(({ uid }) => uid === march.leader.uid);
  const news = { godHeroType: type, ...scores(server, newScore) };
  sendToWatchers(server, [march.map], 'ProtoGodHero_TreasureUpdateGodHeroRankReq', news);
});

// Records of the hunts and their rankings for clients

const listOf = (server: GameServer, godHeroType: number) => {
  const { heroes = [], came = 0 } = (huntsOf(server)[godHeroType] as Hunt | undefined) ?? {};
  return {
    godHeroType,
    godHeroInfo: heroes.map(({ element, key, health }) => {
      const { x, y } = cellOfKey(key);
      return {
        elementId: element,
        godHeroName: row('HLMAPELEMENT', element)!.name,
        godHeroCoordinateStr: `${x}_${y}`,
        godHeroTime: came * 1000,
        godHeroState: Math.ceil(health),
      };
    }),
  };
};

const ranked = (hunt: Hunt | undefined) =>
  Object.entries(hunt?.scores ?? {})
    .map(([uid, score]) => ({ uid: Number(uid), ...score }))
    .sort(byScore);

/**
 * Ranking of the servers. In a season the scores of the other servers are computed from this server's score and their
 * strength.
 */
function byServer(server: GameServer, hunt: Hunt | undefined) {
  const all = ranked(hunt);
  const sum = all.reduce((total, { score }) => total + score, 0);
  return (isSeason(server) ? REALMS : [OWN_REALM])
    .map((serverId) => ({
      serverId,
      name: RIVALS[serverId].name,
      ts: all[0]?.ts ?? 0,
      score: Math.floor(sum * RIVALS[serverId].strength),
    }))
    .filter(({ score }) => score > 0)
    .sort(byScore);
}

const scores = (server: GameServer, entries: ReturnType<typeof ranked>) => ({
  godHeroRank: entries.flatMap(({ uid, score, ts }) => {
    const player = server.playerByUid(uid);
    return player
      ? [
          {
            playerUid: uid,
            score,
            ts,
            serverId: OWN_REALM,
            name: profileOf(player).name,
            factionId: membershipOf(player).legion,
          },
        ]
      : [];
  }),
});

const topScores = (server: GameServer, type: number) =>
  scores(server, ranked(huntsOf(server)[type]).slice(0, PLACES_SHOWN));

onLogin((context) => {
  for (const type of TYPES)
    if (huntsOf(context.server)[type])
      context.pushAfter('ProtoGodHero_TreasureGodHeroGetIntoReq', listOf(context.server, type));
});
on('ProtoGodHero_TreasureGodHeroGetIntoReq', ({ godHeroType }, { server }) =>
  godHeroType === Legends.BOXES ? listOfCoffers(server) : listOf(server, godHeroType),
);
on('ProtoGodHero_TreasureGodHeroRankReq', ({ godHeroType, server: scope }, { server }) => ({
  godHeroType,
  server: scope,
  ...(scope ? { godHeroRank: byServer(server, huntsOf(server)[godHeroType]) } : topScores(server, godHeroType)),
}));
on('ProtoGodHero_TreasureUpdateGodHeroRankReq', ({ godHeroType }, { server }) => ({
  godHeroType,
  ...topScores(server, godHeroType),
}));
