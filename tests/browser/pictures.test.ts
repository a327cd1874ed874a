import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { startServer } from '../../server/main';
import { firstName } from '../../server/player/profile';
import { Game } from './Game';

test("a player sees other players' teams with a hero and activates him in the picture book", async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'reader', gamePort: server.port });
  const player = [...server.everyone][0].player!;
  attributesOf(player)[LEVEL] = 7;
  await game.page.reload();
  await game.arrive();
  await game.click('gro_menu_down/Hero');
  await game.click('HERO_CAMP_UI/btn_herolineup');
  await expect.poll(async () => (await game.at('COMMON_LINEUP/text_team_name')).text).toBe(firstName(player));
  await game.click('COMMON_LINEUP/btn_close');
  await game.click('HERO_CAMP_UI/btn_picture');
  await game.click('PICTRUEBOOK/btn_jh');
  await game.click('PICTRUESINGLEPROP/btn_jh');
  const pictures = () => player.slice<{ heroes: object }>('pictures', () => ({ heroes: {} })).heroes;
  await expect.poll(() => Object.values(pictures())).toEqual([1]);
});
