import { expect, it } from 'vitest';
import { cleanName, NAME_RESTRICT } from './cleanName';

it('lets be typed into a name what may stand in it', () => {
  const signs = Array.from({ length: 0x7f - 0x20 }, (_, i) => String.fromCharCode(0x20 + i));
  const typed = signs.filter((sign) => new RegExp(`[${NAME_RESTRICT}]`, 'u').test(sign));
  expect(typed).toEqual(signs.filter((sign) => cleanName(sign) === sign));
  expect(typed.length).toBeGreaterThan(80);
});
