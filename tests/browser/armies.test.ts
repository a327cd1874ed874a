import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { cycleOf } from '../../server/cities/counterattack';
import { openStages } from '../../server/campaign/campaign';
import { foundLegion } from '../../server/legion/legions';
import { startServer } from '../../server/main';
import { Game } from './Game';
import { withoutOffers } from './withoutOffers';

const BATTLE = 120_000;

async function enter(name: string) {
  const server = await startServer();
  onTestFinished(() => server.close());
  const player = server.login({ address: '' } as never, { passport: name, password: 'secret' } as never)!;
  attributesOf(player)[LEVEL] = 25;
  withoutOffers(player);
  const open = async () => {
    const game = await Game.open({ account: name, gamePort: server.port });
    await game.at('MAIN_INTERFACE/com_player_head');
    await game.gone('SCENE_JUMP_ANIM');
    return game;
  };
  return { server, player, open };
}

test('a lord fights the demon army of the day and takes what his battle has earned', async () => {
  const { player, open } = await enter('exorcist');
  const game = await open();
  await game.click('gro_menu_down/shijian');
  await game.click('AC_EVENT/event_10');
  await game.click('AC_EVENT/btn_go');
  await game.click('DEMON_ARMY_DESCRIPTIONWINDOW/btn_close');
  await game.click('DEMON_ARMY/btn_attack');
  await game.sendTeam();
  await game.at('BattleScene/BattleUI');
  await game.inPage('hurry', 'CampaignOver/text_continue');
  await game.click('CampaignOver/text_continue', BATTLE);
  await expect.poll(async () => (await game.at('DEMON_ARMY/text_num')).text).toContain('2/3');
  const before = attributesOf(player)[GOLD];
  await game.click('DEMON_ARMY/com_box1');
  await game.at('COMMON_OBTAIN_DIALOG');
  expect(attributesOf(player)[GOLD]).toBe(before + 30);
});

test('when the land strikes back a lord is led to a city that it marches on', async () => {
  const { server, player, open } = await enter('warden');
  // He has come far enough to reach every city.
  openStages(player, 20, 1);
  foundLegion(server, player, { name: 'Wardens', tag: 'WRD', flag: '1100:1:#ffffff' });
  // Armies of the second round are on their way.
  server.clockOffset += cycleOf(server).rounds[1] - 600 - server.now;
  await expect.poll(() => server.world.slice('counterattack', () => ({ marched: 0 })).marched).toBe(1);
  const game = await open();
  await game.click(await game.showIcon('Npc_Counter_Attack'));
  await game.click('NPC_COUNTERATTACK/btn_jump');
  await game.gone('NPC_COUNTERATTACK');
  await game.at('MAP_CITYOPERATIONG');
});
