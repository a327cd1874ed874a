import { expect, onTestFinished, test } from 'vitest';
import { heroesOf } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import { Game } from './Game';

test('a hero is raised as far as the player allows, and the next one can be raised at once', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const levels = () =>
    Object.values(heroesOf([...server.everyone][0].player!))
      .map((hero) => hero.level)
      .sort((a, b) => b - a);
  const game = await Game.enter({ account: 'trains', gamePort: server.port });
  await game.click('gro_menu_down/Hero');
  await game.click('HeroUI/btn_UpLevel');
  const level = async () => (await game.at('heroName/text_lv')).text;
  await expect.poll(level).toBe('Lv. 1/4');
  await game.click('HeroInfoUI_Up/btn_yellow');
  await expect.poll(level).toBe('Lv. 4/4');
  expect(levels().slice(0, 2)).toEqual([4, 1]);

  await game.click('HeroUI/next_btn');
  await expect.poll(level).toBe('Lv. 1/4');
  // No finger is there at once, and one that still taps does not mean this button.
  await game.page.waitForTimeout(1000);
  await game.click('HeroInfoUI_Up/btn_blue');
  await expect.poll(level).toBe('Lv. 2/4');
  expect(levels().slice(0, 2)).toEqual([4, 2]);
});
