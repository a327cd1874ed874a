import { nextDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { onPeriodEnd } from '../core/periods';
import { table } from '../core/tables';
import { nextWeek } from '../core/weekly';
import { stillPlays } from '../player/visits';
import { sendLater } from './letters';
import { MailKind } from './mailbox';
import { translate } from '../core/translation';

// Prizes for places in rankings, which players receive by mail.

interface Prize {
  /** Type of the ranking in `standings`. */
  ranking: number;
  /** Type of the ranking's prizes in `RANK_AWARD`. */
  awards: number;
  name: string;
  /** Whether a score belongs to the period that is ending. */
  counts?: (score: readonly number[], now: number) => boolean;
}

/** Mail templates for a player's own place, and for the place of his server. */
export const OWN_PLACE_TEMPLATE = 1101;
export const PLACE_OF_SERVER_TEMPLATE = 1120;

/** Mails the prizes of a ranking at the end of every day or week. */
export function prizeFor(prize: Prize & { days: 1 | 7 }): void {
  const end = prize.days === 1 ? ({ now }: GameServer) => nextDay(now) : nextWeek;
  onPeriodEnd(`prizes of ${prize.ranking}`, end, (server) => payRankPrizes(server, prize));
}

const awardsOf = (type: number) => [...table('RANK_AWARD').values()].filter((row) => row.type === type);
export const placesWithPrize = (awards: number): number =>
  Math.max(0, ...awardsOf(awards).map(({ rankMax }) => rankMax));

/** The `RANK_AWARD` row for a place of a ranking. */
export const awardFor = (awards: number, place: number) =>
  awardsOf(awards).find(({ rankMin, rankMax }) => rankMin <= place && place <= rankMax);

/**
 * Mails the prize for a place, if there is one. Players who have been away for a month get none. `awards` is the type
 * of the prizes in `RANK_AWARD`, `name` that of the ranking in the mail.
 */
export function payRankPrize(
  server: GameServer,
  uid: number,
  awards: number,
  name: string,
  place: number,
  template = OWN_PLACE_TEMPLATE,
): void {
  const award = stillPlays(server, uid) ? awardFor(awards, place) : null;
  if (award) sendPrize(server, uid, name, place, award.reward, template);
}

/** Mails the prizes for the first places of a ranking. */
export function payRankPrizes(server: GameServer, { ranking, awards, name, counts = () => true }: Prize): void {
  server.standings
    .top(ranking, placesWithPrize(awards))
    .filter(({ score }) => counts(score, server.now))
    .forEach(({ uid }, place) => payRankPrize(server, uid, awards, name, place + 1));
}

/** Mails the prize for a place in a ranking or contest. `name` is the title of the mail. */
export function sendPrize(
  server: GameServer,
  winner: number,
  name: string,
  place: number,
  rewards: string,
  template = OWN_PLACE_TEMPLATE,
): void {
  const letter = {
    kind: MailKind.SYSTEM,
    template,
    title: name,
    text: String(place),
    sender: translate('The Chancellor'),
    rewards,
  };
  sendLater(server, { uid: winner, letter });
}
