import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { isLord } from '../lords/uids';
import { MailKind, sendMail } from './mails';
import type { Player } from '../core/Player';
import { everySecond } from '../core/seconds';
import { table } from '../core/tables';

interface Prize {
  /** Of the ranking among the standings. */
  ranking: number;
  /** Of its rows in the table of prizes. */
  awards: number;
  name: string;
  /** Each day, or each Monday. */
  days: 1 | 7;
  /** Whether a place still counts on the day when prizes are paid. */
  counts?: (score: readonly number[], today: number) => boolean;
}

/** Texts of the letters: for a place of his own, and for that of his server. */
const OWN_PLACE = 1101;
export const PLACE_OF_SERVER = 1120;
/** Game days count from a Thursday. */
const MONDAY = 4;
const prizes: Prize[] = [];

/** Every so many days the first places of a ranking get what the table promises them, by mail. */
export function prizeFor(prize: Prize): void {
  prizes.push(prize);
}

const awardsOf = (type: number) => [...table('RANK_AWARD').values()].filter((row) => row.type === type);
export const placesWithPrize = (awards: number): number =>
  Math.max(0, ...awardsOf(awards).map(({ rankMax }) => rankMax));

/** What the table promises for a place of a ranking. */
export const awardFor = (awards: number, place: number) =>
  awardsOf(awards).find(({ rankMin, rankMax }) => rankMin <= place && place <= rankMax);

/** Sends what the table promises for a place. Lords of the land need no prizes. */
export function payPlace(
  server: GameServer,
  uid: number,
  awards: number,
  name: string,
  place: number,
  template = OWN_PLACE,
): void {
  const award = awardFor(awards, place);
  const winner = award && !isLord(uid) && server.playerByUid(uid);
  if (winner) sendPrize(server, winner, name, place, award.reward, template);
}

function pay(server: GameServer, { ranking, awards, name, counts = () => true }: Prize): void {
  server.standings
    .top(ranking, placesWithPrize(awards))
    .filter(({ score }) => counts(score, gameDay(server.now)))
    .forEach(({ uid }, place) => payPlace(server, uid, awards, name, place + 1));
}

/** For a place in a ranking or contest. */
export function sendPrize(
  server: GameServer,
  winner: Player,
  name: string,
  place: number,
  rewards: string,
  template = OWN_PLACE,
): void {
  sendMail(server, winner, {
    kind: MailKind.SYSTEM,
    template,
    title: name,
    text: String(place),
    rewards,
    sender: 'The Chancellor',
  });
}

everySecond((server) => {
  const today = gameDay(server.now);
  const paid = server.world.slice('rankPrizes', () => ({ day: today }));
  if (paid.day === today) return;
  // The server may have rested when they were due.
  const roundOf = (day: number, { days }: Prize) => Math.floor((day - MONDAY) / days);
  const due = prizes.filter((prize) => roundOf(today, prize) > roundOf(paid.day, prize));
  paid.day = today;
  for (const prize of due) pay(server, prize);
});
