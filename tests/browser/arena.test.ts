import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { climberOf } from '../../server/contests/climber';
import { laddersOf, placeOf, takePlace } from '../../server/contests/ladder';
import { heroesOf } from '../../server/heroes/heroes';
import { runHabits } from '../../server/lords/lords';
import { startServer } from '../../server/main';
import { Game } from './Game';
import { whileRefused } from './whileRefused';
import { logInAs } from '../../server/testing/logInAs';

test('a player rises in the arena: he wins a battle, sweeps a weaker opponent, survives a refused refresh and watches a replay', async () => {
  const server = await startServer({ lords: 60 });
  onTestFinished(() => server.close());
  runHabits(server);
  const player = logInAs(server, 'climber');
  attributesOf(player)[LEVEL] = 14;
  for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 60, star: 8 });
  const { places } = laddersOf(server)[0];
  takePlace(server, 1, player.uid, places[places.length - 3]);

  const game = await Game.enter({ account: 'climber', gamePort: server.port });
  await game.click('gro_menu_down/Arena');
  await game.click('contest_70501/btn_join');
  const before = placeOf(server, 1, player.uid);
  expect((await game.at('ArenaMain/text_paiming4')).text).toBe(String(before));
  await game.click('opponent_0/btn_challenge');
  await game.sendTeam();
  await game.click('BattleUI/btn_jump');
  await game.at('BATTLE_WIN/text_rankup');
  const now = placeOf(server, 1, player.uid);
  expect(now).toBeLessThan(before);
  expect((await game.at('BATTLE_WIN/text_rankup')).text).toBe(String(now));
  await game.dismiss('BATTLE_WIN/text_continue');
  await expect.poll(async () => (await game.at('ArenaMain/text_paiming4')).text).toBe(String(now));

  // The last opponent in the list ranks below the player and is beaten without a battle.
  await game.click('opponent_4/btn_challenge');
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  expect((await game.at('com_playtimes/title_arena')).text).toContain('3/5');

  await whileRefused(server, 'ProtoCampaign_CampaignRefreshHeroReq', 5, () => game.click('ArenaMain/btn_fresh'));
  await game.at('opponent_0/btn_challenge');

  await game.click('ArenaMain/btn_report');
  await game.click('ARENA_REPORT/btn_replay');
  await game.at('BattleScene/BattleUI');
  expect(climberOf(player).best).toBe(now);
});
