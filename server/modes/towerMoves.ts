import { weekStart } from '../core/weekly';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer } from '../core/Player';
import { sendTeams } from './towerRecords';
import {
  eternalTowerOf,
  type Occupant,
  type Place,
  towerOf,
  keyOf,
  OUTSIDE,
  isOutside,
  occupantOf,
  teamOfOccupant,
} from './towerTeams';

// Teams of the eternal tower take places, and drive others out of them.

/** Moves a team to a place of the tower, or out of the tower to `OUTSIDE`. */
export function placeTeam(server: GameServer, occupant: Occupant, place: Place): void {
  const { uid, index } = occupant;
  const { places } = towerOf(server);
  const team = teamOfOccupant(server, occupant);
  // A team outside the tower is not listed.
  const holder = occupantOf(server, team);
  const isListed = holder?.uid === uid && holder.index === index;
  if (isListed) delete places[keyOf(team)];
  if (!isOutside(place)) places[keyOf(place)] = { uid, index };
  team.layer = place.layer;
  team.position = place.position;

  // The highest layer that the player has reached this season. Layer 1 is the top of the tower.
  const tower = eternalTowerOf(existingPlayer(server, uid));
  const season = weekStart(server.now);
  if (tower.season !== season) {
    tower.season = season;
    tower.best = 0;
  }
  const isRecord = !tower.best || place.layer < tower.best;
  if (!isOutside(place) && isRecord) tower.best = place.layer;
}

/**
 * A team takes the place that it has won. The team that held it gets the winner's old place, or leaves the tower if the
 * winner came from outside.
 */
export function conquerPlace(server: GameServer, winner: Occupant, place: Place): void {
  const { layer, position } = teamOfOccupant(server, winner);
  const oldPlace: Place = { layer, position };
  const loser = occupantOf(server, place);
  if (loser) {
    // The player's next visit to the tower shows him from which layer his team was first driven out.
    if (!isComputerPlayer(loser.uid)) teamOfOccupant(server, loser).before ||= place.layer;
    // The loser leaves the tower until the winner has moved: only one team can hold a place.
    placeTeam(server, loser, OUTSIDE);
  }
  placeTeam(server, winner, place);
  if (loser && !isOutside(oldPlace)) placeTeam(server, loser, oldPlace);
  sendTeams(server, loser ? [loser, winner] : [winner]);
}
