import { expect, onTestFinished, test } from 'vitest';
import { GOLD } from '../../server/attributes';
import { landsOf, researchOf } from '../../server/city';
import { startServer } from '../../server/main';
import { owned } from '../../server/rewards';
import { Game } from './Game';

const HALL = 1;
const HOURGLASS = 300;
const CROPS = 10101;

async function goHome(game: Game): Promise<void> {
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovenc');
  await game.at('HomeScene');
  await game.gone('SCENE_JUMP_ANIM');
}

test('builders are led to the hall, end its upgrade for nothing, and work faster for gold', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'builder', gamePort: server.port });
  const player = () => [...server.everyone][0].player!;
  const hall = () => landsOf(player())[HALL];
  await goHome(game);
  await game.click('gro_build_queue/build_item_text0');
  await game.click('HOME_MAP/btn_fun2');
  await game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await expect.poll(() => hall().end).toBeGreaterThan(0);
  await game.gone('BUILD_UPLEVEL_DLG');
  await game.click('gro_build_queue/build_item_text0');
  await expect.poll(hall).toMatchObject({ level: 2, end: 0 });

  // One that takes long, found again after a new login.
  const end = Math.floor(server.now) + 3000;
  Object.assign(hall(), { end, queue: 1 });
  const gold = owned(player(), GOLD);
  await game.page.reload();
  await game.arrive();
  await goHome(game);
  await game.click('gro_build_queue/build_item_text0');
  await game.click('BUILD_UPLEVEL_CD_WND/item_30118/btn_OK1');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => [hall().end, owned(player(), GOLD)]).toEqual([end - HOURGLASS, gold - 5]);
  await game.click('BUILD_UPLEVEL_CD_WND/btn_time_free');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(hall).toMatchObject({ level: 3, end: 0 });
  expect(owned(player(), GOLD)).toBeLessThan(gold - 5);
  await game.gone('BUILD_UPLEVEL_CD_WND');
});

test('scholars are led to the academy; what they research ends while the player is elsewhere', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'scholar', gamePort: server.port, width: 667, height: 375 });
  const research = () => researchOf([...server.everyone][0].player!)[CROPS];
  await goHome(game);
  await game.click('gro_build_queue/build_item_text2');
  await game.click('HOME_MAP/btn_fun10');
  await game.click(`TECH_DLG/tech_${CROPS}`);
  await game.click('TECH_UPLEVEL_WND/btn_ok');
  await expect.poll(research).toMatchObject({ level: 0, queue: 1 });
  await game.click('TECH_UPLEVEL_WND/btn_close');
  await game.click('TECH_DLG/btn_close');
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovecz');
  await game.arrive();
  research().end = 1;
  await goHome(game);
  await game.click('gro_build_queue/build_item_text2');
  await expect.poll(research).toMatchObject({ level: 1, end: 0 });
});
