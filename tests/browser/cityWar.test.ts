import { expect, onTestFinished, test } from 'vitest';
import { attributes, FOOD, LEVEL } from '../../server/attributes';
import { cityById } from '../../server/cities';
import { groupsOf, newGroup } from '../../server/groups';
import { heroes } from '../../server/heroes';
import { found } from '../../server/legions';
import { startServer } from '../../server/main';
import { Game } from './Game';
import { withoutOffers } from './withoutOffers';

const CITY = 1;
const STAGES = 6;
/** Whoever has it logs in at home, and no mission closes his windows. */
const AT_HOME = 42;

test('a group is sent against a city on the map, beats its guards there, and takes the city for its legion', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const captain = server.login({} as never, { passport: 'captain', password: 'secret' } as never)!;
  Object.assign(attributes(captain), { [LEVEL]: AT_HOME, [FOOD]: 100_000 });
  withoutOffers(captain);
  const cleared = { stars: Array(STAGES).fill(3), heroStars: [], passedAt: 1, taken: [], step: false };
  captain.slice('campaign', () => ({ [CITY]: cleared }));
  const legion = found(server, captain, { name: 'Wolves', tag: 'WLV', flag: '1100:1:#ffffff' });
  const team = Object.keys(heroes(captain))[0];
  const group = Object.assign(newGroup(captain, 1), { name: 'Van', heroes: `${team},-1,-1,-1,-1,-1` });
  groupsOf(captain).all[group.uid] = group;
  const city = cityById(server, CITY)!;
  // Two guards who can barely stand.
  Object.assign(city, { garrison: 2, level: 0 });

  const game = await Game.open({ account: 'captain', gamePort: server.port, width: 844, height: 390 });
  await game.at('HomeScene');
  await game.gone('SCENE_JUMP_ANIM');
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovecz');
  await game.arrive();
  // Out from under the menu.
  const { mouse } = game.page;
  await mouse.move(420, 150);
  await mouse.down();
  await mouse.move(520, 90, { steps: 5 });
  await mouse.up();
  await game.click(`WMapScene/city_${CITY}`);
  await game.click('MAP_CITYOPERATIONG/btn_war');
  await game.click('CITY_WAR_DLG/btn_l');
  await game.click('COMMON_GROUP_DISPATCH/btn_item1');
  // Without calling the legion.
  await game.click('COMMON_MESSAGEBOX/butn_cancel_ltx');
  await expect.poll(() => city.attacker).toBe(legion.uid);
  expect(attributes(captain)[FOOD]).toBeLessThan(100_000);

  expect((await game.at('CITY_WAR_RESULT/txt_outcome')).text).toBe('Victory');
  expect(city).toMatchObject({ owner: legion.uid, troops: [], garrison: 0 });
  expect(groupsOf(captain).all[group.uid].state).toBe(0);
  await game.click('CITY_WAR_RESULT/txt_def_rest');
  await game.gone('CITY_WAR_DLG');
  await game.at(`WMapScene/city_${CITY}`);
});
