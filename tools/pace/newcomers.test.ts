import { beforeEach, expect, it, vi } from 'vitest';
import { row } from '../../server/core/tables';
import { BattleType } from '../../src/core/BattleType';
import { cityOfStage, stageId } from '../../src/worldmap/rules';
import { fightUntilLoss, useAllBooks } from './firstLoss';
import { openWorld } from './world';

// The simulated players send no proof of their victories. So the server warns about each battle, and uses the result
// that it has computed itself.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

interface Try {
  stage: string;
  /** The player's power divided by the power that the stage shows. */
  times: number;
  isWon: boolean;
}

/** The first try of each player at each stage. Further tries after a defeat are left out. */
async function playFirstDay(luck: number): Promise<Try[]> {
  const { server, bots, goTo } = await openWorld(luck);
  const tries: Try[] = [];
  for (const bot of bots) {
    bot.missedShare = 0.6;
    const { battle } = bot;
    const tried = new Set<number>();
    bot.battle = (type, id) => {
      const powerRatio = bot.power / (row('FBCITY', id) ?? row('FBCITYHERO', id))!.power_show;
      const isWon = battle.call(bot, type, id);
      if (!tried.has(id)) tries.push({ stage: `${cityOfStage(id)}/${id % 100}`, times: powerRatio, isWon });
      tried.add(id);
      return isWon;
    };
    for (const hour of [8, 12, 18, 22]) {
      goTo(0, hour);
      bot.play(hour === 8);
    }
  }
  await server.close();
  return tries;
}

it('on their first day, new players with a tenth more power than a stage shows win nine times in ten, and others may lose', async () => {
  const tries = [...(await playFirstDay(5)), ...(await playFirstDay(6))];
  const strong = tries.filter(({ times }) => times > 1.1 && times < 1.6);
  const lost = strong.filter(({ isWon }) => !isWon).map(({ stage }) => stage);
  expect(strong.length).toBeGreaterThan(15);
  expect(lost.length, lost.join()).toBeLessThan(strong.length / 10);
  expect(tries.some(({ isWon }) => !isWon)).toBe(true);
});

it('players who train no hero lose at the last stage of the second city, and win there after using their books', async () => {
  const { server, bots, goTo } = await openWorld(1);
  goTo(0, 8);
  const keep = stageId(2, 4);
  for (const bot of bots) {
    expect(fightUntilLoss(bot)).toBe(keep);
    useAllBooks(bot);
    expect(bot.battle(BattleType.COMBAT_TYPE_ZX, keep)).toBe(true);
  }
  await server.close();
});
