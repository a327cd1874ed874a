import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../../server/main';
import { teamsOf } from '../../server/heroes/teams';
import { BattleType } from '../../src/core/BattleType';
import { Game } from './Game';

const SAVE = 'ProtoCampaign_CampaignBatsetupReq';

async function openTeam(game: Game): Promise<void> {
  await game.arrive();
  await game.click('WMapScene/city_1');
  await game.click('WMapCityHeroUI/velvet');
  await game.at('HeroTeam/com_icon_1/text_name');
}

test('the order of a dragged team is kept, also when the server refuses it at first', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const saved = () =>
    (teamsOf([...server.everyone][0].player!)[BattleType.COMBAT_TYPE_ZX] ?? '').split(',').map(Number);
  const game = await Game.open({ account: 'drags', gamePort: server.port });
  await openTeam(game);
  const { text: hero } = await game.at('HeroTeam/com_icon_0/text_name');
  const from = await game.ready('HeroTeam/com_icon_0');
  const to = await game.at('HeroTeam/com_icon_bg_5');
  await game.page.mouse.move(from.x, from.y);
  await game.page.mouse.down();
  await game.page.mouse.move(to.x, to.y, { steps: 8 });
  await game.page.mouse.up();
  await expect.poll(async () => (await game.at('HeroTeam/com_icon_5/text_name')).text).toBe(hero);

  const before = saved();
  server.faults.refuse.set(SAVE, 5);
  // The message disappears soon, so wait for it while tapping.
  await Promise.all([game.at('Com_FloatText/title'), game.click('HeroTeam/btn_ok')]);
  expect((await game.at('HeroTeam/com_icon_5/text_name')).text).toBe(hero);
  expect(saved()).toEqual(before);
  server.faults.clear();
  await game.click('HeroTeam/btn_ok');
  await game.at('BattleScene');
  expect(saved().map((uid) => uid > 0)).toEqual([false, true, true, true, true, true]);

  await game.page.reload();
  await openTeam(game);
  expect((await game.at('HeroTeam/com_icon_5/text_name')).text).toBe(hero);
});
