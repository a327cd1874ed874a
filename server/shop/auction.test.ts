/*
 * These tests run a real server with four logged-in players and move its clock by hand through
 * whole auctions. Bids go through the request handlers, while `advanceAuction` is called directly
 * to begin, run and settle an auction at a chosen second. What is checked is mainly gold: what is
 * held for a leading bid, given back, spent or paid out as a share. All tests share the variable
 * `server`, so `open` has to run before any helper that asks it something.
 */
import { afterEach, expect, it } from 'vitest';
import { seeded } from '../../src/core/seeded';
import { startPrice } from '../../src/shop/auction/auctionRules';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { advanceAuction } from './auction';
import { heldGold } from './auctionBids';
import { sendWon } from './auctionResults';
import { auctionInfo, type AuctionRecord, bidderOf } from './auctionHouse';
import type { RequestName } from '../../src/proto/Proto';
import { ItemId } from '../../src/core/testing/ids';
import { REFUSED } from '../../src/proto/errorNumbers';
import { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { startServer } from '../main';
import type { Player } from '../core/Player';
import { owedTo } from '../core/records';
import { countInBag } from '../player/rewards';
import { row, table } from '../core/tables';
import { Deed, deedCountsOf } from '../tasks/deeds';
import { answerOf } from '../testing/answerOf';
import { dataFolder } from '../testing/dataFolder';
import { logInAs } from '../testing/logInAs';

const NAMES = ['anna', 'boris', 'chloe', 'dara'];
/** A Monday, when an auction begins. */
const START = 1200 * 1_500_000;
/**
 * `openListing` refuses with this text when the auction has ended or the thing is sold. Other
 * refusals, such as a bid during the preview, carry no text and arrive as `REFUSED`.
 */
const AUCTION_OVER_TEXT = 1016038;
/**
 * The answer to a bid whose price is no longer the current one. It is a normal answer, not a
 * refusal, and no gold is taken.
 */
const OUTBID = { status: 1 };

let server: GameServer;

/**
 * Starts a server at the time `now` and logs in all four players at level 11, at which they can
 * use the auction. Opening the same `data` folder again continues from what the closed server had
 * saved, but returns new player objects, so the old ones must not be used any more.
 */
const open = async (data?: string, now = START) => {
  server = await startServer({ data, begins: now });
  setTime(now);
  return NAMES.map((passport) => {
    const player = logInAs(server, passport);
    attributesOf(player)[LEVEL] = 11;
    return player;
  });
};
/**
 * Shifts the clock by the difference to the wanted time, so `now` is an absolute time and repeated
 * calls do not add up.
 */
const setTime = (now: number) => (server.clockOffset += now - server.now);
const ask = (player: Player, name: string, request = {}) =>
  answerOf(`ProtoAuction_Auction${name}Req` as RequestName, request, new Context(server, player));
const bid = (player: Player, auctionUid: number, auctionPrice: number) =>
  ask(player, 'BiddingAuctionItem', { auctionUid: BigInt(auctionUid), auctionPrice });
/**
 * Empty before the first auction and again as soon as one is settled, so taking the first listing
 * works only while an auction is open.
 */
const listings = (player: Player) => auctionInfo(new Context(server, player)).auctionInfo;
const gold = (player: Player) => attributesOf(player)[GOLD];

afterEach(() => server.close());

it('reserves the gold of the highest bidder and returns it when another player bids more', async () => {
  const [anna, boris] = await open();
  for (const player of [anna, boris]) attributesOf(player)[GOLD] = 1000;
  advanceAuction(server);
  const [{ auctionUid, price, auctionId }] = listings(anna);
  expect(bid(anna, auctionUid, price)).toBe(REFUSED);
  // At `START` the things are only shown, and bids are refused until the preview is over. This is
  // the first moment at which the test bids successfully.
  setTime(START + 121);
  expect(bid(anna, auctionUid, price)).toEqual({ status: 0 });
  expect(gold(anna)).toBe(1000 - price);
  // Anna's bid has raised the price by one step, so the price that Boris saw before is out of
  // date.
  expect(bid(boris, auctionUid, price)).toEqual(OUTBID);
  const next = listings(boris)[0].price;
  // A bid in the last second extends the auction, so that the other player can answer.
  setTime(START + 599);
  expect(bid(boris, auctionUid, next)).toEqual({ status: 0 });
  expect([gold(anna), gold(boris), heldGold(server)]).toEqual([1000, 1000 - next, next]);
  // The bid at second 599 moved the end to second 629. At 625 the auction therefore still runs,
  // and at 630 it can be settled.
  setTime(START + 625);
  advanceAuction(server);
  expect(listings(anna)[0].auctionStatus).toBe(0);
  setTime(START + 630);
  advanceAuction(server);
  expect(bid(anna, auctionUid, next)).toBe(AUCTION_OVER_TEXT);
  // Only gold for won things counts as spent.
  expect([anna, boris].map((player) => deedCountsOf(player)[Deed.SPENT])).toEqual([undefined, next]);
  const { won, records } = bidderOf(boris);
  // Boris has two rewards, the thing and his share of the proceeds. The thing comes first because
  // `settleAuction` closes the listings before it hands out shares.
  expect([won.length, records[0].auctionStatus, bidderOf(anna).records[0].auctionStatus]).toEqual([2, 1, 0]);
  // The text has the form kind:id:number, so `thing[1]` is the item and `thing[2]` how many of it
  // he gets.
  const thing = won[0].auctionItemStr.split(':').map(Number);
  const before = countInBag(boris, thing[1]);
  const collect = { playerAuctionUid: BigInt(won[0].playerAuctionUid) };
  ask(boris, 'ReceivePlayerBidingSuccessAuctionItem', collect);
  expect(ask(boris, 'ReceivePlayerBidingSuccessAuctionItem', collect)).toBe(REFUSED);
  expect([countInBag(boris, thing[1]) - before, won[0].auctionId]).toEqual([thing[2], auctionId]);
});

it('mails won things once to players whose level is too low for the auction', async () => {
  const [anna] = await open();
  const won = (playerAuctionUid: number, auctionItemStr: string) =>
    bidderOf(anna).won.push({ playerAuctionUid, auctionItemStr, price: 5, receiveAuctionStatus: 0 } as AuctionRecord);
  won(1, `3:${ItemId.FIELD_MANUAL}:2`);
  won(2, '');
  attributesOf(anna)[LEVEL] = 8;
  // The first round marks both rewards as collected. The second finds none left, and what is owed
  // must stay as it was.
  for (let logins = 0; logins < 2; logins++) sendWon(new Context(server, anna));
  expect(owedTo({ player: anna })).toEqual({ 'The auction': [`3:${ItemId.FIELD_MANUAL}:2`, `3:${GOLD}:5`] });
});

it('the total gold stays the same over ten thousand bids and many restarts', async () => {
  const data = dataFolder();
  let players = await open(data);
  const random = seeded(7);
  const pick = <T>(list: T[]) => list[Math.floor(random() * list.length)];
  for (const player of players) attributesOf(player)[GOLD] = 100_000;
  let paid = 0;
  let received = 0;
  let bids = 0;
  let now = START;
  // Only things won or bought cost gold. Status 0 means outbid, and that bid was given back.
  const settle = (record: AuctionRecord) => (paid += record.auctionStatus ? record.price : 0);
  for (let step = 0; bids < 10_000; step++) {
    // Every hundredth step closes the server and opens it again at the same game time, often in
    // the middle of an auction, so leading bids have to survive the restart.
    if (step % 100 === 99) {
      await server.close();
      players = await open(data, now);
    }
    setTime((now += random() * 4));
    advanceAuction(server);
    const player = pick(players);
    // Between auctions there is nothing to pick, so uid 0 is used. Listings are numbered from 1,
    // so these bids are refused, but they still count towards the ten thousand.
    const { auctionUid = 0, price = 0 } = pick(listings(player)) ?? {};
    // The eight bids add 0, 10, 20, 0, 10, 20, 0 and 10 to the price seen first, which mixes bids
    // that fit with outdated ones.
    for (let again = 0; again < 8; again++, bids++) bid(pick(players), auctionUid, price + (again % 3) * 10);
    if (random() < 0.02) ask(player, 'TakeAuctionItem', { auctionUid: BigInt(auctionUid) });
    for (const one of players) {
      const own = bidderOf(one);
      // `splice(0)` empties the history, so that each result is counted in one step only.
      for (const record of own.records.splice(0)) settle(record);
      for (const { playerAuctionUid, auctionId, price: share } of own.won) {
        ask(one, 'ReceivePlayerBidingSuccessAuctionItem', { playerAuctionUid: BigInt(playerAuctionUid) });
        // Shares have no `auctionId`. Things that were won do not bring gold, so they are left out
        // here.
        if (!auctionId) received += share;
      }
      // Without this, the next step would add the same shares to `received` again, although
      // collecting them twice is refused.
      own.won = [];
    }
    // Gold is either with a player or held for a leading bid. The sum may differ from the 400,000
    // at the beginning only by what was paid for things and received as shares.
    const held = players.reduce((sum, one) => sum + gold(one), heldGold(server));
    if (held !== 400_000 - paid + received) expect([step, held]).toEqual([step, 400_000 - paid + received]);
  }
  // Makes sure that the run really sold things and paid shares, since the sum would also stay the
  // same if nothing happened.
  expect(paid).toBeGreaterThan(1000);
  expect(received).toBeGreaterThan(100);
});

it('bids can reach exactly the price for buying at once', async () => {
  const [anna] = await open();
  attributesOf(anna)[GOLD] = 1000;
  advanceAuction(server);
  setTime(START + 121);
  // Say a thing starts at 100 and is bought at once for 300. Steps of 50 reach 300 after four
  // raises, but steps of 60 would go from 280 to 340.
  for (const thing of table('AUCTION_THINGS').values())
    expect((thing.maxprice - startPrice(thing)) % thing.addprice, `${thing.id}`).toBe(0);
  const [{ auctionUid, price, auctionId }] = listings(anna);
  bid(anna, auctionUid, price);
  ask(anna, 'TakeAuctionItem', { auctionUid: BigInt(auctionUid) });
  // The leading bid counts towards the price, so both payments together are exactly `maxprice`.
  expect(gold(anna)).toBe(1000 - row('AUCTION_THINGS', auctionId)!.maxprice);
});
