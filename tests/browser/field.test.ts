import { expect, onTestFinished, test } from 'vitest';
import { attributes, LEVEL } from '../../server/attributes';
import { placeAt, Status } from '../../server/field/March';
import { marchesOf } from '../../server/field/marches';
import { groupsOf, newGroup } from '../../server/groups';
import { heroes } from '../../server/heroes';
import { startServer } from '../../server/main';
import { owned } from '../../server/rewards';
import { Store } from '../../server/Store';
import { Game } from './Game';
import { withoutOffers } from './withoutOffers';
import { dataFolder } from '../../server/testing/dataFolder';

const LEVEL_OF_THE_LAND = 12;
const WOOD = 10004;

test('a team finds wood on the wide land, marches as the server says, also after the line was cut, and brings it home', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const ranger = store.login('ranger', 'secret', Date.now() / 1000)!;
  attributes(ranger)[LEVEL] = LEVEL_OF_THE_LAND;
  withoutOffers(ranger);
  const team = Object.keys(heroes(ranger)).slice(0, 3);
  const group = Object.assign(newGroup(ranger, Date.now() / 1000), {
    name: 'Foresters',
    heroes: [...team, -1, -1, -1].join(','),
  });
  groupsOf(ranger).all[group.uid] = group;
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const player = () => [...server.everyone][0].player!;
  const march = () => marchesOf(server, player())[0];

  const game = await Game.enter({ account: 'ranger', gamePort: server.port });
  await game.click('gro_menu_down/ChangeScene');
  await game.click('btn_rightmovezc');
  await game.click('RMAP_PLAY_TIPS/btn_clsoe');
  await game.click('gro_rmap_left/icon_hl_search');
  await game.click(`RMAP_SHOW_EXPLORE/kind_${WOOD}`);
  await game.click('RMAP_SHOW_EXPLORE/btn_search');
  await game.click('RMAP_SHOW_EXPLORE/btn_ShowRes');
  await game.click('COMMON_DESCRIPTIONWINDOW/btn_close');
  await game.click('RMAP_FIELD_INFO/Btn_collect');
  await game.click('COMMON_GROUP_DISPATCH/btn_item1');
  await game.click('COMMON_DESCRIPTIONWINDOW/btn_close');

  const isDrawnRight = async () => {
    const drawn = await game.inPage('drawnMarch');
    const place = drawn && placeAt(march(), drawn.time);
    return !!place && Math.hypot(drawn.x - place.x, drawn.y - place.y) < 2;
  };
  // The row that offers to send a team stands there before the one of the march.
  await game.at('RMAP_MARCHING_PANEL/btn_Less');
  await game.click('RMAP_MARCHING_PANEL/btn_click');
  await expect.poll(isDrawnRight, { timeout: 30_000 }).toBe(true);
  server.cutAll();
  await expect.poll(() => [...server.everyone].length, { timeout: 30_000 }).toBe(1);
  await expect.poll(isDrawnRight, { timeout: 30_000 }).toBe(true);

  server.clockOffset += march().until - server.now;
  await expect.poll(() => march().status).toBe(Status.COLLECTS);
  server.clockOffset += 60;
  const before = owned(player(), WOOD);
  await game.click('RMAP_MARCHING_PANEL/btn_Less');
  await expect.poll(() => march().status).toBe(Status.RETURNS);
  server.clockOffset += march().until - server.now;
  await expect.poll(() => owned(player(), WOOD)).toBeGreaterThan(before);
});
