import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../../server/main';
import { tutorial } from '../../server/tutorial';
import { Game } from './Game';

const BATTLE = 300_000;

test('a newcomer is led through his first battle, also when he comes back in the middle', async () => {
  const server = await startServer({ tutorial: true });
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'newcomer', gamePort: server.port });
  const player = () => [...server.everyone][0].player!;
  const follow = async (...taps: string[]) => {
    for (const tap of taps) await game.click(tap);
  };
  await follow('GuideDialog/text_talk', 'GuideInputName/btn_ok', 'GuideDialog/text_talk', 'GuideMask/fakeLabel');
  await game.at('WMapCityHeroUI');

  await game.page.reload();
  await follow('GuideDialog/text_talk', 'GuideMask/fakeLabel');
  await game.at('WMapCityHeroUI');
  await follow('GuideMask/fakeLabel');
  await game.at('HeroTeam/btn_auto');
  await follow('GuideMask/fakeLabel', 'GuideMask/fakeLabel');
  await game.at('BattleScene/BattleUI');
  await game.inPage('hurry', 4, 'CampaignOver');
  await game.at('CampaignOver/text_continue', BATTLE);
  // While the spoils still appear, a press only shows them all.
  await game.page.waitForTimeout(2000);
  await game.click('CampaignOver/text_continue');
  await game.click('GuideDialog/text_talk');
  await follow('GuideMask/fakeLabel', 'GuideDialog/text_talk');
  await expect.poll(() => tutorial(player(), server).done).toContain(112);
});
