import { REFUSED } from '../../src/proto/errorNumbers';
import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../../server/main';
import { bagOf } from '../../server/player/rewards';
import { Game } from './Game';
import { whileRefused } from './whileRefused';

const SILVER_BAG = 30116;
const LETTER = 30103;
const SOUL = 70001;

test('a new player opens some of his boxes, the last one, and one with a choice', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const counts = (...items: number[]) => items.map((item) => bagOf([...server.everyone][0].player!)[item] ?? 0);
  // The server refuses the list of items during the login, so the game must request it again when the bag opens.
  let game!: Game;
  await whileRefused(server, 'ProtoItem_ItemGetItemInfoReq', REFUSED, async () => {
    game = await Game.enter({ account: 'unpacks', gamePort: server.port });
  });
  await game.click('gro_menu_down/Lord');
  const selected = async () => (await game.at('BagUI/text_item')).text;

  const takeRewards = () => game.dismiss('ObtainItem_Dialog/btn_confirm');

  await expect.poll(selected).toBe('Bag of Silver');
  await game.click('BagUI/btn_left');
  await game.click('Win2_UseItem/btn_reduce');
  await game.click('Win2_UseItem/btn_use');
  await takeRewards();
  expect(counts(SILVER_BAG)).toEqual([1]);

  // Only one bag of silver is left. It opens without asking for a number, and then the next item is selected.
  await game.click('BagUI/btn_left');
  await takeRewards();
  await expect.poll(selected).toBe("Recruiter's Letter");
  await game.click('BagUI/btn_left');
  await game.click('Win2_ChooseItem/btn_use');
  await takeRewards();
  expect(counts(SILVER_BAG, LETTER, SOUL)).toEqual([0, 0, 10]);
});
