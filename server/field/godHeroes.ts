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

// The hunts for legendary heroes on the treasure map: one belongs to the missions that all players of a server share,
// the other to a weekly activity. `updateHunt` begins and ends a hunt with its event and brings its waves of heroes.
// `legends` says what happens to a hero.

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

/** Beginning and end of an event, in server seconds. */
interface Span {
  start: number;
  end: number;
}

type HuntType = (typeof TYPES)[number];

/** When each hunt begins and ends. Undefined while there is none. */
const huntTimes: Record<HuntType, (server: GameServer) => Span | undefined> = {
  [Legends.MISSION]: (server) => chaptersOf(server).find(({ id }) => id === LEGENDS_CHAPTER),
  [Legends.WEEKLY]: (server) =>
    runningActivities({ server, now: server.now }).find(({ define }) => define.type === ActivityDefineType.GOD_HERO),
};

everySecond((server) => {
  if (Math.floor(server.now) % SECONDS_BETWEEN_CHECKS) return;
  for (const type of TYPES) updateHunt(server, type);
  updateCoffers(server);
});

/** Begins and ends a hunt for legendary heroes together with its event. Called every few seconds. */
function updateHunt(server: GameServer, type: HuntType): void {
  const { now } = server;
  const lastEvent = huntTimes[type](server);
  const event = lastEvent && lastEvent.start <= now && now < lastEvent.end ? lastEvent : undefined;
  const hunts = huntsOf(server);
  const hunt = hunts[type] as Hunt | undefined;
  const isLastHeroBeaten = hunt && removeLastHero(server, hunt);
  if (isLastHeroBeaten) countDefeat(server, type);

  // After a stop of the server, the hunt may be that of an earlier event.
  const isOver = hunt && hunt.start !== event?.start;
  if (isOver) endHunt(server, type, hunt);
  if (!event) return;

  // A new hunt has no heroes yet: `bringDueWave` puts them on the map.
  hunts[type] ??= { start: event.start, wave: 0, came: 0, heroes: [], scores: {} };
  bringDueWave(server, type, hunts[type]);
  const isMarchDue = Math.floor(now) % SECONDS_BETWEEN_MARCHES === 0;
  if (isMarchDue) sendComputerPlayer(server, hunts[type]);
}

/** Puts the heroes of the next wave on the map if their time has come. */
function bringDueWave(server: GameServer, type: HuntType, hunt: Hunt): void {
  const [wave] = wavesAt([...table('GODHERO').values()], type, server.now - hunt.start);
  // The strength of the heroes depends on the computer players.
  if (!wave || wave.id === hunt.wave || !computerPlayersReady(server)) return;
  const strikes = server.lords ? STRIKES_PER_HERO.together : STRIKES_PER_HERO.alone;
  bringWave(server, type, wave.id, hunt.start + wave.time, strikes * typicalPower(server));
  server.pushToAll('ProtoGodHero_TreasureGodHeroGetIntoReq', listOf(server, type));
}

/** Mails the prizes to the best players and removes the heroes that are left. */
function endHunt(server: GameServer, type: HuntType, hunt: Hunt): void {
  const awards = LEGEND_PRIZES[type];
  const hunters = ranked(hunt);
  hunters
    .slice(0, placesWithPrize(awards))
    .forEach(({ uid }, i) => payRankPrize(server, uid, awards, NAMES[type], i + 1));

  // All hunters get the prize for the place of this server among the servers of the season.
  const areServersRanked = type === Legends.WEEKLY && isSeason(server);
  if (areServersRanked) {
    const place = byServer(server, hunt).findIndex(({ serverId }) => serverId === OWN_REALM) + 1;
    const name = translate('The Great Hunt of Servers');
    for (const { uid } of hunters) payRankPrize(server, uid, SERVER_PRIZES, name, place, PLACE_OF_SERVER_TEMPLATE);
  }
  clearWave(server, type);
  delete huntsOf(server)[type];
  server.pushToAll('ProtoGodHero_TreasureGodHeroGetIntoReq', listOf(server, type));
}

/**
 * Computer players help so that all legendary heroes are beaten within a day: sends the team of one of them to a hero
 * who has more health left than planned for this time of the day.
 */
function sendComputerPlayer(server: GameServer, hunt: Hunt): void {
  const plannedHealth = mostHealth(server, hunt, server.now);
  const tooStrong = hunt.heroes.filter(({ health }) => health > plannedHealth);
  if (!tooStrong.length) return;
  const computerPlayer = anyComputerPlayer(server, Math.random);
  if (!computerPlayer || attributesOf(computerPlayer)[POWER] <= 0) return;
  const march = marchOfComputerPlayer(computerPlayer, server.now);
  const isAlreadyOut = !!marchByKey(server, march.key);
  if (isAlreadyOut || !march.team.length) return;
  const target = cellOfKey(tooStrong[Math.floor(Math.random() * tooStrong.length)].key);
  walk(server, march, cellCentre(target.x, target.y), server.now, { target });
}

/** Counts a beaten hero for the missions that all players share. */
function countDefeat(server: GameServer, type: Legends): void {
  countTogether(server, WorldDeed.LEGENDS_BEATEN);
  server.pushToAll('ProtoGodHero_TreasureGodHeroGetIntoReq', listOf(server, type));
}

onStrike((server, type, march, isBeaten) => {
  if (isBeaten) countDefeat(server, type);
  const newScore = ranked(huntsOf(server)[type]).filter(({ uid }) => uid === march.leader.uid);
  const changedRanks = { godHeroType: type, ...scoreRecords(server, newScore) };
  sendToWatchers(server, [march.map], 'ProtoGodHero_TreasureUpdateGodHeroRankReq', changedRanks);
});

// Records of the hunts and their rankings for clients

/** The heroes of the present wave for clients; an empty list without a hunt. */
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

/** The hunters and their scores, the best first. */
const ranked = (hunt: Hunt | undefined) =>
  Object.entries(hunt?.scores ?? {})
    .map(([uid, score]) => ({ uid: Number(uid), ...score }))
    .sort(byScore);

/**
 * Ranking of the servers: of all four in a season, otherwise only this one. The other servers are simulated: one that is
 * 1.2 times as strong as this server has 1.2 times its score.
 */
function byServer(server: GameServer, hunt: Hunt | undefined) {
  const hunters = ranked(hunt);
  const ownScore = hunters.reduce((sum, { score }) => sum + score, 0);
  const serverIds = isSeason(server) ? REALMS : [OWN_REALM];
  return serverIds
    .map((serverId) => ({
      serverId,
      name: RIVALS[serverId].name,
      ts: hunters[0]?.ts ?? 0,
      score: Math.floor(ownScore * RIVALS[serverId].strength),
    }))
    .filter(({ score }) => score > 0)
    .sort(byScore);
}

/** Entries of the ranking for clients. */
const scoreRecords = (server: GameServer, entries: ReturnType<typeof ranked>) => ({
  godHeroRank: entries.flatMap(({ uid, score, ts }) => {
    const player = server.playerByUid(uid);
    if (!player) return [];
    const factionId = membershipOf(player).legion;
    return { playerUid: uid, score, ts, serverId: OWN_REALM, name: profileOf(player).name, factionId };
  }),
});

const topScores = (server: GameServer, type: number) =>
  scoreRecords(server, ranked(huntsOf(server)[type]).slice(0, PLACES_SHOWN));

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
