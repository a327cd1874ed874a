import { expect, onTestFinished, test, vi } from 'vitest';
import { attributesOf, LEVEL, VIP_LEVEL } from '../../server/player/attributes';
import type { GameServer } from '../../server/core/GameServer';
import { openStages } from '../../server/campaign/campaign';
import { heroesByPower, heroesOf, newHero } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import { setDefaultTeam, teamsOf } from '../../server/heroes/teams';
import { BattleType } from '../../src/core/BattleType';
import { Game } from './Game';
import { withoutOffers } from './withoutOffers';

/** A battle takes its time, and the processor that it plays on too. */
const BATTLE = 300_000;

const STRONGEST = [1016, 1017, 1018, 1023, 1028];

/** From the map into the next stage of the first city. */
async function fight(game: Game): Promise<void> {
  await game.arrive();
  await game.click('WMapScene/city_1');
  await game.click('WMapCityHeroUI/row_on');
  await game.click('HeroTeam/btn_ok');
  await game.at('BattleScene/BattleUI');
}

const starsOf = (server: GameServer) =>
  [...server.everyone][0].player!.slice<Record<string, { stars: number[] }>>('campaign', () => ({}))[1]?.stars;

test('a newcomer leaves his first battle when he has confirmed it, wins the stage on the map, finds it again, skips the next battle, and loses one', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  // The server fights each battle again and says when it finds another end.
  const warned = vi.spyOn(console, 'warn');
  const game = await Game.open({ account: 'newcomer', gamePort: server.port, width: 667, height: 375 });
  await fight(game);
  await game.inPage('hurry', 'BattleUI/btn_exit');
  await game.click('BattleUI/btn_exit');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await game.page.reload();
  await fight(game);
  await game.inPage('hurry', 'CampaignOver');
  await game.dismiss('CampaignOver/btn_back', BATTLE);
  await game.at('WMapScene/city_1');

  expect(starsOf(server)).toEqual([3]);
  attributesOf([...server.everyone][0].player!)[VIP_LEVEL] = 3;
  await game.page.reload();
  await fight(game);
  await game.click('BattleUI/btn_jump');
  // It brings a level, so that the way leads home; a tap inside the window takes it too.
  await game.dismiss('CampaignOver/text_continue');
  await game.at('PLAYER_UPLEVEL');
  expect(starsOf(server)).toHaveLength(2);

  // One hero alone stands no chance.
  const player = [...server.everyone][0].player!;
  const own = heroesOf(player);
  const [alone, ...others] = Object.keys(own);
  for (const uid of others) delete own[uid];
  teamsOf(player)[BattleType.COMBAT_TYPE_ZX] = `${alone},-1,-1,-1,-1,-1`;
  await game.page.reload();
  await fight(game);
  await game.click('BattleUI/btn_jump');
  await game.at('BattleFail/list_faildata');
  expect(starsOf(server)).toHaveLength(2);
  expect(warned).not.toHaveBeenCalled();
});

test('who has lost his city tells what it is about, and then the victory is counted', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'listener', gamePort: server.port });
  await game.arrive();
  const player = [...server.everyone][0].player!;
  openStages(player, 1, 2);
  attributesOf(player)[VIP_LEVEL] = 3;
  await game.page.reload();
  await fight(game);
  await game.click('BattleUI/btn_jump');
  await game.at('GuideDialog/text_talk');
  await game.leaveFor('CampaignOver/text_continue', 'GuideDialog/text_talk');
  await game.gone('GUIDE_DIALOG_TALK');
});

test.each([12, 13])('who clears city %i travels on into the next one', async (city) => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const player = server.login({} as never, { passport: 'traveller', password: 'secret' } as never)!;
  Object.assign(attributesOf(player), { [LEVEL]: 60, [VIP_LEVEL]: 3 });
  const own = heroesOf(player);
  for (const id of STRONGEST) newHero(player, own, id);
  for (const hero of Object.values(own))
    Object.assign(hero, { level: 60, star: 10, rank: 9, skills: hero.skills.map(() => 60) });
  setDefaultTeam(player, heroesByPower(player));
  withoutOffers(player);
  openStages(player, city, 4);
  const game = await Game.open({ account: 'traveller', gamePort: server.port });
  await game.at('HomeScene');
  await game.gone('SCENE_JUMP_ANIM');
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovecz');
  await game.at(`WMapScene/city_${city}`);
  await game.gone('SCENE_JUMP_ANIM');
  // The list runs to the last stage while one taps.
  await game.leaveFor('HeroTeam/btn_ok', 'WMapCityHeroUI/row_on', `WMapScene/city_${city}`);
  await game.click('HeroTeam/btn_ok');
  // The lord of the city speaks first.
  await game.leaveFor('BattleUI/btn_jump', 'GuideDialog/text_talk');
  await game.click('BattleUI/btn_jump');
  // The tribute of the cleared city lies over the next one, which then comes out of its clouds.
  const next = `WMapScene/city_${city + 1}`;
  await game.leaveFor(next, 'CampaignOver/text_continue', 'GuideDialog/text_talk', 'MAP_PEOPLERTRIBUTE/btn_NextStep');
  await game.click(next);
  await game.at('WMapCityHeroUI/row_on');
});
