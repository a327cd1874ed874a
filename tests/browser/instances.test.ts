import { expect, onTestFinished, test, vi } from 'vitest';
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
import { withoutOffers } from './withoutOffers';
import { dataFolder } from '../../server/testing/dataFolder';

const TYPE = BattleType.COMBAT_TYPE_FB_YXSL;
const BATTLE = 300_000;
const NOT_OPEN = 105211;
const SECONDS_FOR_CARDS = 105003;

test('a lord fights his first trial, turns cards, sweeps it and buys attempts until the next day', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const lord = store.login('trialist', 'secret', WEDNESDAY)!;
  Object.assign(attributesOf(lord), { [LEVEL]: 12, [GOLD]: 1000 });
  for (const hero of Object.values(heroesOf(lord))) Object.assign(hero, { level: 60, star: 6 });
  withoutOffers(lord);
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const player = server.playerByUid(lord.uid)!;
  const context = new Context(server, player);
  const left = () => attemptsLeft(context, TYPE);
  while (left() > 1) useAttempts(context, TYPE);
  const game = await Game.open({ account: 'trialist', gamePort: server.port });
  const openTrials = async () => {
    await game.at('MAIN_INTERFACE/com_player_head');
    await game.gone('SCENE_JUMP_ANIM');
    await game.click('gro_menu_down/instance');
    await game.click(`INSTANCE_LIST/instance_${FunctionManageIdx.INSTANCE_HERO_CHAPTER}`);
  };
  await openTrials();
  // However slow the machine is, nobody turns the cards in his place.
  await game.inPage('changeRow', 'GameConfig', SECONDS_FOR_CARDS, { data: '900' });
  await game.click('INSTANCE_YXSL/btn_go');
  await game.sendTeam();
  await game.at('BattleScene/BattleUI');
  await game.inPage('hurry', 'TURNOVER/btn_begin');
  // The cards come one after the other before they can be shuffled.
  await game.dismiss('TURNOVER/btn_begin', BATTLE);
  // The first victory costs no attempt.
  expect(left()).toBe(1);

  // A card that the server refuses stays a card.
  const taken = () => player.slice('turnOver', () => ({ taken: 0 })).taken;
  server.faults.refuse.set('ProtoCampaign_CampaignAcqOneTurnoverReq', NOT_OPEN);
  const refused = vi.spyOn(server.faults.refuse, 'get');
  await game.click('TURNOVER/com_card1');
  await expect.poll(() => refused.mock.calls.flat()).toContain('ProtoCampaign_CampaignAcqOneTurnoverReq');
  server.faults.refuse.clear();
  expect(taken()).toBe(0);
  await game.click('TURNOVER/com_card1');
  await expect.poll(taken).toBe(1);
  await game.click('TURNOVER/btn_end');
  await game.leaveFor('INSTANCE_YXSL/stage_101', 'TURNOVER/lod_close', 'CampaignOver/btn_back');

  // What is won with three stars can be swept.
  await game.click('INSTANCE_YXSL/stage_101');
  await game.click('INSTANCE_YXSL/btn_go');
  await expect.poll(left).toBe(0);

  // A lord who comes back finds everything as it was. He buys an attempt, and the next day brings all of them.
  await game.page.reload();
  await openTrials();
  await game.click('INSTANCE_YXSL/stage_101');
  await expect.poll(async () => (await game.at('INSTANCE_YXSL/btn_go')).text).toBe('Sweep');
  await game.click('INSTANCE_YXSL/btn_go');
  const gold = countInBag(player, GOLD);
  await game.click('COMMON_BUY_COUNT/btn_combine');
  await expect.poll(left).toBe(1);
  expect(gold - countInBag(player, GOLD)).toBe(20);
  const shown = async () => (await game.at('INSTANCE_YXSL/text_times')).text;
  await expect.poll(shown).toContain('1');
  server.clockOffset += nextDay(server.now) - server.now + 5;
  await expect.poll(shown).toContain('5');
  expect(left()).toBe(5);
});
