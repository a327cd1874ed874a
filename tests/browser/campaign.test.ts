import { expect, onTestFinished, test, vi } from 'vitest';
import { attributesOf, LEVEL, VIP_LEVEL } from '../../server/player/attributes';
import type { GameServer } from '../../server/core/GameServer';
import { openStages } from '../../server/campaign/campaign';
import { heroesOf, newHero } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import { setDefaultTeam, teamsOf } from '../../server/heroes/teams';
import { BattleType } from '../../src/core/BattleType';
import { HeroId } from '../../src/core/testing/ids';
import { Game } from './Game';
import { heroesByPower } from '../../server/heroes/heroPower';
import { logInAs } from '../../server/testing/logInAs';

const { RASHAD, FARROKH, ZAHIRA, SIGRUN, TSEHAY } = HeroId;
/** A battle may take this long on a busy machine. */
const LONGEST_BATTLE_MS = 300_000;

const STRONGEST_HEROES = [RASHAD, FARROKH, ZAHIRA, SIGRUN, TSEHAY];

/** Opens the next stage of the first city from the map and starts its battle. */
async function startBattle(game: Game): Promise<void> {
  await game.arrive();
  await game.click('WMapScene/city_1');
  await game.click('WMapCityHeroUI/velvet');
  await game.click('HeroTeam/btn_ok');
  await game.at('BattleScene/BattleUI');
}

const starsOf = (server: GameServer) =>
  [...server.everyone][0].player!.slice<Record<string, { stars: number[] }>>('campaign', () => ({}))[1]?.stars;

test('a new player leaves his first battle after confirming, wins it, still has the victory after a reload, skips the next battle, and loses one', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  // The server replays each battle and warns if its result differs.
  const warnings = vi.spyOn(console, 'warn');
  const game = await Game.open({ account: 'newcomer', gamePort: server.port, width: 667, height: 375 });
  await game.arrive();
  await game.inPage('showExitAtOnce');
  await startBattle(game);
  await game.click('BattleUI/btn_exit');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await game.page.reload();
  await startBattle(game);
  await game.inPage('hurry', 'CampaignOver');
  await game.dismiss('CampaignOver/btn_back', LONGEST_BATTLE_MS);
  await game.at('WMapScene/city_1');

  expect(starsOf(server)).toEqual([3]);
  attributesOf([...server.everyone][0].player!)[VIP_LEVEL] = 3;
  await game.page.reload();
  await startBattle(game);
  await game.click('BattleUI/btn_jump');
  // The victory raises the player's level, so the level-up window opens next.
  await game.dismiss('CampaignOver/text_continue');
  await game.at('PLAYER_UPLEVEL');
  expect(starsOf(server)).toHaveLength(2);

  // Leave the player only one hero, so that he loses the next battle.
  const player = [...server.everyone][0].player!;
  const heroes = heroesOf(player);
  const [alone, ...others] = Object.keys(heroes);
  for (const uid of others) delete heroes[uid];
  teamsOf(player)[BattleType.COMBAT_TYPE_ZX] = `${alone},-1,-1,-1,-1,-1`;
  await game.page.reload();
  await startBattle(game);
  await game.click('BattleUI/btn_jump');
  await game.at('BattleFail/list_faildata');
  expect(starsOf(server)).toHaveLength(2);
  expect(warnings).not.toHaveBeenCalled();
});

test('after a victory the defeated lord of the city speaks first; then the result appears', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'listener', gamePort: server.port });
  await game.arrive();
  const player = [...server.everyone][0].player!;
  openStages(player, 1, 2);
  attributesOf(player)[VIP_LEVEL] = 3;
  await game.page.reload();
  await startBattle(game);
  await game.click('BattleUI/btn_jump');
  await game.at('GuideDialog/text_talk');
  await game.leaveFor('CampaignOver/text_continue', 'GuideDialog/text_talk');
  await game.gone('GUIDE_DIALOG_TALK');
});

test.each([12, 13])('clearing city %i leads on to the next city', async (city) => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const player = logInAs(server, 'traveller');
  Object.assign(attributesOf(player), { [LEVEL]: 60, [VIP_LEVEL]: 3 });
  const heroes = heroesOf(player);
  for (const id of STRONGEST_HEROES) newHero(player, heroes, id);
  for (const hero of Object.values(heroes))
    Object.assign(hero, { level: 60, star: 10, rank: 9, skills: hero.skills.map(() => 60) });
  setDefaultTeam(player, heroesByPower(player));
  openStages(player, city, 4);
  const game = await Game.open({ account: 'traveller', gamePort: server.port });
  await game.at('HomeScene');
  await game.gone('SCENE_JUMP_ANIM');
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovecz');
  await game.at(`WMapScene/city_${city}`);
  await game.gone('SCENE_JUMP_ANIM');
  // The city's list of stages (battles) may still be scrolling, so that the first tap misses the row.
  await game.leaveFor('HeroTeam/btn_ok', 'WMapCityHeroUI/velvet', `WMapScene/city_${city}`);
  await game.click('HeroTeam/btn_ok');
  // The lord of the city speaks before the battle.
  await game.leaveFor('BattleUI/btn_jump', 'GuideDialog/text_talk');
  await game.click('BattleUI/btn_jump');
  // A window about the tribute of the city that was just won covers the next city, which is still appearing.
  const next = `WMapScene/city_${city + 1}`;
  await game.leaveFor(next, 'CampaignOver/text_continue', 'GuideDialog/text_talk', 'MAP_PEOPLERTRIBUTE/btn_NextStep');
  await game.click(next);
  await game.at('WMapCityHeroUI/velvet');
});
