import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, changeAttributes, FOOD, LEVEL, SILVER } from '../../server/player/attributes';
import { cityById } from '../../server/cities/cities';
import type { GameServer } from '../../server/core/GameServer';
import { groupsOf, newGroup } from '../../server/troops/groups';
import { heroesOf } from '../../server/heroes/heroes';
import { foundLegion } from '../../server/legion/membership';
import { startServer } from '../../server/main';
import { changePlayer } from '../../server/core/reach';
import { tutorialOf } from '../../server/player/tutorial';
import { HeroState } from '../../src/citywar/HeroState';
import { Game } from './Game';
import { FIRST_LESSONS, followTutorial } from './newcomer';
import { logInAs } from '../../server/testing/logInAs';

const CITY = 1;
const SECOND_CITY = 2;
const STAGES = 6;
/**
 * Players of this level log in to their own city. At some other levels, missions could close the windows that the test
 * opens.
 */
const LEVEL_WITHOUT_MISSIONS = 42;
const CITY_WATCH_LEVEL = 14;
/** The level that opens city wars. The lesson about city wars lets the player watch one. */
const CITY_WARS_LEVEL = 12;
const SECONDS_PER_TURN = 600;
const LONGEST_BATTLE_MS = 120_000;

function addCaptain(server: GameServer, level: number, cities = [CITY]) {
  const captain = logInAs(server, 'captain');
  Object.assign(attributesOf(captain), { [LEVEL]: level, [FOOD]: 100_000 });
  const cleared = { stars: Array(STAGES).fill(3), heroStars: [], passedAt: 1, taken: [], step: false };
  captain.slice('campaign', () => Object.fromEntries(cities.map((city) => [city, cleared])));
  const team = Object.keys(heroesOf(captain))[0];
  const group = Object.assign(newGroup(captain, 1), { name: 'Van', heroes: `${team},-1,-1,-1,-1,-1` });
  groupsOf(captain).all[group.uid] = group;
  return { captain, group: () => groupsOf(captain).all[group.uid] };
}

async function enterWar(game: Game): Promise<void> {
  await game.click(`WMapScene/city_${CITY}`);
  await game.click('MAP_CITYOPERATIONG/btn_war');
  await game.at('CITY_WAR_DLG/btn_l');
}

async function openMap(game: Game): Promise<void> {
  await game.at('HomeScene');
  await game.gone('SCENE_JUMP_ANIM');
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovecz');
  await showCity(game);
}

/** Moves the city to the middle of the map, away from the menus. */
async function showCity(game: Game): Promise<void> {
  await game.arrive();
  await game.inPage('lookAt', CITY);
}

test('a group attacks a city, wins while its player is disconnected, and takes the city for his legion', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const { captain, group } = addCaptain(server, LEVEL_WITHOUT_MISSIONS);
  const legion = foundLegion(server, captain, { name: 'Wolves', tag: 'WLV', flag: '1100:1:#ffffff' });
  const city = cityById(server, CITY)!;
  // Make the guards few and weak, so that the player's group wins quickly.
  Object.assign(city, { garrison: 3, level: 0 });

  const game = await Game.open({ account: 'captain', gamePort: server.port, width: 844, height: 390 });
  await openMap(game);
  await enterWar(game);
  await game.click('CITY_WAR_DLG/btn_l');
  await game.click('COMMON_GROUP_DISPATCH/btn_item1');
  // Answer "no" to the question whether to call the legion to this war.
  await game.click('COMMON_MESSAGEBOX/butn_cancel_ltx');
  await expect.poll(() => city.attacker).toBe(legion.uid);
  expect(attributesOf(captain)[FOOD]).toBeLessThan(100_000);

  await game.click('CITY_WAR_DLG/btn_close');
  await game.gone('CITY_WAR_DLG');
  await enterWar(game);
  server.cutAll();
  expect((await game.at('CITY_WAR_RESULT/txt_outcome', LONGEST_BATTLE_MS)).text).toBe('Victory');
  expect(city).toMatchObject({ owner: legion.uid, troops: [], garrison: 0 });
  expect(group().state).toBe(HeroState.NORMAL);
  await game.click('CITY_WAR_RESULT/txt_def_rest');
  await game.gone('CITY_WAR_DLG');
  await game.at(`WMapScene/city_${CITY}`);
});

test('a group guards two cities automatically, earns silver and returns when recalled', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const { captain, group } = addCaptain(server, CITY_WATCH_LEVEL, [CITY, SECOND_CITY]);
  const game = await Game.open({ account: 'captain', gamePort: server.port });
  await game.at('lst_right/budui');
  await game.gone('SCENE_JUMP_ANIM');
  await game.inPage('showPanel', 'FORCE_MAIN', { tab: 2 });
  await game.click('Force_Auto/btn_start');
  await game.click('AutoCityWar/lst_force/btn_click');
  await game.click(`Force_Auto_Item/group_${group().uid}`);
  await game.click('Force_Auto_Item/btn_resurrection');
  await game.click('AutoCityWar/btn_start');
  await expect.poll(() => group().auto?.cities?.cityIds).toEqual([CITY, SECOND_CITY]);

  server.clockOffset += SECONDS_PER_TURN;
  await game.click('Force_Auto/btn_getAward');
  const silver = attributesOf(captain)[SILVER];
  expect(silver).toBeGreaterThan(0);
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  await game.click('Force_Auto/btn_backCityWar');
  await expect.poll(() => group().state).toBe(HeroState.NORMAL);
});

test('skipping the war of the tutorial leaves nothing of it in the next war', async () => {
  const server = await startServer({ tutorial: true });
  onTestFinished(() => server.close());
  const { captain } = addCaptain(server, 1);
  Object.assign(tutorialOf(captain, server), { step: -1, done: [FIRST_LESSONS], named: true });
  const game = await Game.open({ account: 'captain', gamePort: server.port, width: 844, height: 390 });
  await game.at('MAIN_INTERFACE');
  attributesOf(captain)[LEVEL] = CITY_WARS_LEVEL - 1;
  await game.page.reload();
  await game.at('MAIN_INTERFACE');
  await game.gone('SCENE_JUMP_ANIM');
  // The war of the tutorial would last two seconds, and a busy machine could tap the button that skips it too late.
  await game.inPage('changeRow', 'GuideCityWar', 1, { times: 50 });
  changePlayer(server, captain, (context) => changeAttributes(context, { [LEVEL]: 1 }));
  let isWarShown = false;
  void game.at('CITY_WAR_DLG/Btn_Jump').then(() => (isWarShown = true));
  await followTutorial(game, server, () => isWarShown, 'FunctionOpen_new/btn_close');
  await game.click('CITY_WAR_DLG/Btn_Jump');
  await game.click('CITY_WAR_RESULT/txt_def_rest');
  await game.dismiss('GuideDialog/text_talk');
  await showCity(game);
  await enterWar(game);
  expect(await game.inPage('find', 'CITY_WAR_DLG/Btn_Jump')).toBeNull();
  // Long enough for the skipped war to end, if it continued.
  await game.inPage('hurry', 'CITY_WAR_RESULT');
  await game.page.waitForTimeout(3000);
  expect(await game.inPage('find', 'CITY_WAR_RESULT')).toBeNull();
});
