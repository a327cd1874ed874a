import { DAY } from '../../src/core/day';
import type { GameServer } from '../core/GameServer';
import { Contest, FINAL_STAGE } from '../core/warCalendar';
import { translate } from '../core/translation';
import { payRankPrize } from '../social/rankPrizes';
import { endEvening } from './throne';
import { totalOf } from './warScores';
import { changeWar, decidedThrone, type Round, type Score } from './warState';

// The results of the king war. `saveRound` is called after each evening. It keeps the result (a round) for the players,
// who can read the last ones, and after the last evening of a war it mails the prizes.

const KEPT_ROUNDS = 10;
/** Rank prizes and the name of the war in their mails, by contest and group. */
const PRIZES = {
  [Contest.LEGIONS]: [
    { awards: 23, name: translate('King War') },
    { awards: 26, name: translate('King War of the Second Group') },
  ],
  [Contest.SERVERS]: [{ awards: 116, name: translate('War of Servers') }],
  [Contest.FOUR_SERVERS]: [{ awards: 49, name: translate('War of Four Servers') }],
};

/**
 * Saves the result of an evening of the king war, and pays the prizes after the last evening. `places` holds the sides
 * on each map, the best first.
 */
export function saveRound(server: GameServer, evening: Omit<Round, 'ranks'>, places: number[][]): void {
  const { contest = Contest.LEGIONS, stage: eveningNumber, start = 0, scores } = evening;
  const war = changeWar(server);
  const previousRound = war.rounds.at(-1);
  war.rounds = addRound(war.rounds, { ...evening, ranks: places.flat(), groups: places });

  // Wars that began in an older version had only this evening, without a number.
  const isOldWar = !eveningNumber;
  if (contest === Contest.LEGIONS && !isOldWar) endEvening(server, places);
  const isLastEvening = isOldWar || eveningNumber === FINAL_STAGE;
  if (!isLastEvening) return;

  // The scores of the first evening of the same war for the throne count for the prizes, too.
  const hasFirstEvening =
    contest === Contest.LEGIONS && previousRound?.stage === 1 && start - (previousRound.start ?? 0) === DAY;
  payPrizes(server, contest, hasFirstEvening ? [...previousRound.scores, ...scores] : scores, places);
}

/**
 * Adds the result of a war to the list of those that players can read. Wars that decide the throne have a limit of
 * their own. Otherwise the many wars between servers in a season would push them out of the list.
 */
function addRound(rounds: readonly Round[], round: Round): Round[] {
  const alike = rounds.filter((other) => decidedThrone(other) === decidedThrone(round));
  const forgotten = alike.length < KEPT_ROUNDS ? null : alike[0];
  return [...rounds.filter((other) => other !== forgotten), round];
}

/**
 * Mails all players who have scored the prize for the place of their side. `places` holds the sides on each map, the
 * best first. Each map has prizes of its own.
 */
function payPrizes(server: GameServer, contest: Contest, scores: Score[], places: number[][]): void {
  const scoresWithPoints = scores.filter((score) => totalOf(score) > 0);
  // If a player has fought on two evenings, his side of the second one counts: the later entry replaces the earlier
  // one.
  const sideOfPlayers = new Map(scoresWithPoints.map(({ uid, legion: side }) => [uid, side]));
  for (const [uid, side] of sideOfPlayers)
    places.forEach((rankedSides, map) => {
      const { awards, name } = PRIZES[contest][map];
      const place = rankedSides.indexOf(side) + 1;
      if (place) payRankPrize(server, uid, awards, name, place);
    });
}
