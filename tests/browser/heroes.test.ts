import { expect, onTestFinished, test } from 'vitest';
import { heroesOf } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import { Game } from './Game';

test("a hero reaches the highest level that the player's level allows, and the next hero can be trained at once", async () => {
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
  // The game ignores taps that follow too soon on a change of heroes.
  await game.page.waitForTimeout(1000);
  await game.click('HeroInfoUI_Up/btn_blue');
  await expect.poll(level).toBe('Lv. 2/4');
  expect(levels().slice(0, 2)).toEqual([4, 2]);
});
