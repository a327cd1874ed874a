import { expect, onTestFinished, test } from 'vitest';
import { attemptsLeft, useAttempts } from '../../server/modes/attempts';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { Context } from '../../server/core/Context';
import { nextDay } from '../../server/core/daily';
import { heroesOf } from '../../server/heroes/heroes';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { countInBag } from '../../server/player/rewards';
import { Store } from '../../server/core/Store';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Game } from './Game';
import { dataFolder } from '../../server/testing/dataFolder';
import { whileRefused } from './whileRefused';

const HERO_TRIAL = BattleType.COMBAT_TYPE_FB_YXSL;
const LONGEST_BATTLE_MS = 300_000;
const NOT_OPEN = 105211;
const SECONDS_FOR_CARDS = 105003;

test('a player wins his first trial, turns cards, sweeps the stage and buys attempts until the next day', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayer = store.login('trialist', 'secret', WEDNESDAY)!;
  Object.assign(attributesOf(savedPlayer), { [LEVEL]: 12, [GOLD]: 1000 });
  for (const hero of Object.values(heroesOf(savedPlayer))) Object.assign(hero, { level: 60, star: 6 });
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const player = server.playerByUid(savedPlayer.uid)!;
  const context = new Context(server, player);
  const remainingAttempts = () => attemptsLeft(context, HERO_TRIAL);
  while (remainingAttempts() > 1) useAttempts(context, HERO_TRIAL);
  const game = await Game.open({ account: 'trialist', gamePort: server.port });
  const openTrials = async () => {
    await game.at('MAIN_INTERFACE/com_player_head');
    await game.gone('SCENE_JUMP_ANIM');
    await game.click('gro_menu_down/instance');
    await game.click(`INSTANCE_LIST/instance_${FunctionManageIdx.INSTANCE_HERO_CHAPTER}`);
  };
  await openTrials();
  // After a victory the player turns reward cards. Give him 900 seconds for this: on a slow machine the game would
  // otherwise turn the cards itself.
  await game.inPage('changeRow', 'GameConfig', SECONDS_FOR_CARDS, { data: '900' });
  await game.click('INSTANCE_YXSL/btn_go');
  await game.sendTeam();
  await game.at('BattleScene/BattleUI');
  await game.inPage('hurry', 'TURNOVER/btn_begin');
  // The button shuffles the reward cards only after all of them have appeared, so tap it until it disappears.
  await game.dismiss('TURNOVER/btn_begin', LONGEST_BATTLE_MS);
  // The first victory at a stage uses up no attempt.
  expect(remainingAttempts()).toBe(1);

  // A reward card stays face down if the server refuses to turn it.
  const taken = () => player.slice('turnOver', () => ({ taken: 0 })).taken;
  const turnCard = () => game.click('TURNOVER/com_card1');
  await whileRefused(server, 'ProtoCampaign_CampaignAcqOneTurnoverReq', NOT_OPEN, turnCard);
  expect(taken()).toBe(0);
  await turnCard();
  await expect.poll(taken).toBe(1);
  await game.click('TURNOVER/btn_end');
  await game.leaveFor('INSTANCE_YXSL/stage_101', 'TURNOVER/lod_close', 'CampaignOver/btn_back');

  // A stage that was won with three stars can be swept: won again without a battle.
  await game.click('INSTANCE_YXSL/stage_101');
  await game.click('INSTANCE_YXSL/btn_go');
  await expect.poll(remainingAttempts).toBe(0);

  // After a reload the number of attempts is unchanged. The player buys one attempt; the next day restores all five.
  await game.page.reload();
  await openTrials();
  await game.click('INSTANCE_YXSL/stage_101');
  await expect.poll(async () => (await game.at('INSTANCE_YXSL/btn_go')).text).toBe('Sweep');
  await game.click('INSTANCE_YXSL/btn_go');
  const gold = countInBag(player, GOLD);
  await game.click('COMMON_BUY_COUNT/btn_combine');
  await expect.poll(remainingAttempts).toBe(1);
  expect(gold - countInBag(player, GOLD)).toBe(20);
  const shown = async () => (await game.at('INSTANCE_YXSL/text_times')).text;
  await expect.poll(shown).toContain('1');
  server.clockOffset += nextDay(server.now) - server.now + 5;
  await expect.poll(shown).toContain('5');
  expect(remainingAttempts()).toBe(5);
});
