import { HOUR, WEEK } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { weekStart } from '../core/weekly';
import { sellOnlyIf } from './attempts';
import { payBack } from './attemptSales';
import { isOpen } from '../player/functions';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { computerPlayersReady } from '../lords/presence';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer, type Player } from '../core/Player';
import { onPeriodEnd } from '../core/periods';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { everySecond, type Steps } from '../core/seconds';
import { POWER_RANKING } from '../core/Standings';
import { strongestTeam } from '../heroes/teams';
import {
  lowestLayer,
  towerOf,
  OUTSIDE,
  placesOfTower,
  eternalTowerOf,
  newTeam,
  type Place,
  SLICE,
  emptyTower,
  guardTeam,
} from './towerTeams';
import { placeTeam } from './towerMoves';
import { watchersOf, teamRecord } from './towerRecords';
import { TOWER_BATTLE } from './towerBattles';

// Seasons of the eternal tower. `beginSeason` empties the tower each Monday and lets computer players in. On Sunday
// evening it closes.

export const { HOME_TOWER } = FunctionManageIdx;

// A new season

/**
 * Computer players take `share` percent of the tower's places when a season begins. The strongest go to the
 * `layersOfTheBest` highest layers (layer 1 is the top), the others where the guards' power is close to theirs (factors
 * `least` and `most`).
 */
const COMPUTER_PLAYERS = { share: 50, layersOfTheBest: 2, least: 0.8, most: 1.2 };
/** Number of a computer player's only team. */
export const COMPUTER_TEAM = 1;

everySecond(function* (server) {
  const season = weekStart(server.now);
  const hasBegun = server.world.look(SLICE, emptyTower).season === season;
  if (hasBegun || !computerPlayersReady(server)) return;
  yield* beginSeason(server, season);
  for (const uid of watchersOf(server))
    changePlayer(server, existingPlayer(server, uid), (context) =>
      context.push('ProtoCampaign_CampaignTowerForeverInfoReq', towerInfo(context)),
    );
});

/**
 * Empties the tower at the beginning of a week, and gives part of its places to computer players. Other work of the
 * server can run at each `yield`.
 */
function* beginSeason(server: GameServer, season: number): Steps {
  const tower = towerOf(server);
  for (const occupant of Object.values(tower.places)) placeTeam(server, occupant, OUTSIDE);
  tower.season = season;
  const seatedUids = new Set<number>();
  for (const [i, place] of placesOfTower().entries()) {
    yield;
    // Spreads the computer players over the whole tower, on other places each season.
    const isForComputerPlayer = (i * 37 + season / WEEK) % 100 < COMPUTER_PLAYERS.share;
    const computerPlayer = isForComputerPlayer && findComputerPlayerFor(server, place, seatedUids);
    if (!computerPlayer) continue;
    seatedUids.add(computerPlayer.uid);
    eternalTowerOf(computerPlayer).teams[COMPUTER_TEAM] = newTeam(strongestTeam(computerPlayer));
    placeTeam(server, { uid: computerPlayer.uid, index: COMPUTER_TEAM }, place);
  }
}

/** Number of computer players who are considered for a place. */
const CANDIDATES = 200;

/**
 * A computer player who gets a place: one of the strongest for the highest layers, otherwise one who is about as strong
 * as the guards there.
 */
function findComputerPlayerFor(server: GameServer, place: Place, seatedUids: ReadonlySet<number>): Player | undefined {
  const { layersOfTheBest, least, most } = COMPUTER_PLAYERS;
  const { power } = guardTeam(place);
  const candidates =
    place.layer <= layersOfTheBest
      ? server.standings.top(POWER_RANKING, placesOfTower().length)
      : server.standings.within(POWER_RANKING, power * least, power * most, CANDIDATES);
  return candidates
    .filter(({ uid }) => isComputerPlayer(uid) && !seatedUids.has(uid))
    .map(({ uid }) => existingPlayer(server, uid))
    .find((computerPlayer) => isOpen(computerPlayer, HOME_TOWER));
}

// Closing

/** Seconds from Sunday evening to Monday morning, while the tower is closed. It reopens empty. */
const CLOSED_SECONDS = 8 * HOUR;

export const closesAt = (now: number) => weekStart(now) + WEEK - CLOSED_SECONDS;

export const seasonTimes = ({ now }: { now: number }) => ({
  openTime: weekStart(now) * 1000,
  endTime: closesAt(now) * 1000,
});

export const needOpenHours = ({ now }: { now: number }) => need(now < closesAt(now), Text.TOWER_CLOSED);

sellOnlyIf(TOWER_BATTLE, needOpenHours);

// Attempts that were bought for this season are refunded when the tower closes.
onPeriodEnd(
  'towerCloses',
  ({ now }) => closesAt(now) + (now < closesAt(now) ? 0 : WEEK),
  (server) => payBack({ server }, TOWER_BATTLE),
);

// The tower for clients

/** All teams in the tower and the player's own ones, for the tower window. */
export function towerInfo({ server, player, now }: Context) {
  const tower = eternalTowerOf(player);
  const ownTowerForeverObj = Object.entries(tower.teams).map(([index, { before }]) => ({
    ...teamRecord(server, { uid: player.uid, index: Number(index) }),
    beforeLayer: before,
  }));
  // Each week is a season of the tower.
  const isOfThisSeason = tower.season === weekStart(now);
  const highestLayer = isOfThisSeason ? tower.best : 0;
  return {
    towerForeverObj: Object.values(towerOf(server).places).map((team) => teamRecord(server, team)),
    ownTowerForeverObj,
    ...seasonTimes({ now }),
    // Layer 1 is the top. A player who has not been in the tower this season gets the layer below the lowest one.
    highPass: highestLayer || lowestLayer() + 1,
  };
}
