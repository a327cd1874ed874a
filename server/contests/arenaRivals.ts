import { stillPlays } from '../player/visits';
import { HOUR } from '../../src/core/day';
import { UNRANKED } from '../../src/pvp/arena/arenaRules';
import { climberOf } from './climber';
import { laddersOf, placeOf, leaveLadder, takePlace, placeComputerPlayers } from './ladder';
import { chooseOpponentPlaces } from './ladderOpponents';
import { attributesOf, POWER } from '../player/attributes';
import { keepBattle } from '../battle/battleReports';
import type { GameServer } from '../core/GameServer';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { everySecond } from '../core/seconds';
import { duelAgainst } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';
import { isPeakBattleDue } from './arenaPeaks';
import { ATTACK, DEFENCE, mayEnter } from './arenaRecords';
import { applyResult } from './arenaPlaces';
import { mayMoveUp } from './arena';

// Computer players in the arena: they take their first places, move up, and attack others.

everySecond(placeComputerPlayers);

addHabit(8 * HOUR, (computerPlayer, { server, random }) => {
  if (!mayEnter(computerPlayer)) return;
  const climber = climberOf(computerPlayer);
  if (mayMoveUp(computerPlayer, placeOf(server, climber.stage, computerPlayer.uid))) {
    leaveLadder(server, climber.stage, computerPlayer.uid);
    climber.stage++;
  }
  const { places: uidsByPlace } = laddersOf(server)[climber.stage - 1];
  const ownPlace = placeOf(server, climber.stage, computerPlayer.uid);
  const opponentPlaces = chooseOpponentPlaces(ownPlace, uidsByPlace.length, random);
  const opponentUids = opponentPlaces.map((place) => uidsByPlace[place - 1]);
  const opponent = server.playerByUid(opponentUids[Math.floor(random() * opponentUids.length)] ?? 0);
  if (opponent) attackAsComputerPlayer(server, computerPlayer, opponent, random);
  else if (!uidsByPlace.length) takePlace(server, climber.stage, computerPlayer.uid, 0);
});

/** If a battle between computer players is not simulated, luck changes their power by up to this share. */
const LUCK = 0.3;

/**
 * A computer player attacks. The battle is simulated only if the opponent is an active player or the result becomes a
 * peak battle. Otherwise power and luck decide.
 */
function attackAsComputerPlayer(server: GameServer, attacker: Player, opponent: Player, random: () => number): void {
  const { stage } = climberOf(attacker);
  const placeNow = (player: Player) => placeOf(server, stage, player.uid) || UNRANKED;
  const opponentPlace = placeNow(opponent);
  const isAlreadyAhead = placeNow(attacker) < opponentPlace;
  if (isAlreadyAhead) return;
  const isSimulated = stillPlays(server, opponent.uid) || isPeakBattleDue(server, stage, opponentPlace);
  if (isSimulated) {
    const setup = duelAgainst(attacker, opponent, ATTACK, opponentPlace, DEFENCE);
    const isWon = simulateBattle(setup).star > 0;
    applyResult(server, { attacker, defender: opponent, isWon, reportId: keepBattle(server, setup) });
    return;
  }

  const powerWithLuck = (player: Player) => attributesOf(player)[POWER] * (1 - LUCK + 2 * LUCK * random());
  const isWon = powerWithLuck(attacker) > powerWithLuck(opponent);
  if (isWon) takePlace(server, stage, attacker.uid, opponent.uid);
}
