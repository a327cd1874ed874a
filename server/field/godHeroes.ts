import { LEGEND_PRIZES, Legends, SERVER_PRIZES, wavesAt } from '../../src/events/godHeroRules';
import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { cellCentre, cellOfKey } from '../../src/fieldmap/grid';
import { runningActivities } from '../activities/schedule';
import { attributesOf, POWER } from '../player/attributes';
import { typicalPower } from '../contests/bossHealth';
import { updateCoffers } from './coffers';
import { OWN_REALM } from './realms';
import { bringWave, clearWave, removeHero, type Hunt, huntsOf, onStrike } from './legends';
import { lastHeroToFall, mostHealth } from './legendHealth';
import { byServer, type HuntType, HUNT_TYPES, listOf, ranked, scoreRecords } from './godHeroRecords';
import { marchByKey } from './marches';
import { sendToWatchers } from './fieldWatchers';
import { marchOfComputerPlayer } from './computerTeams';
import { walk } from './marchWays';
import type { GameServer } from '../core/GameServer';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { computerPlayersReady } from '../lords/presence';
import { payRankPrize, PLACE_OF_SERVER_TEMPLATE, placesWithPrize } from '../social/rankPrizes';
import { isSeasonOn as isSeason } from '../core/season';
import { everySecond } from '../core/seconds';
import { table } from '../core/tables';
import { countTogether, WorldDeed } from '../tasks/sharedProgress';
import { chaptersOf } from '../tasks/chapters';
import { translate } from '../core/translation';

// The hunts for legendary heroes on the treasure map. There are two: one belongs to the missions that all players of a
// server share, the other to a weekly activity. In both, teams of all players strike at the same heroes, and the
// strength of each strike is added to the player's score.
//
// The course of a hunt: `updateHunt` begins it together with its event. Several times, a wave of heroes appears on the
// map (`bringDueWave`) and replaces the last one. When the event is over, `endHunt` mails the prizes.
//
// `legends` says what a strike does to a hero, and `godHeroRecords` what clients receive.

/** Chapter of the server missions in which legendary heroes appear. */
const LEGENDS_CHAPTER = 4;
const SECONDS_BETWEEN_CHECKS = 5;

/**
 * Health of a hero, in strikes of average power. Without computer players (`alone`) few players must be able to beat
 * him.
 */
const STRIKES_PER_HERO = { together: 600, alone: 20 };
const NAMES = {
  [Legends.MISSION]: translate('Heroes of Legend'),
  [Legends.WEEKLY]: translate('The Great Hunt'),
} as const;

/** Beginning and end of an event, in server seconds. */
interface Span {
  start: number;
  end: number;
}

/** When each hunt begins and ends. Undefined while there is none. */
const huntTimes: Record<HuntType, (server: GameServer) => Span | undefined> = {
  [Legends.MISSION]: (server) => chaptersOf(server).find(({ id }) => id === LEGENDS_CHAPTER),
  [Legends.WEEKLY]: (server) =>
    runningActivities({ server, now: server.now }).find(({ define }) => define.type === ActivityDefineType.GOD_HERO),
};

everySecond((server) => {
  if (Math.floor(server.now) % SECONDS_BETWEEN_CHECKS) return;
  for (const type of HUNT_TYPES) updateHunt(server, type);
  updateCoffers(server);
});

/** Seconds between two marches of computer players against the heroes. */
const SECONDS_BETWEEN_MARCHES = 10;

/** Begins and ends a hunt for legendary heroes together with its event. Called every few seconds. */
function updateHunt(server: GameServer, type: HuntType): void {
  const { now } = server;
  const lastEvent = huntTimes[type](server);
  const event = lastEvent && lastEvent.start <= now && now < lastEvent.end ? lastEvent : undefined;
  const hunts = huntsOf(server);
  const hunt = hunts[type] as Hunt | undefined;
  // Without computer players, the last hero falls in the evening if earlier strikes together would have beaten him.
  const fallingHero = hunt && lastHeroToFall(server, hunt);
  if (fallingHero) {
    removeHero(server, fallingHero);
    countDefeat(server, type);
  }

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
  const strikes = server.computerPlayers ? STRIKES_PER_HERO.together : STRIKES_PER_HERO.alone;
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

/**
 * Counts a beaten hero for the missions that all players share, and sends all players the heroes that are left. A hero
 * is beaten by a strike, or falls in the evening without one (see `lastHeroToFall`).
 */
function countDefeat(server: GameServer, type: Legends): void {
  countTogether(server, WorldDeed.LEGENDS_BEATEN);
  server.pushToAll('ProtoGodHero_TreasureGodHeroGetIntoReq', listOf(server, type));
}

// After each strike, players who look at the map receive the new score of the team's player.
onStrike((server, type, march, isBeaten) => {
  if (isBeaten) countDefeat(server, type);
  const newScore = ranked(huntsOf(server)[type]).filter(({ uid }) => uid === march.leader.uid);
  const changedRanks = { godHeroType: type, ...scoreRecords(server, newScore) };
  sendToWatchers(server, [march.map], 'ProtoGodHero_TreasureUpdateGodHeroRankReq', changedRanks);
});
