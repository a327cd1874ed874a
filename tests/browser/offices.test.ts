import { expect, onTestFinished, test } from 'vitest';
import { DAY } from '../../src/core/day';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { openStages } from '../../server/campaign/campaign';
import { heroesOf } from '../../server/heroes/heroes';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { countInBag } from '../../server/player/rewards';
import { keyOf, officeOf } from '../../server/cities/seats';
import { takeSeat } from '../../server/cities/seatHolders';
import { Store } from '../../server/core/Store';
import { teamsOf } from '../../server/heroes/teams';
import { dataFolder } from '../../server/testing/dataFolder';
import { Game } from './Game';

const SEALS = 20819;

test('a player wins an office, fights no battle for one that was taken meanwhile, and is paid for it', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayer = store.login('anna', 'secret', WEDNESDAY)!;
  attributesOf(savedPlayer)[LEVEL] = 40;
  openStages(savedPlayer, 3, 0);
  const heroes = Object.values(heroesOf(savedPlayer));
  for (const hero of heroes) Object.assign(hero, { level: 100, star: 10 });
  teamsOf(savedPlayer)[210_001] = [...heroes.slice(0, 5).map(({ uid }) => uid), -1].join();
  const { uid } = savedPlayer;
  const rival = store.login('ben', 'secret', WEDNESDAY)!.uid;
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  // Players cannot fight for city offices for an hour at night: continue at ten in the morning.
  server.clockOffset += (10 * 3600 - (server.now % DAY) + DAY) % DAY;
  const anna = () => server.playerByUid(uid)!;

  const game = await Game.open({ account: 'anna', gamePort: server.port });
  await game.at('MAIN_INTERFACE/com_player_head');
  await game.gone('SCENE_JUMP_ANIM');
  await game.click('gro_menu_down/Palace');
  await game.click('PALACE_MAIN/function_50500');
  await game.click('MAP_CITY_OFFICER/com_cityofficer3');
  await game.click('MAP_CITY_OFFICER_MESSAGE/btn_add');
  await game.click('COMMON_BATTLE_TEAM/btn_complete');
  await game.at('MAP_CITY_OFFICER_BATTLE/btn_complete');
  const ben = server.playerByUid(rival)!;
  takeSeat(server, keyOf(1, 2), ben, [Object.keys(heroesOf(ben)).join()], server.now);
  await game.click('MAP_CITY_OFFICER_BATTLE/btn_complete');
  await game.click('MAP_CITY_OFFICER_MESSAGE/btn_add');
  await game.click('COMMON_BATTLE_TEAM/btn_complete');
  await game.click('MAP_CITY_OFFICER_BATTLE/btn_complete');
  await game.click('GODOFWAR_SETTLEMENT/lod_close');
  await expect.poll(() => officeOf(anna()).seat).not.toBe('');

  await game.click('MAP_CITY_OFFICER_MESSAGE/btn_close');
  server.clockOffset += 600;
  await game.click('MAP_CITY_OFFICER/btn_personal/btn_add');
  await expect.poll(() => countInBag(anna(), SEALS)).toBeGreaterThan(0);
});
