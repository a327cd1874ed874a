import { expect, onTestFinished, test } from 'vitest';
import { Store } from '../../server/core/Store';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { needFreeGroup, groupsOf, sendGroup } from '../../server/troops/groups';
import { WEDNESDAY } from '../../server/core/GameServer';
import { cityById } from '../../server/cities/cities';
import { placeOfArea } from '../../server/field/land';
import { marchesOf } from '../../server/field/marches';
import { removeMarch, saveMarch } from '../../server/field/marchUpdates';
import { newMarch } from '../../server/field/marchTeams';
import { homeOf, OWN_REALM } from '../../server/field/realms';
import { startServer } from '../../server/main';
import { HeroState } from '../../src/citywar/HeroState';
import { Side } from '../../src/worldmap/cityRules';
import { Game } from './Game';
import { dataFolder } from '../../server/testing/dataFolder';

const GROUPS_LEVEL = 12;

test('a group is formed and named, stays away during a server restart, returns by itself or when its hero is recalled, and is dismissed', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const marshal = store.login('marshal', 'secret', WEDNESDAY)!;
  attributesOf(marshal)[LEVEL] = GROUPS_LEVEL;
  store.close();
  let server = await startServer({ data });
  onTestFinished(() => server.close());
  const player = () => [...server.everyone][0].player!;
  const names = () => Object.values(groupsOf(player()).all).map(({ name }) => name);

  const game = await Game.open({
    account: 'marshal',
    gamePort: server.port,
    // The browser prints this error when the client tries to reconnect while the server restarts.
    allowed: /ERR_CONNECTION_REFUSED/,
  });
  const openTroops = async () => {
    await game.at('lst_right/budui');
    await game.gone('SCENE_JUMP_ANIM');
    await game.click('lst_right/budui');
  };
  const place = async () => (await game.at('MainForceUI/text_tips')).text;
  await openTroops();
  await game.click('MainForceUI/text_none');
  await game.click('HeroTeam/btn_auto');
  await game.click('HeroTeam/n93');
  await game.page.keyboard.press('Control+A');
  await game.page.keyboard.type('V,an');
  await game.click('HeroTeam/btn_ok');
  await expect.poll(names).toEqual(['Van']);
  expect(await place()).toBe('Free');

  const home = placeOfArea(homeOf(OWN_REALM));
  saveMarch(server, newMarch(player(), needFreeGroup(player(), 1), home, server.now));
  sendGroup(server, player(), needFreeGroup(player(), 1), { state: HeroState.RMAP });
  await expect.poll(place).toBe('On the wide land');
  const { port } = server;
  await server.close();
  server = await startServer({ data, port });
  await game.page.reload();
  await openTroops();
  expect(await place()).toBe('On the wide land');
  removeMarch(server, marchesOf(server, player())[0]);
  await expect.poll(place).toBe('Free');

  cityById(server, 1)!.troops.push({ player: player().uid, group: 1, side: Side.ATTACK, power: 1 });
  sendGroup(server, player(), needFreeGroup(player(), 1), { state: HeroState.CITY_WAR, place: [1, 0, 1], army: 70 });
  await game.click('MainForceUI/btn_close');
  await game.click('gro_menu_down/Hero');
  await game.click('HeroUI/btn_recall');
  await expect.poll(() => needFreeGroup(player(), 1).name).toBe('Van');

  await game.gone('HeroUI/btn_recall');
  await game.click('HeroUI/btn_close');
  await openTroops();
  await game.click('MainForceUI/btn_item0');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(names).toEqual([]);
  await game.gone('MainForceUI/text_tips');
});
