/*
 * Compares the two name rules on each printable ASCII character.
 */
import { expect, it } from 'vitest';
import { cleanName, NAME_RESTRICT } from './cleanName';

it('the input field accepts the same characters that `cleanName` keeps', () => {
  const signs = Array.from({ length: 0x7f - 0x20 }, (_, i) => String.fromCharCode(0x20 + i));
  const typed = signs.filter((sign) => new RegExp(`[${NAME_RESTRICT}]`, 'u').test(sign));
  expect(typed).toEqual(signs.filter((sign) => cleanName(sign) === sign));
  // Two empty lists would be equal too. Of the 95 characters, 85 pass.
  expect(typed.length).toBeGreaterThan(80);
});
