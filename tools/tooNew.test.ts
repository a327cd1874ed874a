import { expect, it } from 'vitest';
import { tooNewIn } from './tooNew';

it('finds code that older phones do not support, and nothing else', () => {
  const cases: [code: string, found: string | undefined][] = [
    ['signal.throwIfAborted();', '.throwIfAborted('],
    ['fetch(url, { signal: AbortSignal.timeout(5000) })', 'AbortSignal.timeout'],
    ['navigator.locks.request(name, save)', 'navigator.locks'],
    ['requestIdleCallback(tidy)', 'requestIdleCallback'],
    ['/(?<=:)\\d+/.exec(text)', '(?<='],
    ['#game { height: 100dvh }', '0dvh'],
    // The search must not find functions that are checked before their use, that the game adds, or that belong to the
    // game's own objects.
    ['picture.convertToBlob?.() ?? list.at(-1)', undefined],
    ['this.requestIdleCallback(); tally.groupBy.size', undefined],
    ['/(?<name>a)(?:b)/', undefined],
  ];
  for (const [code, found] of cases) expect(tooNewIn(code), code).toBe(found);
});
