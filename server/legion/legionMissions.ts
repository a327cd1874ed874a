import { DAY } from '../../src/core/day';
import { cityById } from '../cities/cities';
import { onCity } from '../cities/cityOwners';
import { gameDay, nextDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { everyLegion, type Legion, legionByUid, legionOf, ofLegion } from './legions';
import { sendToLegion } from './legionMessages';
import { MISSION_MAIL, playersOf, sendShare } from './legionShares';
import { earnPrestige } from './prestige';
import { onPeriodEnd } from '../core/periods';
import { multiplyRewards, mergeRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { existingRow } from '../core/tables';
import { sendPrestige } from './legionPrestige';
import { FOR_ALL, missionsFor, FOR_LEGION, type Mission, rowsOf } from './missionChoice';

// The daily missions of legions: to take or to hold certain cities. `missionChoice` chooses them when a new day begins.
// When a city changes hands, `changedHands` updates them. At the end of the day, `payMission` mails the rewards to the
// members. The king can double the reward of a mission (`legionMissionsOfKing`).

// The missions of a day

const missionsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'missions', () => ({ day: 0, all: [] as Mission[] }));

/** The legion's missions of today. Chooses them when a new day has begun. */
export function currentMissions(server: GameServer, legion: Legion): Mission[] {
  const stored = missionsOf(server, legion);
  const day = gameDay(server.now);
  if (stored.day < day) {
    Object.assign(stored, { day, all: missionsFor(server, legion, day) });
    sendMissions(server, legion);
  }
  return stored.all;
}

/** Chooses the missions of all legions when a new day begins. */
everySecond((server) => {
  const lastRun = server.world.slice('legionMissions', () => ({ day: 0 }));
  if (lastRun.day === gameDay(server.now)) return;
  lastRun.day = gameDay(server.now);
  for (const legion of everyLegion(server)) currentMissions(server, legion);
});

/** Counts a taken city for the missions of its new owner. The former owner receives the new state of his missions. */
onCity({
  changedHands(server, city, formerOwner) {
    for (const uid of [formerOwner, city.owner]) {
      const legion = legionByUid(server, uid);
      if (!legion) continue;
      const goals = currentMissions(server, legion).flatMap(({ cities }) => cities.filter(({ id }) => id === city.id));
      for (const goal of goals) goal.taken ||= uid === city.owner;
      if (goals.length) sendMissions(server, legion);
    }
  },
});

/**
 * Whether the legion has done a mission for one of its cities. A city that it has taken today counts for missions for
 * all legions even if the legion has lost it again.
 */
const isDone = (server: GameServer, legion: Legion, { id }: Mission, city: Mission['cities'][number]) =>
  (existingRow('FACTION_MISSION', id).type === FOR_ALL && city.taken) ||
  cityById(server, city.id)?.owner === legion.uid;

// Rewards

/** At the end of each day, removes the missions and pays those that are done. */
onPeriodEnd(
  'legionMissions',
  // Ends one second early, so that Sunday's missions count for the prestige of the old week.
  ({ now }) => nextDay(now) - 1,
  (server) => {
    for (const legion of everyLegion(server))
      for (const mission of missionsOf(server, legion).all.splice(0)) payMission(server, legion, mission);
  },
);

/** Mails a mission's reward to the members. One city is enough for it, all cities bring an additional reward. */
function payMission(server: GameServer, legion: Legion, mission: Mission): void {
  const { name, reward, perfect: rewardForAllCities, prestige } = existingRow('FACTION_MISSION', mission.id);
  const ratio = ratioOf(server, mission);
  const doneCities = mission.cities.filter((city) => isDone(server, legion, mission, city));
  if (!doneCities.length) return;
  const isPerfect = doneCities.length === mission.cities.length;
  const rewards = multiplyRewards(mergeRewards([reward, isPerfect ? rewardForAllCities : '']), ratio);
  for (const member of playersOf(legion)) sendShare(server, member, MISSION_MAIL, name, rewards);
  earnPrestige(server, legion, prestige);
  sendPrestige(server, legion);
}

/** Factor of a mission's reward. The uid of a mission is ten times its day plus its number. */
export const ratioOf = (server: GameServer, { uid, id }: Pick<Mission, 'uid' | 'id'>): number =>
  existingRow('FACTION_MISSION', id).ratio * (doubledMissions(server)[Math.floor(uid / 10)]?.includes(id) ? 2 : 1);

/** Missions for all legions whose reward the king has doubled, by day. */
export const doubledMissions = (server: GameServer) =>
  server.world.slice('doubledMissions', () => ({}) as Record<string, number[]>);

// The missions for clients

on('ProtoFaction_FactionGetFactionMissionReq', (_request, context) => {
  const legion = legionOf(context);
  return legion ? missionList(context.server, legion) : {};
});

export function sendMissions(server: GameServer, legion: Legion): void {
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFaction_FactionGetFactionMissionReq', missionList(server, legion)),
  );
}

/** Today's missions, those that clients announce for tomorrow, and the prestige that the legion earns today. */
export function missionList(server: GameServer, legion: Legion) {
  const missions = currentMissions(server, legion);
  const running = missions.map((mission) => missionInfo(server, legion, mission));
  const tomorrow = [FOR_ALL, FOR_LEGION].map((type) => announcedMission(server, type));
  const thisRoundPrestige = missions
    .filter((mission) => mission.cities.some((city) => isDone(server, legion, mission, city)))
    .reduce((sum, { id }) => sum + existingRow('FACTION_MISSION', id).prestige, 0);
  return { factionMissions: [...running, ...tomorrow], thisRoundPrestige };
}

/** A mission of today, with the cities for which it is done. */
function missionInfo(server: GameServer, legion: Legion, mission: Mission) {
  const { type, name: missionName, reward, perfect, prestige } = existingRow('FACTION_MISSION', mission.id);
  const endOfDay = nextDay(server.now);
  return {
    uid: mission.uid,
    id: mission.id,
    type,
    // "city_1" if it is done, "city_0" if not.
    cityIds: mission.cities.map((city) => `${city.id}_${Number(isDone(server, legion, mission, city))}`),
    reward: `${reward}|${perfect}`,
    // Factor of the reward, which the king can double.
    ratio: ratioOf(server, mission),
    refreshTime: endOfDay - DAY,
    prestige,
    settlementTime: endOfDay,
    missionName,
  };
}

/** Tomorrow's first mission of a kind. Clients show its reward, but no cities yet. */
function announcedMission(server: GameServer, type: number) {
  const [{ id, reward, perfect, ratio, prestige }] = rowsOf(type, gameDay(server.now) + 1);
  const refreshTime = nextDay(server.now);
  return { uid: 0, id, type, cityIds: [], reward: `${reward}|${perfect}`, ratio, refreshTime, prestige };
}

/** The legion's missions of today, listed by city. */
on('ProtoFaction_FactionDailyMissionReq', (_request, context) => {
  const { server } = context;
  const legion = legionOf(context);
  if (!legion) return {};
  const infos = currentMissions(server, legion).flatMap((mission) =>
    mission.cities.map((city) => ({
      cityId: city.id,
      reward: existingRow('FACTION_MISSION', mission.id).reward,
      state: Number(isDone(server, legion, mission, city)),
    })),
  );
  return { resetTime: BigInt(nextDay(server.now)), infos };
});
