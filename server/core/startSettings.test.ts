/*
 * Checks that an invalid setting is quoted in the error, and that valid texts become numbers while
 * missing settings get their defaults.
 */
import { expect, it } from 'vitest';
import { startSettings } from './startSettings';

// GAME_PORT must be at least 1, whereas PORT may be 0.
it.each([
  ['ZONE', '+02:00'],
  ['ZONE', '25'],
  ['PORT', 'abc'],
  ['GAME_PORT', '0'],
  ['LORDS', '2k'],
  ['LORDS', '-5'],
  ['EDITIONS', 'tavo'],
])('reports what is wrong with %s=%s', (name, value) => {
  expect(() => startSettings({ [name]: value })).toThrow(`"${value}"`);
});

it('accepts valid settings, and treats an empty one as not set', () => {
  expect(startSettings({ ZONE: '-5.5', LORDS: '0', EDITIONS: '101, 111', PORT: '' })).toEqual({
    port: 8081,
    gamePort: 8081,
    lords: 0,
    zone: -5.5,
    editions: [101, 111],
  });
});
