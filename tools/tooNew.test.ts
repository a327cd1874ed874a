import { expect, it } from 'vitest';
import { tooNewIn } from './tooNew';

it('finds in scripts and pages what older phones lack, and nothing else', () => {
  const cases: [code: string, found: string | undefined][] = [
    ['signal.throwIfAborted();', '.throwIfAborted('],
    ['fetch(url, { signal: AbortSignal.timeout(5000) })', 'AbortSignal.timeout'],
    ['navigator.locks.request(name, save)', 'navigator.locks'],
    ['requestIdleCallback(tidy)', 'requestIdleCallback'],
    ['/(?<=:)\\d+/.exec(text)', '(?<='],
    ['#game { height: 100dvh }', '0dvh'],
    // Asked for first, added by the game, or a function of the game itself.
    ['picture.convertToBlob?.() ?? list.at(-1)', undefined],
    ['this.requestIdleCallback(); tally.groupBy.size', undefined],
    ['/(?<name>a)(?:b)/', undefined],
  ];
  for (const [code, found] of cases) expect(tooNewIn(code), code).toBe(found);
});
