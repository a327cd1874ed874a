import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { LAST_PLACE } from '../../src/pvp/arena/arenaRules';
import { climberOf } from './climber';
import { improvesPlace, laddersOf, placeOf } from './ladder';
import { chooseOpponentPlaces, OPPONENTS_OFFERED, bestOfferedPlace } from './ladderOpponents';
import { otherOpponents } from './opponents';
import { attributesOf, POWER } from '../player/attributes';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { existingPlayer, type Player } from '../core/Player';
import { mayEnter, userRecord } from './arenaRecords';

// Whom a player can attack in the arena. He is offered five opponents: mostly players with better places, and the one
// who beat him last.

/** Chooses the opponents whom the player can attack now, and returns them for his client. */
export function offerOpponents(context: Context): Init<Messages['ProtoCampaign.RefreshUser']>[] {
  const { server, player } = context;
  const climber = climberOf(player);
  const { stage, beatenBy } = climber;
  const { places: uidsByPlace } = laddersOf(server)[stage - 1];
  // Places are counted from 1; 0 means that the player has none.
  const ownPlace = uidsByPlace.indexOf(player.uid) + 1;
  const chosenPlaces = chooseOpponentPlaces(ownPlace, uidsByPlace.length, Math.random);
  const offered = chosenPlaces.map((place) => uidsByPlace[place - 1]);

  // Revenge: the player who beat him last replaces one of them, if his place is better and close enough to be offered.
  const revengePlace = uidsByPlace.indexOf(beatenBy) + 1;
  const isInReach = revengePlace >= bestOfferedPlace(ownPlace, uidsByPlace.length);
  const isBetter = !ownPlace || revengePlace < ownPlace;
  if (isInReach && isBetter && !offered.includes(beatenBy)) offered[0] = beatenBy;

  // If the ladder (ranking of an arena stage) has too few players, others without a place fill up the offer.
  const missingOpponents = OPPONENTS_OFFERED - offered.length;
  if (missingOpponents > 0) {
    const candidates = otherOpponents(context, attributesOf(player)[POWER], mayEnter).map(({ uid }) => uid);
    offered.push(...candidates.filter((uid) => !uidsByPlace.includes(uid)).slice(0, missingOpponents));
  }

  climber.offered = offered;
  return offered
    .map((uid) => userRecord(server, existingPlayer(server, uid), stage))
    .sort((a, b) => Number(a.ranking) - Number(b.ranking));
}

/**
 * Whether the player can still attack an offered opponent, who had the place `shownPlace` on the player's screen. Both
 * may have moved since: the opponent may be out of reach, or a victory may no longer improve the player's place.
 */
export function isStillOpponent(server: GameServer, player: Player, opponent: Player, shownPlace: number): boolean {
  const { stage } = climberOf(player);
  const ownPlace = placeOf(server, stage, player.uid);
  const opponentPlace = placeOf(server, stage, opponent.uid);
  if (!opponentPlace) {
    const wasShownWithoutPlace = shownPlace > LAST_PLACE;
    // An opponent who has lost his place meanwhile can only be attacked by a player without a place.
    return wasShownWithoutPlace || !ownPlace;
  }

  // Both may have moved a little, so the player can attack whomever a player on his best offered place could attack.
  const { length: ladderLength } = laddersOf(server)[stage - 1].places;
  const bestOffered = bestOfferedPlace(ownPlace, ladderLength);
  const isInReach = opponentPlace >= bestOfferedPlace(bestOffered, ladderLength);
  return isInReach && improvesPlace(ownPlace, opponentPlace);
}
