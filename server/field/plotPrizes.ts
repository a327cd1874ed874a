import { dayNumber, HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { plotsIn } from '../../src/fieldmap/plots/plotRows';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mailbox';
import { payRankPrize, PLACE_OF_SERVER_TEMPLATE } from '../social/rankPrizes';
import { numberSetting } from '../core/tables';
import { OWN_REALM, REALMS } from './realms';
import { worthOfPlot } from './sitePlaces';
import { clearPlots, landTaken, takersIn } from './plots';
import { plotRowsOf } from './territories';
import { translate } from '../core/translation';

// The weekly ranking of the realms (servers) by the worth of their plots, which are map cells that a realm can own. At
// the end of a week `payPrizes` mails the prizes to the players who hold plots for this realm. If most of the land is
// taken when a new day begins, `freeAllPlots` makes room; players who lose their plots then still get the prize of the
// week.

/** Id of the prizes for the ranking. */
const PLOT_PRIZES = 139;
/** Value of `dayNumber` for a Sunday. Weeks are counted from this day. */
const FIRST_SUNDAY = 3;
/** If a larger share of the land is taken when a new day begins, all plots become free. */
const LARGEST_SHARE = 0.6;

/** State of the weekly ranking of the realms. */
interface Prizes {
  /** Number of the current week. */
  round: number;
  /** `gameDay` of the last check of how much land is taken. */
  day?: number;
  /**
   * Players who have lost their plots since the last prizes because all plots became free. `place` is the rank of their
   * realm at that time.
   */
  before?: number[];
  place?: number;
}

/** Pays the weekly prizes for plots, and keeps the land from filling up. Called every second. */
export function payForPlots(server: GameServer): void {
  // Weeks begin on Sundays at the hour of the ranking.
  const rankingHour = numberSetting(Setting.PLOT_RANKING_HOUR) * HOUR;
  const week = Math.floor((dayNumber(server.now - rankingHour) - FIRST_SUNDAY) / 7);
  const today = gameDay(server.now);
  const prizes = server.world.slice('plotPrizes', (): Prizes => ({ round: week }));
  const { round: lastWeek, day: lastDay = today } = prizes;

  prizes.round = week;
  if (lastWeek !== week) payPrizes(server, prizes);

  prizes.day = today;
  const isNewDay = lastDay !== today;
  if (isNewDay && landTaken(server) > LARGEST_SHARE) freeAllPlots(server, prizes);
}

/**
 * Ranks the realms by the worth of their plots. Players who hold plots for this realm, or have lost them because all
 * plots became free, get the prize of its rank.
 */
function payPrizes(server: GameServer, prizes: Prizes): void {
  const { before: losers = [], place: earlierPlace = REALMS.length } = prizes;
  const place = Math.min(placeOfOwnRealm(server), earlierPlace);
  for (const uid of new Set([...holdersOfPlots(server), ...losers]))
    payRankPrize(server, uid, PLOT_PRIZES, translate('Plot Ranking'), place, PLACE_OF_SERVER_TEMPLATE);
  delete prizes.before;
  delete prizes.place;
}

/** Frees all plots, and notifies the players who lose theirs. */
function freeAllPlots(server: GameServer, prizes: Prizes): void {
  const losers = holdersOfPlots(server);
  // These players still get the prize of the week, for the best place that their realm had in it.
  const { before: earlierLosers = [], place: earlierPlace = REALMS.length } = prizes;
  prizes.before = [...new Set([...losers, ...earlierLosers])];
  prizes.place = Math.min(placeOfOwnRealm(server), earlierPlace);

  clearPlots(server);
  const letter = {
    kind: MailKind.SYSTEM,
    title: translate('The land is free again'),
    text: translate(
      'Most of the wide land was taken, my lord, so all of its plots are free again. Your prize of this week is safe.',
    ),
    sender: translate('The Chancellor'),
  };
  for (const uid of losers) sendLater(server, { uid, letter });
}

/** Players who have taken plots that this realm still holds. */
const holdersOfPlots = (server: GameServer): number[] =>
  [...new Set(takersIn(server, OWN_REALM))].filter((uid) => !isComputerPlayer(uid));

/** Rank of this realm by the worth of its plots. */
function placeOfOwnRealm(server: GameServer): number {
  const ownWorth = worthOf(server, OWN_REALM);
  return 1 + REALMS.filter((realm) => worthOf(server, realm) > ownWorth).length;
}

const worthOf = (server: GameServer, realm: number): number =>
  [...plotsIn(plotRowsOf(server, realm))].reduce((sum, { x, y }) => sum + worthOfPlot(x, y), 0);
