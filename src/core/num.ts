import { report } from '../engine/report';

/** A 64-bit value of a message as a number. */
export function num(value: bigint | number | string | null | undefined): number {
  const number = Number(value ?? 0);
  if (!Number.isSafeInteger(number) && typeof value === 'bigint') report(`${value} is too large for a number`);
  return Number.isNaN(number) ? 0 : number;
}

/** Rounds up what is meant exactly: 7.0000001 is 7. */
export function ceilSafe(value: number): number {
  return Math.ceil(sixDecimals(value));
}

/** Rounds down what is meant exactly: 6.9999999 is 7. */
export function floorSafe(value: number): number {
  return Math.floor(sixDecimals(value));
}

function sixDecimals(value: number): number {
  return Math.round(value * 1e6) / 1e6;
}
