import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { advanceAuction } from '../../server/shop/auction';
import { placeBid } from '../../server/shop/auctionBids';
import { auctionInfo, bidderOf } from '../../server/shop/auctionHouse';
import { Context } from '../../server/core/Context';
import { startServer } from '../../server/main';
import type { Player } from '../../server/core/Player';
import { changePlayer } from '../../server/core/reach';
import { Game } from './Game';
import { logInAs } from '../../server/testing/logInAs';

const SECONDS_BETWEEN_AUCTIONS = 1200;

test('an outbid player gets his gold back, and the winner of an auction collects the item', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  // Bids are accepted from the second minute of an auction.
  server.clockOffset += SECONDS_BETWEEN_AUCTIONS - (server.now % SECONDS_BETWEEN_AUCTIONS) + 130;
  const [anna, boris, chloe] = ['anna', 'boris', 'chloe'].map((passport) => {
    const player = logInAs(server, passport);
    Object.assign(attributesOf(player), { [LEVEL]: 11, [GOLD]: 5000 });
    return player;
  });
  const listing = () => auctionInfo(new Context(server, anna)).auctionInfo[0];
  const outbid = (player: Player) =>
    changePlayer(server, player, (context) => placeBid(context, listing().auctionUid, listing().price));
  // Raise the price so far that computer players do not bid.
  advanceAuction(server);
  for (let i = 0; i < 8; i++) outbid([boris, chloe][i % 2]);
  const game = await Game.enter({ account: 'anna', gamePort: server.port });

  await game.click(await game.showIcon('auction'));
  const row = `listing_${listing().auctionUid}`;
  await game.click(`${row}/btn_jp`);
  const { price } = listing();
  await game.click('AUCTION_BUYTIPS/butn_ok_ltx');
  await expect.poll(() => listing().auctionPlayerUid).toBe(anna.uid);
  expect(attributesOf(anna)[GOLD]).toBe(5000 - price);
  await game.gone(`${row}/btn_jp`);

  outbid(boris);
  expect(attributesOf(anna)[GOLD]).toBe(5000);
  await game.at(`${row}/btn_jp`);

  await game.click(`${row}/btn_buy`);
  await game.click('AUCTION_BUYTIPS/butn_ok_ltx');
  await expect.poll(() => bidderOf(anna).won.length).toBe(1);
  expect(attributesOf(boris)[GOLD]).toBe(5000);
  await game.click('AUCTION/btn_lqwp');
  await game.click('AUCTION_COLLECTITEMS/btn_lq');
  await expect.poll(() => bidderOf(anna).won[0].receiveAuctionStatus).toBe(1);
});
