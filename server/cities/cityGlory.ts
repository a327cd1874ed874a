import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { onActivityEnd } from '../activities/endings';
import { rowsOf, type Run } from '../activities/schedule';
import { CLAIMABLE, type RunProgress, onActivity, OPEN, TAKEN } from '../activities/state';
import { citiesOf } from './cities';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { heroById } from '../heroes/heroes';
import { everyLegion, type Legion, legionOf } from '../legion/legions';
import { need } from '../core/Refusal';
import type { Row } from '../core/tables';
import { reachedCount } from '../tasks/guideMissions';

const HEROES_TAB = 1;
const CITIES_TAB = 2;
const CONQUESTS_TAB = 3;
const STARS_EARNED = 7;
const POINTS_PER_MISSION = 10;

/**
 * Ids of the cities that each legion owned when an event ended, by the event's start (server seconds) and the legion's
 * uid.
 */
type FinalCities = Record<number, Record<number, number[]>>;
const noFinalCities = (): FinalCities => ({});

/** Saves which legion owned which cities when the event ended: players can claim their rewards after it. */
onActivityEnd(PanelManageIdx.ACTIVITY_CITY_GLORY, (server, { start }) => {
  const cities = everyLegion(server).map(({ uid }) => [uid, citiesOf(server, uid).map(({ id }) => id)]);
  server.world.slice('cityGlory', noFinalCities)[start] = Object.fromEntries(cities);
});

/** Ids of the legion's cities, as they were at the end of the event if it is over. */
const ownedCities = (server: GameServer, { start }: Run, { uid }: Legion): readonly number[] => {
  const atEnd = server.world.look('cityGlory', noFinalCities)[start];
  return atEnd ? (atEnd[uid] ?? []) : citiesOf(server, uid).map(({ id }) => id);
};

/**
 * The player's progress in a mission of the event, and the number that the mission asks for. `aim` is "stars,hero",
 * "stars,city" or, for conquests, "city,city,…".
 */
function progress(context: Context, run: Run, { tab, aim }: Row<'CityGlory'>): [count: number, goal: number] {
  const [stars, heroOrCity] = splitList(aim).map(Number);
  if (tab === HEROES_TAB) return [heroById(context.player, heroOrCity)?.star ?? 0, stars];
  if (tab === CITIES_TAB) return [reachedCount(context.player, STARS_EARNED, heroOrCity), stars];
  const legion = legionOf(context);
  const owned = legion ? ownedCities(context.server, run, legion) : [];
  const wanted = splitList(aim).map(Number);
  return [wanted.filter((city) => owned.includes(city)).length, wanted.length];
}

const missions = (run: Run) => [...rowsOf(run, 'CityGlory').values()];
const boxes = (run: Run) => [...rowsOf(run, 'CityGloryBox', 1).values()];
const points = (run: Run, { taken }: RunProgress) =>
  POINTS_PER_MISSION * missions(run).filter(({ id }) => taken[id]).length;
/** A mission or a box (reward for points) for the client. */
const stateOf = (isTaken: unknown, count: number, goal: number) => {
  const statusIfNotTaken = count >= goal ? CLAIMABLE : OPEN;
  return {
    proc: String(Math.min(count, goal)),
    totalproc: String(goal),
    status: isTaken ? TAKEN : statusIfNotTaken,
  };
};

onActivity(PanelManageIdx.ACTIVITY_CITY_GLORY, {
  show: (context, run, runProgress) => ({
    rows: Object.fromEntries([
      ...missions(run).map((mission) => [
        mission.id,
        stateOf(runProgress.taken[mission.id], ...progress(context, run, mission)),
      ]),
      ...boxes(run).map(({ id, cost }) => [id, stateOf(runProgress.taken[id], points(run, runProgress), cost)]),
    ]),
  }),
  result: (context, run) => ({
    missionRecords: Object.fromEntries(
      missions(run)
        .filter(({ tab }) => tab === CONQUESTS_TAB)
        .map((mission) => [mission.id, stateOf(false, ...progress(context, run, mission))]),
    ),
  }),
  claim(context, run, runProgress, id) {
    need(this.show(context, run, runProgress).rows?.[id]?.status === CLAIMABLE, Text.NOT_REACHED);
    runProgress.taken[id] = 1;
    return { row: id, reward: [...missions(run), ...boxes(run)].find((entry) => entry.id === id)!.rewards };
  },
});
