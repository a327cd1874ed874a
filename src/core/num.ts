import { report } from '../engine/report';

/** A 64-bit value of a message as a number. */
export function num(value: bigint | number | string | null | undefined): number {
  const number = Number(value ?? 0);
  if (!Number.isSafeInteger(number) && typeof value === 'bigint') report(`${value} is too large for a number`);
  return Number.isNaN(number) ? 0 : number;
}

/** Rounds up, but ignores calculation errors: 7.0000001 gives 7. */
export function ceilSafe(value: number): number {
  return Math.ceil(sixDecimals(value));
}

/** Rounds down, but ignores calculation errors: 6.9999999 gives 7. */
export function floorSafe(value: number): number {
  return Math.floor(sixDecimals(value));
}

function sixDecimals(value: number): number {
  return Math.round(value * 1e6) / 1e6;
}
