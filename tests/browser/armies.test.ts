import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { cycleOf } from '../../server/cities/counterattack';
import { openStages } from '../../server/campaign/campaign';
import { foundLegion } from '../../server/legion/membership';
import { startServer } from '../../server/main';
import { Game } from './Game';
import { logInAs } from '../../server/testing/logInAs';

const LONGEST_BATTLE_MS = 120_000;

async function startWithPlayer(name: string) {
  const server = await startServer();
  onTestFinished(() => server.close());
  const player = logInAs(server, name);
  attributesOf(player)[LEVEL] = 25;
  const open = async () => {
    const game = await Game.open({ account: name, gamePort: server.port });
    await game.at('MAIN_INTERFACE/com_player_head');
    await game.gone('SCENE_JUMP_ANIM');
    return game;
  };
  return { server, player, open };
}

test('a player fights the demon army of the day and opens the box that the battle has earned', async () => {
  const { player, open } = await startWithPlayer('exorcist');
  const game = await open();
  await game.click('gro_menu_down/shijian');
  await game.click('AC_EVENT/event_10');
  await game.click('AC_EVENT/btn_go');
  await game.click('DEMON_ARMY_DESCRIPTIONWINDOW/btn_close');
  await game.click('DEMON_ARMY/btn_attack');
  await game.sendTeam();
  await game.at('BattleScene/BattleUI');
  await game.inPage('hurry', 'CampaignOver/text_continue');
  await game.click('CampaignOver/text_continue', LONGEST_BATTLE_MS);
  await expect.poll(async () => (await game.at('DEMON_ARMY/text_num')).text).toContain('2/3');
  const before = attributesOf(player)[GOLD];
  await game.click('DEMON_ARMY/com_box1');
  await game.at('COMMON_OBTAIN_DIALOG');
  expect(attributesOf(player)[GOLD]).toBe(before + 30);
});

test('during a counterattack of computer armies the event leads the player to a city under attack', async () => {
  const { server, player, open } = await startWithPlayer('warden');
  // Players can open only cities that they have reached in the campaign, so win the stages (battles) of these cities.
  openStages(player, 20, 1);
  foundLegion(server, player, { name: 'Wardens', tag: 'WRD', flag: '1100:1:#ffffff' });
  // Ten minutes before the second round of the counterattack (computer armies attack cities), when the armies of this
  // round are already marching.
  server.clockOffset += cycleOf(server).rounds[1] - 600 - server.now;
  await expect.poll(() => server.world.slice('counterattack', () => ({ marched: 0 })).marched).toBe(1);
  const game = await open();
  await game.click(await game.showIcon('Npc_Counter_Attack'));
  await game.click('NPC_COUNTERATTACK/btn_jump');
  await game.gone('NPC_COUNTERATTACK');
  await game.at('MAP_CITYOPERATIONG');
});
