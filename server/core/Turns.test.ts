import { expect, it } from 'vitest';
import { Turns } from './Turns';

it('lets whoever costs most wait for all others, and for a while', async () => {
  const turns = new Turns(true);
  const answered: string[] = [];
  const ask = (who: string, cost: number) =>
    turns.take(who, () => {
      answered.push(who);
      for (const end = performance.now() + cost; performance.now() < end;);
      return who;
    });
  await ask('greedy', 1050);
  const start = performance.now();
  const greedy = ask('greedy', 0);
  await Promise.all([ask('modest', 1), ask('newcomer', 0)]);
  expect(answered).toEqual(['greedy', 'modest', 'newcomer']);
  await greedy;
  expect(performance.now() - start).toBeGreaterThan(300);
});
