import { nextDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { onPeriodEnd } from '../core/periods';
import { table } from '../core/tables';
import { nextWeek } from '../core/weekly';
import { stillPlays } from '../player/visits';
import { sendLater } from './letters';
import { MailKind } from './mails';
import { translate } from '../core/translation';

interface Prize {
  /** Of the ranking among the standings. */
  ranking: number;
  /** Of its rows in the table of prizes. */
  awards: number;
  name: string;
  /** Whether a place is from the days that have ended with this moment. */
  counts?: (score: readonly number[], now: number) => boolean;
}

/** Texts of the letters: for a place of his own, and for that of his server. */
export const OWN_PLACE = 1101;
export const PLACE_OF_SERVER = 1120;

/** Every day or every Monday a ranking pays its places. */
export function prizeFor(prize: Prize & { days: 1 | 7 }): void {
  const end = prize.days === 1 ? ({ now }: GameServer) => nextDay(now) : nextWeek;
  onPeriodEnd(`prizes of ${prize.ranking}`, end, (server) => payRankPrizes(server, prize));
}

const awardsOf = (type: number) => [...table('RANK_AWARD').values()].filter((row) => row.type === type);
export const placesWithPrize = (awards: number): number =>
  Math.max(0, ...awardsOf(awards).map(({ rankMax }) => rankMax));

/** What the table promises for a place of a ranking. */
export const awardFor = (awards: number, place: number) =>
  awardsOf(awards).find(({ rankMin, rankMax }) => rankMin <= place && place <= rankMax);

/** Sends what the table promises for a place. Nobody is paid for ever for what he was before he left. */
export function payRankPrize(
  server: GameServer,
  uid: number,
  awards: number,
  name: string,
  place: number,
  template = OWN_PLACE,
): void {
  const award = stillPlays(server, uid) ? awardFor(awards, place) : null;
  if (award) sendPrize(server, uid, name, place, award.reward, template);
}

/** The first places of a ranking get what the table promises them, by mail. */
export function payRankPrizes(server: GameServer, { ranking, awards, name, counts = () => true }: Prize): void {
  server.standings
    .top(ranking, placesWithPrize(awards))
    .filter(({ score }) => counts(score, server.now))
    .forEach(({ uid }, place) => payRankPrize(server, uid, awards, name, place + 1));
}

/** For a place in a ranking or contest. */
export function sendPrize(
  server: GameServer,
  winner: number,
  name: string,
  place: number,
  rewards: string,
  template = OWN_PLACE,
): void {
  const letter = {
    kind: MailKind.SYSTEM,
    template,
    title: name,
    text: String(place),
    sender: translate('The Chancellor'),
  };
  sendLater(server, { uid: winner, letter: { ...letter, rewards } });
}
