import { beforeEach, expect, it, vi } from 'vitest';
import { row } from '../../server/core/tables';
import { BattleType } from '../../src/core/BattleType';
import { cityOfStage, stageId } from '../../src/worldmap/rules';
import { firstLoss, readBooks } from './firstLoss';
import { openWorld } from './world';

// The reports of these battles carry no proof; what the server finds counts.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

interface Try {
  stage: string;
  /** The lord's power, as a multiple of what the stage shows. */
  times: number;
  isWon: boolean;
}

/** The first try of each newcomer at each stage: whoever has lost tries the same again at once. */
async function firstDay(luck: number): Promise<Try[]> {
  const { server, lords, goTo } = await openWorld(luck);
  const tries: Try[] = [];
  for (const lord of lords) {
    lord.overlooks = 0.6;
    const { battle } = lord;
    const tried = new Set<number>();
    lord.battle = (type, id) => {
      const times = lord.power / (row('FBCITY', id) ?? row('FBCITYHERO', id))!.power_show;
      const isWon = battle.call(lord, type, id);
      if (!tried.has(id)) tries.push({ stage: `${cityOfStage(id)}/${id % 100}`, times, isWon });
      tried.add(id);
      return isWon;
    };
    for (const hour of [8, 12, 18, 22]) {
      goTo(0, hour);
      lord.play(hour === 8);
    }
  }
  await server.close();
  return tries;
}

it('on their first day newcomers who show a tenth more than a stage win nine times in ten, and others may lose', async () => {
  const tries = [...(await firstDay(5)), ...(await firstDay(6))];
  const strong = tries.filter(({ times }) => times > 1.1 && times < 1.6);
  const lost = strong.filter(({ isWon }) => !isWon).map(({ stage }) => stage);
  expect(strong.length).toBeGreaterThan(15);
  expect(lost.length, lost.join()).toBeLessThan(strong.length / 10);
  expect(tries.some(({ isWon }) => !isWon)).toBe(true);
});

it('whoever trains nobody loses at the keep of the second city, and wins there once his heroes have read his books', async () => {
  const { server, lords, goTo } = await openWorld(1);
  goTo(0, 8);
  const keep = stageId(2, 4);
  for (const lord of lords) {
    expect(firstLoss(lord)).toBe(keep);
    readBooks(lord);
    expect(lord.battle(BattleType.COMBAT_TYPE_ZX, keep)).toBe(true);
  }
  await server.close();
});
