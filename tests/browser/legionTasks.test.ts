import { expect, onTestFinished, test } from 'vitest';
import { ItemId } from '../../src/core/testing/ids';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { everyCity } from '../../server/cities/cities';
import { prestigeOf } from '../../server/legion/prestige';
import { bagOf } from '../../server/player/rewards';
import { foundLegion } from '../../server/legion/membership';
import { startServer } from '../../server/main';
import { Game } from './Game';
import { admitMember } from '../../server/legion/legionAdmission';
import { logInAs } from '../../server/testing/logInAs';

const TOKENS = 20310;
const CASKETS = [30261, 30262];

test('a member fights the legion boss, claims a prestige reward and turns the wheel', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const enter = (passport: string) => logInAs(server, passport);
  const leader = enter('leader');
  const player = enter('hunter');
  Object.assign(attributesOf(player), { [LEVEL]: 20, [GOLD]: 5000 });
  const legion = foundLegion(server, leader, { name: 'Hunters', tag: 'HNT', flag: '1100:1:#ffffff' });
  admitMember(server, legion, player);
  // The legion already owns all cities. Otherwise a window would remind the player of its missions.
  for (const city of everyCity(server)) city.owner = legion.uid;
  player.slice('legion', () => ({ welcomed: 0 })).welcomed = legion.uid;
  bagOf(player)[TOKENS] = 1;
  prestigeOf(server, legion).total = 250;

  const game = await Game.enter({ account: 'hunter', gamePort: server.port });
  await game.click('gro_menu_down/Legion');
  await game.click('LEGION_INFO_DLG/tab_3');
  await game.click('com_task/entry_60200');
  await game.click('LEGION_LIST_BOSS/btn_start');
  await game.sendTeam();
  await game.at('BattleUI');
  await game.inPage('hurry', 'BATTLE_WIN/btn_back');
  await expect.poll(() => bagOf(player)[ItemId.LEGION_EXPERIENCE] ?? legion.exp).toBeGreaterThan(0);
  await game.dismiss('BATTLE_WIN/btn_back');
  await expect.poll(async () => (await game.at('LEGION_LIST_BOSS/text_num')).text).toBe('2/3');
  await game.click('LEGION_LIST_BOSS/btn_close');

  await game.click('com_task/entry_60400');
  await game.click('LEGION_MISSION/tab_2');
  const gold = attributesOf(player)[10002];
  await game.click('reward_11/btn_ok');
  await game.at('COMMON_OBTAIN_DIALOG');
  expect(attributesOf(player)[10002]).toBe(gold + 15_000);
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  await game.click('LEGION_MISSION/btn_close');
  await game.click('LEGION_INFO_DLG/btn_close');

  await game.click('LegionCitywar');
  await game.click('LEGION_CITY_WAR/tab_ZP');
  await game.click('LEGION_CITY_WAR/btn_one');
  await game.at('COMMON_OBTAIN_DIALOG');
  expect(CASKETS.reduce((sum, id) => sum + (bagOf(player)[id] ?? 0), 0)).toBe(1);
});
