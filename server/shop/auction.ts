import { closedScopes } from '../../src/shop/auction/auctionRules';
import { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { isSeasonOn } from '../core/season';
import { table } from '../core/tables';
import { type Auction, type House, houseOf, usualEnd, auctionInfo, SECONDS_BETWEEN_AUCTIONS } from './auctionHouse';
import { settleAuction } from './auctionResults';
import { bidAsComputerPlayer } from './auctionBids';

// The auction. Players and computer players bid for things, and all bidders share the gold that they bring.

/** Lets computer players bid while an auction runs. Afterwards settles it, and begins the next one when it is due. */
export function advanceAuction(server: GameServer): void {
  const house = houseOf(server);
  const { auction } = house;
  const isRunning = auction && server.now <= auction.end;
  if (isRunning) {
    for (const listing of auction.listings) bidAsComputerPlayer(server, auction, listing);
    return;
  }
  if (auction && !auction.settled) {
    settleAuction(server, house, auction);
    sendAuctionInfo(server);
  }

  // Begin the latest auction of the timetable, unless it was already held.
  const { now } = server;
  const latestStart = Math.floor(now / SECONDS_BETWEEN_AUCTIONS) * SECONDS_BETWEEN_AUCTIONS;
  const wasHeld = house.auction?.start === latestStart;
  // The server may have been stopped at the start. Then the auction still begins, if there is time left for bids.
  const hasTimeLeft = now < usualEnd(latestStart);
  if (wasHeld || !hasTimeLeft) return;
  house.auction = newAuction(server, house, latestStart);
  sendAuctionInfo(server);
}

/** Creates an auction. The groups of things take turns. */
function newAuction(server: GameServer, house: House, start: number): Auction {
  // Some groups are auctioned only during a season, or only outside one.
  const closedNow = closedScopes(isSeasonOn(server));
  // The table also has a row for each kind of things within a group.
  const groups = [...table('AUCTION').values()].filter(
    ({ id, scope }) => id === groupOf(id) && !closedNow.includes(scope),
  );
  const auctionNumber = start / SECONDS_BETWEEN_AUCTIONS;
  const group = groups[auctionNumber % groups.length].id;
  const listings = [...table('AUCTION_THINGS').values()]
    .filter(({ type }) => groupOf(type) === group)
    .map(({ id }) => ({ uid: house.next++, thing: id, leader: 0, paid: 0, over: false, bidders: [] }));
  return { type: group, start, end: usualEnd(start), listings, members: [], settled: false };
}

/** Groups of things have the ids 100, 200 and so on. The kinds in group 100 have the ids 101, 102 and so on. */
const groupOf = (kind: number): number => Math.floor(kind / 100) * 100;

/**
 * Sends the state to all online players. `changePlayer` would be too slow: it checks for every player what else has to
 * be sent.
 */
function sendAuctionInfo(server: GameServer): void {
  for (const connection of server.everyone) {
    const { player } = connection;
    if (!player) continue;
    const state = server.world.read(() => player.read(() => auctionInfo(new Context(server, player))));
    connection.push('ProtoAuction_AuctionGetAuctionInfoReq', state);
  }
}
