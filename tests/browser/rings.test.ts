import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { heroesOf, newHero } from '../../server/heroes/heroes';
import { WEDNESDAY } from '../../server/core/GameServer';
import { passSecond } from '../../server/core/seconds';
import { startServer } from '../../server/main';
import { Store } from '../../server/core/Store';
import { table } from '../../server/core/tables';
import { DAY } from '../../src/core/day';
import { dataFolder } from '../../server/testing/dataFolder';
import { Game } from './Game';

const OPENING_SECONDS = 20 * 3600;
const WALK_SECONDS = 20;

test('a player sends a team to a ring and holds it', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayer = store.login('ringer', 'secret', WEDNESDAY)!;
  attributesOf(savedPlayer)[LEVEL] = 20;
  const heroes = heroesOf(savedPlayer);
  for (const id of [...table('HERO').keys()].slice(0, 8)) newHero(savedPlayer, heroes, Number(id));
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const nextDay = (Math.floor(server.now / DAY) + 1) * DAY;
  server.clockOffset += nextDay + OPENING_SECONDS + 5 - server.now;
  // The server opens the contest with its next second. Before that, the window refuses to set up teams.
  passSecond(server);
  const game = await Game.open({ account: 'ringer', gamePort: server.port });
  await game.at('MAIN_INTERFACE/com_player_head');
  await game.gone('SCENE_JUMP_ANIM');

  await game.click('gro_menu_down/shijian');
  await game.click('AC_EVENT/event_16');
  await game.click('AC_EVENT/btn_go');
  await game.click('LIMIT_TIME_ARENA_MAIN/btn_team');
  await game.click('LIMIT_TIME_ARENA_TEAM/team_1/btn_team');
  await game.sendTeam();
  await game.click('LIMIT_TIME_ARENA_TEAM/btn_ok');
  await game.click('LIMIT_TIME_ARENA_MAIN/team_1');
  await game.click('LIMIT_TIME_ARENA_MAIN/btn_LeitaiA');
  const walkers = () => server.world.slice('limitArena', () => ({ walkers: [] })).walkers;
  await expect.poll(walkers).toHaveLength(1);
  server.clockOffset += WALK_SECONDS;
  await expect.poll(async () => (await game.at('com_leitai1/text_users')).text).not.toBe('');
  // The ranking updates while its window is open.
  await expect.poll(async () => (await game.at('lst_rankph/text_name')).text).toContain('1');
});
