/** Median milliseconds of a call, after it has been warmed up. */
export function measure(call: () => void, rounds = 15, ms = 40): number {
  let calls = 0;
  for (const end = performance.now() + ms * 4; performance.now() < end;) {
    call();
    calls++;
  }
  // Quick calls come by the ten, between which looking at the clock costs little.
  const atOnce = calls > 40 ? 10 : 1;
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    let count = 0;
    const start = performance.now();
    while (performance.now() - start < ms) {
      for (let i = 0; i < atOnce; i++) call();
      count += atOnce;
    }
    times.push((performance.now() - start) / count);
  }
  return times.sort((a, b) => a - b)[rounds >> 1];
}
