import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, VIP_LEVEL } from '../../server/player/attributes';
import { startServer } from '../../server/main';
import { countInBag } from '../../server/player/rewards';
import { Game } from './Game';

const SOUL_PRICE = 30;
const CHALLENGE_PRICE = 50;

test('Call of Heroes changes the featured hero, sells the chosen number of his souls, and sells and starts battles', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'caller', gamePort: server.port });
  const player = [...server.everyone][0].player!;
  attributesOf(player)[VIP_LEVEL] = 3;
  const gold = countInBag(player, GOLD);
  await game.click(await game.showIcon('Call of Heroes'));
  const before = await game.at('ACTIVITY_HERO_RECRUIT/btn_hero/text_name');
  await game.click('ACTIVITY_HERO_RECRUIT/btn_change');
  await expect
    .poll(async () => (await game.inPage('find', 'ACTIVITY_HERO_RECRUIT/btn_hero/text_name'))?.text)
    .not.toBe(before.text);

  await game.click('ACTIVITY_HERO_RECRUIT/btn_tab2');
  await game.click('offer_1/btn_buy');
  await game.click('HOLIDAY_CHANGE_WND/btn_min10');
  await game.click('HOLIDAY_CHANGE_WND/btn_Ok');
  await expect.poll(() => countInBag(player, GOLD)).toBe(gold - SOUL_PRICE);
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  await game.click('ACTIVITY_HERO_RECRUIT_SHOP/btn_close');

  await game.click('ACTIVITY_HERO_RECRUIT/btn_tab1');
  await game.click('ACTIVITY_HERO_RECRUIT_CHALLENGE/btn_buy');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => countInBag(player, GOLD)).toBe(gold - SOUL_PRICE - CHALLENGE_PRICE);
  await game.click('ACTIVITY_HERO_RECRUIT_CHALLENGE/btn_fight');
  await game.sendTeam();
  await game.at('BattleUI');
  await game.inPage('hurry', 'CampaignOver');
  await game.at('CampaignOver');
});
