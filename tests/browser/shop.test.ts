import { expect, onTestFinished, test, vi } from 'vitest';
import { GOLD } from '../../server/player/attributes';
import { startServer } from '../../server/main';
import { countInBag } from '../../server/player/rewards';
import { Game } from './Game';
import { whileRefused } from './whileRefused';

const NOTES = 20077;
const WINE = 20121;
const NOT_OPEN = 105211;
/** Number of Drill Notes (items that train heroes) in one purchase. */
const NOTES_PER_PACK = 30;

test('goods are bought at once for silver, after a question for gold, and only once even after several taps', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  // The market chooses its goods at random. With this random number it always chooses the first ones in its list.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const game = await Game.enter({ account: 'buyer', gamePort: server.port });
  const counts = () => [NOTES, WINE, GOLD].map((id) => countInBag([...server.everyone][0].player!, id));
  const [notes, wine, gold] = counts();
  await game.click('gro_menu_down/Shop');
  await game.ready('SHOP_DLG/btn_OK');

  await game.finger.tapFast({ x: 661, y: 349 }, 3);
  await expect.poll(counts).toEqual([notes + NOTES_PER_PACK, wine, gold]);

  // Buys five bottles of wine, the most that the shop sells at once. `btn_OK` finds the button of the last item in the
  // list, which is the wine.
  await game.page.mouse.move(800, 500);
  for (let step = 0; step < 5; step++) await game.page.mouse.wheel(0, 100);
  const buyWine = async () => {
    await game.click('SHOP_DLG/lst_item/btn_OK');
    await game.click('SHOP_BUY_WND/btn_plus10');
    await game.click('SHOP_BUY_WND/btn_Ok');
    await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  };
  await whileRefused(server, 'ProtoShop_ShopBuyShopItemReq', NOT_OPEN, buyWine);
  await game.at('COMMON_PROMPT_TEXT');
  expect(counts()).toEqual([notes + NOTES_PER_PACK, wine, gold]);
  await buyWine();
  await expect.poll(counts).toEqual([notes + NOTES_PER_PACK, wine + 5, gold - 100]);
});
